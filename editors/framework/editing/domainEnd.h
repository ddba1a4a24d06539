// Keeps the picture still when an edit has moved the end of a view's data.
#pragma once

class WexaEditor;

/**
    Call it when the view's data have come to end at `end`. The upper bound of the container's domain moves
    along if it was the old end, or lies before the new one. The zoom changes so that the end stays on its
    pixel.
*/
void keepLastElementInPlace(WexaEditor&, double end);

/**
    Zooms so that this time comes to lie on this pixel of the view, while the start of what is shown stays.
    Does nothing where no zoom can do that.
*/
void adjustZoomForEnd(WexaEditor&, double time, double pixel);

// Keeps the picture still when an edit has moved the end of a view's data.
#pragma once

class WexaEditor;

/**
    The data now end at `end`. The container's bounds follow where they ended with these data or are passed by them,
    and its zoom becomes the one at which the end lies on the pixel where it is now. Without `keepView`, everything is
    shown afterwards.
*/
void keepLastElementInPlace(WexaEditor&, double end, bool keepView = true);

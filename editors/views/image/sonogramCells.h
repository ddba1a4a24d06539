// The picture of a sonogram: a line of cells for each frame, or for the mean of the frames in each pixel.
#pragma once

#include "editors/framework/drawing/colours.h"
#include "editors/framework/interfaces/frameData.h"

/**
    How long the last frame of a track with time tags is shown, since nothing says where it ends: as long as the
    others on average, or for a tenth of the given time if there is no other.
*/
double getLastDuration(const FrameData&, double shownTime);

/**
    The plot's value scale counts bins. The frame scale places frames without time tags. The axes aren't
    empty.
*/
void drawSonogramCells(juce::Graphics&, const FrameData&, const Plot&, Scale frameScale, const ColourTable&);

// The picture of a sonogram: a line of cells for each frame, or for the mean of the frames in each pixel.
#pragma once

#include "editors/framework/drawing/colours.h"
#include "editors/framework/interfaces/frameData.h"

/**
    The plot's value scale counts bins. The frame scale places frames without time tags. The axes aren't
    empty.
*/
void drawSonogramCells(juce::Graphics&, const FrameData&, const Plot&, Scale frameScale, const ColourTable&);

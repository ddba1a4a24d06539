// What is written on and beside the points of a scatter plot, in the current colour: the marker of a point's
// type, and its label.
#pragma once

#include "editors/views/scatter/figures.h"

namespace scatter {

/** Types from 1 to 13 have a marker. */
void drawTypeMarker(juce::Graphics&, juce::Point<float> centre, int type, bool vertical);
void drawPointLabel(juce::Graphics&, const Figures&, int point);

}

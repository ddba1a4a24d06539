// The picture of a cloud: its points, the connections over them, and the labels over all.
#pragma once

#include "editors/views/scatter/dots.h"
#include "editors/views/scatter/figures.h"

class WexaEditor;

namespace scatter {

/** The dots must have the usual rim. Several clouds can share them. */
void drawTrackPoints(Dots&, const WexaEditor&, const Figures&);

/**
    The colour of a point or connection, with its opacity: from the columns of these two parameters, or else
    from their defaults.
*/
juce::Colour colourOf(const Figures&, Param colour, int index, juce::Colour foreground);
int thicknessOf(const Figures&, const ScatterConnection&);

// In the current colour.
void drawArrow(juce::Graphics&, const Axes&, Place from, Place to, int thickness);
void drawLoop(juce::Graphics&, const Figures::Loop&, int thickness);

}

// The grey, bevelled face of the bars inside a view: the title of an inner editor, the grip of an inspector.
#pragma once

#include <juce_graphics/juce_graphics.h>

inline const juce::Colour raisedBarFace{211, 211, 211}, raisedBarInk{85, 85, 85};

inline void drawRaisedBar(juce::Graphics& g, juce::Rectangle<int> area)
{
    g.setColour(raisedBarFace);
    g.fillRect(area);
    g.setColour(raisedBarInk);
    g.drawRect(area.reduced(1));
    const auto bevel = area.reduced(2);
    g.setColour(raisedBarFace.brighter(0.3f));
    g.fillRect(bevel.withWidth(1));
    g.fillRect(bevel.withHeight(1));
    g.setColour(raisedBarFace.darker(0.3f));
    g.fillRect(bevel.withTop(bevel.getBottom() - 1));
    g.fillRect(bevel.withLeft(bevel.getRight() - 1));
}

// The pictures on the toolbar's buttons. They are outlines, so they are sharp at every size and zoom.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <string_view>

/** SVG path data on a square of 24 units: one path to stroke, one to fill. */
struct Icon
{
    const char* lines = "";
    const char* areas = "";
};

/** The icon of the tool of this name ("edit", "lasso" …); the edit tool's for an unknown one. */
Icon getToolIcon(std::string_view tool);
/** The icon of the interface of this name ("wave", "buffer_wave" …); the matrix for an unknown one. */
Icon getToolbarIcon(std::string_view interfaceName);

void drawIcon(juce::Graphics&, Icon, juce::Rectangle<float> square);

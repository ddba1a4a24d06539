// Between cells and texts: what a cell shows in the room that it has, and what a typed text means.
#pragma once

#include "editors/framework/interfaces/matrixInterface.h"

#include <juce_graphics/juce_graphics.h>

/** Numbers have seven digits. */
juce::String getCellText(const Cell&);
/** Numbers lose decimals; what is too wide even so ends in "...". */
juce::String fitCellText(const Cell&, const juce::Font&, int width);
juce::String fitHeaderText(const juce::String&, const juce::Font&, int width);

/**
    An integer, a number or a text, by its characters. A lone minus sign is no cell. Typed over a number,
    ".5", "1e-05" and "0,5" are numbers too.
*/
Cell parseCellText(const juce::String&, const Cell& before);

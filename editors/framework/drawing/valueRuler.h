// The value ruler beside a view, and the grid lines at its ticks. Both follow the view's own mapping of values.
#pragma once

#include "editors/framework/drawing/axes.h"

class WexaEditor;

/** How the ticks are laid. */
enum class ValueTicks
{
    aroundZero, // 0 gets a label when the bounds contain it; the grid has a line at every step
    fromBelow,  // labels count from the lower bound; the grid has a line one step above each label
    onSteps,    // like `fromBelow`, with the lines of the grid on whole steps
    onLabels    // like `fromBelow`, with a line at every long tick, and steps of at least 0.01
};

/** The strip of a view's ruler: `along` runs from its outer edge to the view, `across` is that of the view. */
Axes getRulerAxes(const WexaEditor&);
/** Where on `along` the long ticks begin. */
double getRulerTickStart(const Axes& ruler);
/** Fills the ruler with the view's background colour, no more opaque than the container. */
void fillRuler(juce::Graphics&, const WexaEditor&);
/** Draws the whole ruler: background, ticks, labels and edge. */
void drawValueRuler(juce::Graphics&, const WexaEditor&, ValueTicks);
/** Draws nothing unless the container's settings switch the grid on. */
void drawValueGrid(juce::Graphics&, const WexaEditor&, ValueTicks);

/** The font of rulers and read-outs. */
juce::Font getValueFont();

// The value ruler beside a view, and the grid, which has a line at each of its long ticks. Both follow the view's
// own mapping of values.
#pragma once

#include "editors/framework/drawing/axes.h"

class WexaEditor;

/** From where the long ticks are counted. */
enum class ValueTicks
{
    aroundZero, // from 0 when the bounds contain it, so that it gets a label
    fromBelow   // from the lower bound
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

/**
    The label of a value that is no wider than `room` pixels. It has the given number of decimals, or fewer if they
    don't fit. If that is still too wide, it has an exponent, or else is "...".
*/
juce::String fittingLabel(double value, int decimals, double step, const juce::Font&, double room);

/** The font of rulers and read-outs. */
juce::Font getValueFont();

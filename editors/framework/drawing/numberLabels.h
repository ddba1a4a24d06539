// Numbers as the texts of rulers, read-outs and saved settings. None depends on the user's language.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <juce_core/juce_core.h>

/** Six digits, but never with an exponent: a text that can be cut after any decimal and still be right. */
juce::String numberText(double);
/** The shortest text that reads back as the same number. */
juce::String shortestText(double);
juce::String shortestText(float);
/** One or two numbers of seven digits, as views tell where the pointer is. */
juce::String positionText(double);
juce::String positionText(double domain, double value);
/** "inf", "-inf" or "NaN", for what can't be drawn. */
const char* nonFiniteText(double);

/** Cuts, and doesn't round. The point stays when only zeros followed it. */
juce::String truncateDecimals(const juce::String& number, int decimals, bool trimZeros);
/**
    The label of a value on a value ruler, cut after so many decimals, but never so short that values one
    `step` apart get the same label.
*/
juce::String valueLabel(double, int decimals, double step = 1);
/** A shorter label for very large and very small values, such as "4e-5". */
juce::String exponentLabel(double, double step);
/** How many decimals a number needs, up to 4. */
int getNumDecimals(double);
/** Milliseconds in a unit of the domain ruler; with `decimals` below 0, with as many as the number needs. */
juce::String formatDomainValue(double, DomainUnit, int decimals = -1);

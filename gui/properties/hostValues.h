// Converts the values of properties to the host's forms: atoms, the answer of an attribute, and colours of
// four numbers up to 1.
#pragma once

#include "editors/framework/properties/values.h"
#include "gui/properties/settings.h"

#include <max/atoms.h>

Values itavo_toValues(std::span<const t_atom> atoms);
/** Returns values from an attribute's getter. If the caller brings its own atoms, it gets as many as fit. */
t_max_err itavo_answerAttribute(long* ac, t_atom** av, const Values& values);

juce::Colour itavo_toColour(const Rgba& colour);
Rgba itavo_toRgba(juce::Colour colour);
Values toValues(const Rgba& colour);
/** Turns integers into floats, because integers in a colour would count to 255. */
Values itavo_asFloats(Values values);

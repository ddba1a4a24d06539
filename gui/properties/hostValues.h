// The values of properties in the host's forms: as atoms, as the answer of an attribute, as a colour of four
// numbers up to 1.
#pragma once

#include "editors/framework/properties/values.h"
#include "gui/properties/settings.h"

#include <max/atoms.h>

Values itavo_toValues(std::span<const t_atom> atoms);
/** A getter's answer. A caller that brings its own atoms gets as many as fit. */
t_max_err itavo_answerAttribute(long* ac, t_atom** av, const Values& values);

juce::Colour itavo_toColour(const Rgba& colour);
Rgba itavo_toRgba(juce::Colour colour);
Values toValues(const Rgba& colour);
/** Integers become floats, so that a colour counts to 1 whichever way it is written. */
Values itavo_asFloats(Values values);

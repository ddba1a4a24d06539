// Conversions between numbers and text, the same for all file formats.
//
// A number is written with six digits when they are enough to read back the same value, and otherwise with as
// many as it takes. The decimal point doesn't depend on the user's language.
#pragma once

#include <max/atoms.h>

#include <cstdint>
#include <optional>
#include <string>

std::string tavoValue_toText(double value);
std::string tavoValue_toText(int64_t value);

/** The value as a number that JSON can hold. Infinity becomes a number that is too large for a float, and so
    is read back as infinity. */
double tavoValue_toFinite(float value);

/** The name of an extra type; "none" for one that has no name. */
t_atom tavoValue_ofExtraType(int type);

// These two answer a value only when the whole text is a number.
std::optional<int64_t> tavoValue_toInteger(const char* text);
std::optional<double> tavoValue_toNumber(const char* text);

/** An integer, else a float, else a symbol. */
t_atom tavoValue_toAtom(const char* text);

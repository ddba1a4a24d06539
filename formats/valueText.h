// Numbers as text, the same everywhere.
//
// A number is written with six digits when these say all of it, and else with as many as it takes, so that
// every value comes back as it was. The user's language changes no decimal point.
#pragma once

#include <max/atoms.h>

#include <cstdint>
#include <optional>
#include <string>

std::string tavoValue_toText(double value);
std::string tavoValue_toText(int64_t value);

/** JSON has no infinite numbers. In their place stands one that no float holds, and so comes back infinite. */
double tavoValue_toFinite(float value);

/** The name of an extra type; "none" for one that has no name. */
t_atom tavoValue_ofExtraType(int type);

// A value only when the whole text is one.
std::optional<int64_t> tavoValue_toInteger(const char* text);
std::optional<double> tavoValue_toNumber(const char* text);

/** An integer, else a float, else a symbol. */
t_atom tavoValue_toAtom(const char* text);

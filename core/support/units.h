// Sizes and times as people write them: "2.5s", "300ms", "1024asp", or a plain number.
#pragma once

#include <max/atoms.h>

#include <limits>

enum TavoUnit : int
{
    TavoUnitNone, // frames, or milliseconds where the value is a time
    TavoUnitMs,
    TavoUnitS,
    TavoUnitMin,
    TavoUnitH,
    TavoUnitAsp // samples of the audio engine
};

/** A number that was not given. */
constexpr double TavoNotGiven = std::numeric_limits<double>::lowest();

/**
    The number at the start of a text and its unit. TavoNotGiven without a number; an unknown unit leaves
    `unit`.
*/
double tavoUnit_parse(const t_symbol* text, int* unit);

/** Rounded up to whole frames. More than any track can hold gives 2147483647, an unknown unit -1. */
int tavoUnit_toFrames(double value, int unit, double rate);
/** TavoNotGiven for an unknown unit. */
double tavoUnit_toMs(double value, int unit);

/** 1 or 0 for a number, "yes" or "no"; -1 for anything else. */
int tavoAtom_parseBool(int ac, const t_atom* av);

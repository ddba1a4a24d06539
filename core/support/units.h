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

/** Stands for a number that was not given. */
constexpr double TavoNotGiven = std::numeric_limits<double>::lowest();

/** Reads a number and the unit behind it, as in "1.5s". Answers TavoNotGiven, and leaves `unit` as it is,
    when the text doesn't begin with a number or the unit is unknown. */
double tavoUnit_parse(const t_symbol* text, int* unit);

/** A size as a number of frames, rounded up. Sizes beyond what a track can hold give 2147483647, an unknown
    unit -1. */
int tavoUnit_toFrames(double value, int unit, double rate);
/** A time in ms. TavoNotGiven for an unknown unit. */
double tavoUnit_toMs(double value, int unit);

/** Reads an atom as a time: a number of ms, or a text with a unit, such as "1.5s". False for anything else. */
bool tavoAtom_parseTime(const t_atom& atom, double* ms);

/** Reads the first atom as a switch. 1 for "yes" and any number but 0, 0 for "no" and 0, -1 for anything
    else. */
int tavoAtom_parseBool(int ac, const t_atom* av);

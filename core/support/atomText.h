// Turns atoms into text, for labels that are given as numbers and for errors about arguments.
#pragma once

#include <max/atoms.h>

#include <string>

/** A number with six significant digits, or with up to nine from a million on. */
std::string tavoNumber_toText(double number);

/** A word, or a number as text. Empty for other atoms. */
std::string tavoAtom_toText(const t_atom& atom);

/** What an error says of an argument that its message doesn't take, as in "surplus argument '2'". */
std::string tavoAtom_describeSurplus(const t_atom& atom);

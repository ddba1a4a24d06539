// The symbols that the package's classes share with the maker's other externals.
//
// A table of 414 symbols in a fixed order: code elsewhere reads entries by index, so a text never moves. It
// is filled by the first class set-up and then only read; filling it again gives the same symbols.
#pragma once

#include <max/objects.h>

namespace dovramax {

constexpr int NumCommonSymbols = 414;

/** Fills the table if need be and answers it. Main thread. */
t_symbol** InitCommonSymbols();
t_symbol** dovramax_common_symbols_gettable();

}

/** The table; NULL before the first class set-up. */
extern t_symbol** _dovramax_common_symbols;

/** Every class set-up calls this first. */
void class_initDovraMax(t_class* c);

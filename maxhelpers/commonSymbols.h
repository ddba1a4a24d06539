// The symbols that the package's classes share with the maker's other externals.
//
// This is a table of 414 symbols in a fixed order. Other externals read its entries by their index, so no
// entry may ever move. The table is filled when the first class is set up and is only read afterwards;
// filling it again gives the same symbols.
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

// Reads and writes the column names of tracks in the type declarations of SDIF files.
//
// A declaration can't hold every list of names. Names there contain no blanks and none of ,;{}: and no name
// may occur twice, not even "unnamed", which stands for a column without a name. Other names are written in
// the nearest possible form; container files also store the exact list as a text.
#pragma once

#include "core/support/symbolArray.h"
#include "sdif/sdif.h"

#include <string>
#include <vector>

using TavoColumnNames = std::vector<t_symbol*>; // NULL: without a name

/** A name as a declaration can hold it; "unnamed" for none. */
std::string tavoSdif_declaredName(const t_symbol* name);

/** Declares a matrix type in the file, with `cols` columns. */
void tavoSdif_declareMatrixType(SdifFile* file, SdifSignature signature, const TavoSymbolArray& names,
                                int cols);

/** The column names that the file's own declaration gives to a matrix type; empty when it declares no
    columns. */
TavoColumnNames tavoSdif_getColumnNames(SdifFile* file, SdifSignature signature);

/** The whole list as one text without tabs and line feeds, and the way back. */
std::string tavoColumnNames_toText(const TavoSymbolArray& names);
TavoColumnNames tavoColumnNames_fromText(const char* text);

/** Whether both lists give the same names to the columns. Unnamed columns at the end don't count. */
bool tavoColumnNames_equal(const TavoSymbolArray& names, const TavoColumnNames& others);

// Column names in the type declarations of SDIF files.
//
// A declaration can't say everything: names hold no blanks and none of ,;{}: and each comes once only, also
// "unnamed", which stands for a column without a name. What it can't say is written in its nearest form, and
// container files then keep the exact list in a text beside it.
#pragma once

#include "core/support/symbolArray.h"
#include "sdif/sdif.h"

#include <string>
#include <vector>

using TavoColumnNames = std::vector<t_symbol*>; // NULL: without a name

/** A name as a declaration can hold it; "unnamed" for none. */
std::string tavoSdif_declaredName(const t_symbol* name);

/** Declares a matrix type of the file with a column for each of the matrix. */
void tavoSdif_declareMatrixType(SdifFile* file, SdifSignature signature, const TavoSymbolArray& names,
                                int cols);

/** The names that a file's own declaration gives to the columns; none when it has no columns of its own. */
TavoColumnNames tavoSdif_getColumnNames(SdifFile* file, SdifSignature signature);

/** The whole list as one text without tabs and line feeds, and the way back. */
std::string tavoColumnNames_toText(const TavoSymbolArray& names);
TavoColumnNames tavoColumnNames_fromText(const char* text);

/** Whether both lists name the columns alike; what is behind the last name doesn't count. */
bool tavoColumnNames_equal(const TavoSymbolArray& names, const TavoColumnNames& others);

// Name-value tables of SDIF files: what containers, buffers and tracks say of themselves.
//
// A table holds lines of a name and a value, both text. Names that begin with "Tavo." or "SDIF." belong to
// the formats; all others are entries of an info list, in both directions.
#pragma once

#include "core/support/hash.h"
#include "formats/valueText.h"
#include "sdif/sdif.h"

/** Appends a new table to the file. The functions below write to the latest table. */
void tavoSdif_newTable(SdifFile* file);
void tavoSdif_put(SdifFile* file, const char* name, const char* value);
void tavoSdif_putInteger(SdifFile* file, const char* name, int64_t value);
void tavoSdif_putNumber(SdifFile* file, const char* name, double value);

/** Writes the entries of an info list. Entries whose names are reserved for the formats, and values that are
    neither number nor symbol, are left out. */
void tavoSdif_putInfo(SdifFile* file, const TavoHashTable* info);

// The value of a name, when there is one of that kind.
const char* tavoSdif_getText(NameValueTable* table, const char* name);
std::optional<int64_t> tavoSdif_getInteger(NameValueTable* table, const char* name);
std::optional<double> tavoSdif_getNumber(NameValueTable* table, const char* name);

/** Puts the entries that belong to no format into an info list. */
void tavoSdif_nvtToInfo(NameValueTable* table, TavoHashTable* info);

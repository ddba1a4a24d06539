// Comparing, copying and walking whole hash tables (hash.h).
//
// The comparisons look at the keys that both tables have. They answer how many of these match and, when `out`
// is not NULL, put each matching key into `out` with its value in `a`.
#pragma once

#include "core/support/hash.h"

/** Called for each entry; 0 ends the walk. It may remove the entry that it gets. */
using TavoHashCallback = int (*)(TavoHashTable* table, TavoHashEntry* entry, t_atom* value, void* userData);
void tavoHash_forEach(TavoHashTable* table, TavoHashCallback callback, void* userData);

/** Makes `dst` an ordered copy of `src`; an empty `src` leaves `dst` as it is. */
void tavoHash_copy(TavoHashTable* dst, const TavoHashTable* src);

/** Removes every entry with this value and answers how many went. */
int tavoHash_removeValue(TavoHashTable* table, const t_atom& value);

/** The common keys whose values differ. */
int tavoHash_diff(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out);
/** The common keys, whatever their values are. */
int tavoHash_intersect(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out);
/** The common keys whose values are equal. */
int tavoHash_same(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out);

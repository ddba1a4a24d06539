// A growing array of hash tables: the info lists of a container's buffers.
//
// The array owns its tables, each made by `tavoHash_new`; only after `tavoHashArray_copy` do two arrays share
// theirs. Storage grows in steps of 16 and never shrinks.
#pragma once

#include "core/support/hash.h"

struct TavoHashTableArray
{
    TavoHashTable** items = nullptr;
    uint32_t capacity = 0;
    int32_t count = 0;
};

/** A new table on the heap, or NULL. `tavoHash_delete` frees it. */
TavoHashTable* tavoHash_new(int sizeClass);
void tavoHash_delete(TavoHashTable* table);

void tavoHashArray_deinit(TavoHashTableArray* array);
void tavoHashArray_clear(TavoHashTableArray* array);

// Both answer false when out of memory, and the array is as before. New places hold NULL. Lowering the count
// doesn't free the tables behind it.
bool tavoHashArray_reserve(TavoHashTableArray* array, int n);
bool tavoHashArray_resize(TavoHashTableArray* array, int n);

/** Moves the tables from `index` on up by one and stores `table` there. The caller has resized the array by
    one. */
void tavoHashArray_insert(TavoHashTableArray* array, int index, TavoHashTable* table);
/** Frees the tables [index, index + n) and closes the gap. The caller resizes the array afterwards. */
void tavoHashArray_remove(TavoHashTableArray* array, int index, int n);
void tavoHashArray_move(TavoHashTableArray* array, int from, int to);

/** Stores a table at an index, without freeing the one that was there. False when there is no such index. */
bool tavoHashArray_set(TavoHashTableArray* array, int index, TavoHashTable* table);
TavoHashTable* tavoHashArray_get(const TavoHashTableArray* array, int index);

/** `dst` gets pointers to the tables of `src`, so one of the two arrays must let go of them without
    freeing. */
void tavoHashArray_copy(TavoHashTableArray* dst, const TavoHashTableArray* src);
/** `dst` frees its own storage, but not its tables, and takes that of `src`, which is left empty. */
void tavoHashArray_take(TavoHashTableArray* dst, TavoHashTableArray* src);

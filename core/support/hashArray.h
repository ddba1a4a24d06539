// A growing array of hash tables: the info lists of a container's buffers.
//
// The tables are owned, each made by `tavoHash_new`. Storage grows in steps of 16 and never shrinks.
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

// 0 without memory, with the array as it was. New places hold NULL; lowering the count frees no table.
int tavoHashArray_reserve(TavoHashTableArray* array, int n);
int tavoHashArray_resize(TavoHashTableArray* array, int n);

/** Frees the tables [index, index + n) and closes the gap; the caller resizes then. */
void tavoHashArray_remove(TavoHashTableArray* array, int index, int n);

TavoHashTable* tavoHashArray_get(const TavoHashTableArray* array, int index);

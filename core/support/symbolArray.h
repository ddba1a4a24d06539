// Growable arrays of symbols.
//
// A container keeps the names of its buffers, of its track indices and of their matrix columns in such
// arrays. An entry without a name is NULL. Storage grows in steps of 16 entries and never shrinks. New
// entries are NULL.
#pragma once

#include <max/atoms.h>

#include <cstdint>

struct TavoSymbolArray
{
    t_symbol** items = nullptr;
    uint32_t capacity = 0;
    int32_t count = 0;
};

/** An array of symbol arrays: the column names of each track index. */
struct TavoSymbolArrayList
{
    TavoSymbolArray* items = nullptr;
    uint32_t capacity = 0;
    int32_t count = 0;
};

/** Makes room for n entries. False when out of memory, and the array is as before. */
bool tavoSymbolArray_reserve(TavoSymbolArray* array, int n);

/** Sets the count. False when out of memory. */
bool tavoSymbolArray_resize(TavoSymbolArray* array, int n);

/** Makes `dst` a copy of `src`. False when out of memory. */
bool tavoSymbolArray_copy(TavoSymbolArray* dst, const TavoSymbolArray* src);

/** The entry, or NULL outside the array. */
t_symbol* tavoSymbolArray_get(const TavoSymbolArray* array, int index);

/** The first entry that holds the symbol, or -1. */
int tavoSymbolArray_find(const TavoSymbolArray* array, const t_symbol* symbol);

/** Frees the storage. */
void tavoSymbolArray_deinit(TavoSymbolArray* array);

/** Makes room for n arrays. False when out of memory. */
bool tavoSymbolArrayList_reserve(TavoSymbolArrayList* list, int n);

/** Sets the count: new arrays are empty, dropped ones are freed. False when out of memory. */
bool tavoSymbolArrayList_resize(TavoSymbolArrayList* list, int n);

void tavoSymbolArrayList_deinit(TavoSymbolArrayList* list);

// Arrays of hash tables. Inserting and removing only move tables: the caller changes the count with a resize.
// To remove tables, call tavoHashArray_remove first, which frees them and leaves NULL at the end: a resize
// alone would leak them.

#include "core/support/hashArray.h"

#include "core/support/growingStorage.h"

#include <algorithm>
#include <cstdlib>
#include <new>

TavoHashTable* tavoHash_new(int sizeClass)
{
    auto* table = new (std::nothrow) TavoHashTable;
    if (table && !tavoHash_init(table, sizeClass)) {
        delete table;
        return nullptr;
    }
    return table;
}

void tavoHash_delete(TavoHashTable* table)
{
    if (table) tavoHash_deinit(table);
    delete table;
}

void tavoHashArray_deinit(TavoHashTableArray* array)
{
    tavoHashArray_clear(array);
    std::free(array->items);
    *array = {};
}

void tavoHashArray_clear(TavoHashTableArray* array)
{
    // Places that hold NULL are fine, as tavoHash_delete accepts them. The storage stays for later
    // tables.
    std::for_each_n(array->items, array->count, tavoHash_delete);
    array->count = 0;
}

bool tavoHashArray_reserve(TavoHashTableArray* array, int n)
{
    // From a capacity of 16, room for 17 tables means 32 places, and room for 40 means 48.
    return tavoStorage_reserve<16>(array->items, array->capacity, n);
}

bool tavoHashArray_resize(TavoHashTableArray* array, int n)
{
    n = std::max(n, 0);
    if (!tavoHashArray_reserve(array, n)) return false;
    // Places behind the count may still hold pointers to tables that tavoHashArray_clear has
    // freed.
    if (n > array->count) std::fill(array->items + array->count, array->items + n, nullptr);
    array->count = n;
    return true;
}

void tavoHashArray_insert(TavoHashTableArray* array, int index, TavoHashTable* table)
{
    if (index < 0 || index >= array->count) return;
    TavoHashTable** end = array->items + array->count;
    // The last place is overwritten, so it must be the empty one that the resize added: {A, B,
    // NULL} with X put at 1 becomes {A, X, B}.
    std::move_backward(array->items + index, end - 1, end);
    array->items[index] = table;
}

void tavoHashArray_remove(TavoHashTableArray* array, int index, int n)
{
    if (index < 0 || index >= array->count || n < 1) return;
    n = std::min(n, array->count - index);
    TavoHashTable** first = array->items + index;
    TavoHashTable** end = array->items + array->count;
    std::for_each_n(first, n, tavoHash_delete);
    // std::move answers the end of the tables that moved down, where the NULLs begin: removing 2
    // at index 1 from {A, B, C, D} leaves {A, D, NULL, NULL}.
    std::fill(std::move(first + n, end, first), end, nullptr);
}

// The tables between the two places shift by one: in {A, B, C, D} a move from 0 to 2 gives {B, C,
// A, D}, and from 2 to 0 {C, A, B, D}.
void tavoHashArray_move(TavoHashTableArray* array, int from, int to)
{
    if (std::min(from, to) < 0 || std::max(from, to) >= array->count) return;
    TavoHashTable** items = array->items;
    if (from < to)
        std::rotate(items + from, items + from + 1, items + to + 1);
    else
        std::rotate(items + to, items + from, items + from + 1);
}

bool tavoHashArray_set(TavoHashTableArray* array, int index, TavoHashTable* table)
{
    if (index < 0 || index >= array->count) return false;
    array->items[index] = table;
    return true;
}

TavoHashTable* tavoHashArray_get(const TavoHashTableArray* array, int index)
{
    return index >= 0 && index < array->count ? array->items[index] : nullptr;
}

void tavoHashArray_copy(TavoHashTableArray* dst, const TavoHashTableArray* src)
{
    // Overwrites the pointers that `dst` held without freeing their tables. Without memory `dst`
    // stays as it was.
    if (tavoHashArray_resize(dst, src->count)) std::copy_n(src->items, src->count, dst->items);
}

void tavoHashArray_take(TavoHashTableArray* dst, TavoHashTableArray* src)
{
    std::free(dst->items);
    *dst = *src;
    *src = {};
}

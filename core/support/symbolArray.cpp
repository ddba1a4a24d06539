// Arrays of symbols. The host keeps a single symbol for each text and never frees it: so nothing here frees
// symbols, and names are equal when their pointers are.

#include "core/support/symbolArray.h"

#include "core/support/growingStorage.h"

#include <algorithm>
#include <cstdlib>

bool tavoSymbolArray_reserve(TavoSymbolArray* array, int n)
{
    return tavoStorage_reserve<16>(array->items, array->capacity, n);
}

bool tavoSymbolArray_resize(TavoSymbolArray* array, int n)
{
    n = std::max(n, 0);
    if (!tavoSymbolArray_reserve(array, n)) return false;
    for (int i = array->count; i < n; i++) array->items[i] = nullptr;
    array->count = n;
    return true;
}

bool tavoSymbolArray_copy(TavoSymbolArray* dst, const TavoSymbolArray* src)
{
    if (!tavoSymbolArray_resize(dst, src->count)) return false;
    std::copy_n(src->items, src->count, dst->items);
    return true;
}

t_symbol* tavoSymbolArray_get(const TavoSymbolArray* array, int index)
{
    return index >= 0 && index < array->count ? array->items[index] : nullptr;
}

int tavoSymbolArray_find(const TavoSymbolArray* array, const t_symbol* symbol)
{
    t_symbol** end = array->items + array->count;
    t_symbol** found = std::find(array->items, end, symbol);
    return found == end ? -1 : int(found - array->items);
}

void tavoSymbolArray_deinit(TavoSymbolArray* array)
{
    std::free(array->items);
    *array = {};
}

bool tavoSymbolArrayList_reserve(TavoSymbolArrayList* list, int n)
{
    return tavoStorage_reserve<16>(list->items, list->capacity, n);
}

bool tavoSymbolArrayList_resize(TavoSymbolArrayList* list, int n)
{
    n = std::max(n, 0);
    if (!tavoSymbolArrayList_reserve(list, n)) return false;
    for (int i = list->count; i < n; i++) list->items[i] = {};
    for (int i = n; i < list->count; i++) tavoSymbolArray_deinit(&list->items[i]);
    list->count = n;
    return true;
}

void tavoSymbolArrayList_deinit(TavoSymbolArrayList* list)
{
    tavoSymbolArrayList_resize(list, 0);
    std::free(list->items);
    *list = {};
}

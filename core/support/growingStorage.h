// Memory for arrays that grow in steps: symbol arrays, info tables, the slots of a container.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/** Makes room for n items. Their memory may move, so they must be trivially copyable. New items are
    uninitialised. False when out of memory, and the array is as before. */
template <int Step, typename Item, typename Capacity>
bool tavoStorage_reserve(Item*& items, Capacity& capacity, int64_t n)
{
    const int64_t missing = n - int64_t(capacity);
    if (missing <= 0) return true;
    const int64_t grown = int64_t(capacity) + (missing + Step - 1) / Step * Step;
    void* storage = std::realloc(static_cast<void*>(items), size_t(grown) * sizeof(Item));
    if (!storage) return false;
    items = static_cast<Item*>(storage);
    capacity = Capacity(grown);
    return true;
}

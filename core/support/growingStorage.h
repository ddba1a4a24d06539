// Plain storage that grows in steps: symbol arrays, info tables, the slots of a container.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/**
    Makes room for n items. They are plain memory that moves, and what is new holds anything. False without
    memory, and all is as before.
*/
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

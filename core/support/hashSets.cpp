// Comparing tables: the keys of the smaller table are looked up in the larger one, so `out` gets them in the
// order of the smaller table.

#include "core/support/hashSets.h"

namespace {

// With a = {x: 1, y: 2} and b = {x: 1, y: 3, z: 4}, a is walked: tavoHash_diff finds y,
// tavoHash_same finds x, and tavoHash_intersect finds both.
template <typename Predicate>
int countCommon(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out, Predicate isWanted)
{
    const bool walksA = a->count <= b->count;
    int found = 0;
    for (const TavoHashEntry& entry : walksA ? *a : *b) {
        t_atom other;
        // When b is walked, the predicate gets its arguments the other way round, so it must be
        // symmetric.
        if (!tavoHash_get(walksA ? b : a, entry.key, &other) || !isWanted(entry.value, other)) continue;
        if (out) tavoHash_put(out, entry.key, walksA ? entry.value : other);
        ++found;
    }
    return found;
}

}

void tavoHash_forEach(TavoHashTable* table, TavoHashCallback callback, void* userData)
{
    if (table->count == 0) return;
    for (TavoHashEntry* entry = table->head.orderNext; entry != &table->tail;) {
        // Read before the call, as the callback may free its entry. It must not remove the
        // following one, where the walk goes next.
        TavoHashEntry* next = entry->orderNext;
        if (!callback(table, entry, &entry->value, userData)) return;
        entry = next;
    }
}

void tavoHash_copy(TavoHashTable* dst, const TavoHashTable* src)
{
    // Clearing a table that is its own source would lose its entries.
    if (src->count == 0 || dst == src) return;
    tavoHash_clear(dst);
    tavoHash_putAll(dst, src);
}

int tavoHash_removeValue(TavoHashTable* table, const t_atom& value)
{
    const int before = table->count;
    // A copy, because `value` may lie in an entry that the walk frees.
    t_atom wanted = value;
    tavoHash_forEach(
        table,
        [](TavoHashTable* of, TavoHashEntry* entry, t_atom* found, void* wantedValue) {
            if (tavoHash_atomEqual(*found, *static_cast<t_atom*>(wantedValue)))
                tavoHash_remove(of, entry->key);
            return 1;
        },
        &wanted);
    return before - table->count;
}

int tavoHash_diff(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out)
{
    return countCommon(a, b, out, [](const t_atom& x, const t_atom& y) { return !tavoHash_atomEqual(x, y); });
}

int tavoHash_intersect(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out)
{
    return countCommon(a, b, out, [](const t_atom&, const t_atom&) { return true; });
}

int tavoHash_same(const TavoHashTable* a, const TavoHashTable* b, TavoHashTable* out)
{
    return countCommon(a, b, out, tavoHash_atomEqual);
}

// The atom-keyed hash table.
//
// Searches answer the link that points to an entry, not the entry itself, so that adding or removing an entry
// is a single assignment in its bucket. The list of entries runs between two bounds within the table, so each
// entry has a neighbour on both sides. Growing only makes new buckets: entries stay where they are. A table
// that got no memory for buckets stays empty.

#include "core/support/hash.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <new>

namespace {

// These must stay in ascending order, because grow() finds the next size by binary search. A count
// that isn't listed works too: 101 buckets become 127.
constexpr uint32_t bucketCounts[] = {7,      17,      31,      67,      127,     257,      521,     1031,
                                     2053,   4099,    8191,    16411,   32771,   65537,    131071,  262147,
                                     524287, 1048583, 2097169, 4194319, 8388617, 16777259, 33554467};

// Rounded down: 7 buckets give 5.25, so the table grows when its fifth entry is put, and 17
// buckets last until the twelfth.
int thresholdOf(uint32_t bucketCount)
{
    return int(bucketCount * 0.75);
}

TavoHashEntry** newBuckets(uint32_t count)
{
    return new (std::nothrow) TavoHashEntry* [count] {};
}

// The table must have buckets, or the remainder divides by zero. Callers check the entry count
// first or, like tavoHash_put, make the buckets.
TavoHashEntry** bucketOf(const TavoHashTable* table, const t_atom& key)
{
    return &table->buckets[tavoHash_atomHash(key) % table->bucketCount];
}

/** The link that points to the key's entry, or the empty one where it would be linked. */
TavoHashEntry** findSlot(const TavoHashTable* table, const t_atom& key)
{
    // The link is the bucket itself or the bucketNext of the entry before, so the first entry of a
    // chain is no special case. It goes stale when the buckets are replaced.
    TavoHashEntry** link = bucketOf(table, key);
    while (*link && !tavoHash_atomEqual((*link)->key, key)) link = &(*link)->bucketNext;
    return link;
}

/** The link that points to an entry of the table. */
TavoHashEntry** linkTo(TavoHashTable* table, const TavoHashEntry* entry)
{
    // There is no check for the end of the chain: the entry must be linked in the bucket of its
    // present key. Find the link before changing the key.
    TavoHashEntry** link = bucketOf(table, entry->key);
    while (*link != entry) link = &(*link)->bucketNext;
    return link;
}

void emptyOrder(TavoHashTable* table)
{
    table->head.orderPrev = table->tail.orderNext = nullptr;
    table->head.orderNext = &table->tail;
    table->tail.orderPrev = &table->head;
}

void removeEntry(TavoHashTable* table, TavoHashEntry** link)
{
    TavoHashEntry* entry = *link;
    *link = entry->bucketNext;
    entry->orderPrev->orderNext = entry->orderNext;
    entry->orderNext->orderPrev = entry->orderPrev;
    --table->count;
    delete entry;
}

/** Spreads the entries over more buckets; without memory the table goes on as it is. */
void grow(TavoHashTable* table)
{
    const uint32_t* larger = std::ranges::upper_bound(bucketCounts, table->bucketCount);
    if (larger == std::ranges::end(bucketCounts)) return;
    TavoHashEntry** buckets = newBuckets(*larger);
    // The old buckets are still in place here. The count stays at or above the threshold, so the
    // next new key tries again.
    if (!buckets) return;
    delete[] table->buckets;
    table->buckets = buckets;
    table->bucketCount = *larger;
    table->growThreshold = thresholdOf(*larger);
    // The list reaches every entry without the old buckets, so these can be freed first, and each
    // bucketNext is written anew. Integer keys 3 and 10 share bucket 3 of 7, but of 17 buckets
    // they get 3 and 10.
    for (TavoHashEntry* entry = table->head.orderNext; entry != &table->tail; entry = entry->orderNext) {
        TavoHashEntry** bucket = bucketOf(table, entry->key);
        entry->bucketNext = *bucket;
        *bucket = entry;
    }
}

TavoHashEntry* entryAt(const TavoHashTable* table, int position)
{
    if (position < 0 || position >= table->count) return nullptr;
    TavoHashEntry* entry = table->head.orderNext;
    while (position-- > 0) entry = entry->orderNext;
    return entry;
}

const char* textOf(const t_atom& atom)
{
    return *reinterpret_cast<const char* const*>(atom.a_w.w_obj);
}

uint32_t textHash(const char* text)
{
    uint32_t hash = 0;
    // Wraps at 32 bits. Different texts may collide: "ab" gives 2 * 97 + 98 = 292, and so does
    // "b`" with 2 * 98 + 96.
    for (; *text; ++text) hash = 2 * hash + uint32_t(int32_t(static_cast<signed char>(*text)));
    return hash;
}

uint32_t floatHash(double value)
{
    // Drops the fraction: 1.2 and 1.9 both hash to 1, and tavoHash_atomEqual tells them apart.
    // Casting a value beyond int64_t is undefined, so huge values get 0, and so does NaN, for
    // which the comparison is false.
    return std::abs(value) < 9.2e18 ? uint32_t(int64_t(value)) : 0;
}

}

t_atom tavoAtom_fromLong(t_atom_long value)
{
    t_atom atom{};
    atom_setlong(&atom, value);
    return atom;
}

t_atom tavoAtom_fromFloat(double value)
{
    t_atom atom{};
    atom_setfloat(&atom, value);
    return atom;
}

t_atom tavoAtom_fromSym(t_symbol* value)
{
    t_atom atom{};
    atom_setsym(&atom, value);
    return atom;
}

t_atom tavoAtom_fromObj(void* value)
{
    t_atom atom{};
    atom_setobj(&atom, value);
    return atom;
}

// Must agree with tavoHash_atomEqual: atoms that are equal there need the same hash here, or a
// search looks in the wrong bucket.
uint32_t tavoHash_atomHash(const t_atom& atom)
{
    switch (atom.a_type) {
    case A_LONG: return uint32_t(atom.a_w.w_long);
    case A_FLOAT: return floatHash(atom.a_w.w_float);
    case A_SYM: return uint32_t(reinterpret_cast<uintptr_t>(atom.a_w.w_sym)) >> 3;
    case A_OBJ: return uint32_t(reinterpret_cast<uintptr_t>(atom.a_w.w_obj)) >> 3;
    case TavoHashAtomType99: return textHash(textOf(atom));
    default: return 0;
    }
}

bool tavoHash_atomEqual(const t_atom& a, const t_atom& b)
{
    if (a.a_type != b.a_type) return false;
    switch (a.a_type) {
    case A_NOTHING: return true;
    case A_LONG: return a.a_w.w_long == b.a_w.w_long;
    case A_FLOAT: return a.a_w.w_float == b.a_w.w_float;
    case A_SYM: return a.a_w.w_sym == b.a_w.w_sym;
    case A_OBJ: return a.a_w.w_obj == b.a_w.w_obj;
    // Two records with the same text are one key. The text must not change while its record is a
    // key.
    case TavoHashAtomType99: return std::strcmp(textOf(a), textOf(b)) == 0;
    default: return false;
    }
}

bool tavoHash_init(TavoHashTable* table, int sizeClass)
{
    table->bucketCount = sizeClass == 1 ? 7 : sizeClass == 3 ? 1031 : 101;
    table->growThreshold = thresholdOf(table->bucketCount);
    table->count = 0;
    emptyOrder(table);
    table->buckets = newBuckets(table->bucketCount);
    if (!table->buckets) table->bucketCount = 0;
    return table->buckets != nullptr;
}

void tavoHash_deinit(TavoHashTable* table)
{
    tavoHash_clear(table);
    delete[] table->buckets;
    table->buckets = nullptr;
    table->bucketCount = 0;
}

void tavoHash_clear(TavoHashTable* table)
{
    // This also keeps the walk away from a table that was never initialised, whose list bounds
    // aren't linked yet.
    if (table->count == 0) return;
    for (TavoHashEntry* entry = table->head.orderNext; entry != &table->tail;) {
        TavoHashEntry* next = entry->orderNext;
        delete entry;
        entry = next;
    }
    std::fill_n(table->buckets, table->bucketCount, nullptr);
    table->count = 0;
    emptyOrder(table);
}

bool tavoHash_get(const TavoHashTable* table, const t_atom& key, t_atom* value)
{
    if (table->count == 0) return false;
    const TavoHashEntry* entry = *findSlot(table, key);
    if (entry && value) *value = entry->value;
    return entry != nullptr;
}

bool tavoHash_getAtIndex(const TavoHashTable* table, int position, t_atom* key, t_atom* value)
{
    const TavoHashEntry* entry = entryAt(table, position);
    if (!entry) return false;
    if (key) *key = entry->key;
    if (value) *value = entry->value;
    return true;
}

bool tavoHash_put(TavoHashTable* table, const t_atom& key, const t_atom& value)
{
    if (table->bucketCount == 0 && !tavoHash_init(table, 1)) return false;
    TavoHashEntry** slot = findSlot(table, key);
    if (*slot) {
        (*slot)->value = value;
        return true;
    }
    // findSlot() answered the empty link at the end of the chain, so bucketNext is NULL. The table
    // is unchanged until the allocation has succeeded.
    auto* entry = new (std::nothrow) TavoHashEntry{key, value, nullptr, &table->tail, table->tail.orderPrev};
    if (!entry) return false;
    *slot = entry;
    entry->orderPrev->orderNext = entry;
    table->tail.orderPrev = entry;
    // Growing comes last: it spreads the entries by walking the list, where the new one must
    // already stand, and it makes `slot` stale.
    if (++table->count >= table->growThreshold) grow(table);
    return false;
}

bool tavoHash_setAtIndex(TavoHashTable* table, int position, const t_atom& key, const t_atom& value)
{
    TavoHashEntry* entry = entryAt(table, position);
    if (!entry) return false;
    if (!tavoHash_atomEqual(entry->key, key)) {
        // Checked before anything is unlinked, so that a refusal leaves the table as it was.
        if (*findSlot(table, key)) return false;
        *linkTo(table, entry) = entry->bucketNext;
        // The entry becomes the last of its new chain and would otherwise drag the rest of the old
        // one along. Its place in the list doesn't change.
        entry->bucketNext = nullptr;
        *findSlot(table, key) = entry;
        entry->key = key;
    }
    entry->value = value;
    return true;
}

bool tavoHash_remove(TavoHashTable* table, const t_atom& key)
{
    if (table->count == 0) return false;
    TavoHashEntry** slot = findSlot(table, key);
    if (!*slot) return false;
    // The key may be the entry's own, as in tavoHash_removeValue: it isn't read once the search is
    // over.
    removeEntry(table, slot);
    return true;
}

void tavoHash_putAll(TavoHashTable* dst, const TavoHashTable* src)
{
    if (dst == src) return;
    for (const TavoHashEntry& entry : *src) tavoHash_put(dst, entry.key, entry.value);
}

bool tavoHash_getAtoms(const TavoHashTable* table, int* count, t_atom** atoms)
{
    if (table->count > 0 && *count > 0 && *atoms) return false;
    *count = 0;
    *atoms = nullptr;
    if (table->count == 0) return false;
    auto* atom = static_cast<t_atom*>(sysmem_newptrclear(long(sizeof(t_atom)) * 2 * table->count));
    if (!atom) return false;
    *atoms = atom;
    *count = 2 * table->count;
    for (const TavoHashEntry& entry : *table) {
        *atom++ = tavoAtom_fromSym(atom_getsym(&entry.key));
        // A value of another type, such as TavoHashAtomType99, is left out: its atom stays zeroed,
        // and the step below still keeps keys and values in pairs.
        if (entry.value.a_type >= A_LONG && entry.value.a_type <= A_OBJ) *atom = entry.value;
        ++atom;
    }
    return true;
}

void tavoHash_putAtoms(TavoHashTable* table, int count, const t_atom* atoms)
{
    // An odd atom at the end is ignored: 5 atoms make two pairs. When a key comes twice, the later
    // value wins.
    for (int i = 0; i + 1 < count; i += 2)
        if (atoms[i].a_type == A_SYM) tavoHash_put(table, atoms[i], atoms[i + 1]);
}

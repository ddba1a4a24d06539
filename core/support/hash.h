// The atom-keyed hash table.
//
// Info lists, label indices and the element index of graphs are such tables. Entries stand in buckets, for
// fast searches, and in a list, which keeps them in the order in which their keys were first put. Keys and
// values are copied; what an atom points to is not owned. A key of one atom type never equals one of another:
// the integer 1 and the float 1. are two keys. Nothing here locks: callers that share a table hold the lock
// that guards it. A table points into itself, so it is never copied or moved as memory. More operations are
// in hashSets.h.
#pragma once

#include <max/atoms.h>

#include <cstdint>

struct TavoHashEntry
{
    t_atom key;
    t_atom value;
    TavoHashEntry* bucketNext;
    TavoHashEntry* orderNext;
    TavoHashEntry* orderPrev;
};

struct TavoHashTable
{
    TavoHashTable() = default;
    TavoHashTable(const TavoHashTable&) = delete;
    TavoHashTable& operator=(const TavoHashTable&) = delete;

    uint32_t bucketCount = 0;
    int32_t count = 0;
    int32_t growThreshold = 0;
    TavoHashEntry** buckets = nullptr;
    TavoHashEntry head{}; // `head` and `tail` are the bounds of the list and hold no entry
    TavoHashEntry tail{};
};

/** An atom type of our own: its value points to a record that begins with a pointer to a text. */
constexpr int TavoHashAtomType99 = 99;

// Atoms for keys and values.
t_atom tavoAtom_fromLong(t_atom_long value);
t_atom tavoAtom_fromFloat(double value);
t_atom tavoAtom_fromSym(t_symbol* value);
t_atom tavoAtom_fromObj(void* value);

/** Makes the buckets of a table: size class 1 is for a few entries (7 buckets), 2 for many (101), 3 for
    thousands (1031). False when out of memory. A table that wasn't initialised does this when its first entry
    is put, with size class 1. */
bool tavoHash_init(TavoHashTable* table, int sizeClass);
void tavoHash_deinit(TavoHashTable* table);
void tavoHash_clear(TavoHashTable* table);

/** Reads the value of a key, or key and value at a position of the list. False when there is no such entry.
    The outputs may be NULL. */
bool tavoHash_get(const TavoHashTable* table, const t_atom& key, t_atom* value);
bool tavoHash_getAtIndex(const TavoHashTable* table, int position, t_atom* key, t_atom* value);

/** Sets the value of a key. True when the key was in the table, false when it was added at the end, or
    couldn't be for lack of memory. */
bool tavoHash_put(TavoHashTable* table, const t_atom& key, const t_atom& value);

/** Gives the entry at a position another key and value. False, and nothing is changed, when another entry has
    that key. */
bool tavoHash_setAtIndex(TavoHashTable* table, int position, const t_atom& key, const t_atom& value);

/** False when there is no such key. */
bool tavoHash_remove(TavoHashTable* table, const t_atom& key);

/** Puts every entry of `src` into `dst`, which keeps its own entries. */
void tavoHash_putAll(TavoHashTable* dst, const TavoHashTable* src);

uint32_t tavoHash_atomHash(const t_atom& atom);
bool tavoHash_atomEqual(const t_atom& a, const t_atom& b);

/** The whole table as key, value, key, value …, in a new array that the caller frees with sysmem_freeptr.
    False when there is no new array: an empty table gives count 0 and NULL, and nothing happens when the
    caller already brings a count and an array. */
bool tavoHash_getAtoms(const TavoHashTable* table, int* count, t_atom** atoms);

/** Puts the entries of such an array into a table. Entries whose key isn't a symbol are left out. */
void tavoHash_putAtoms(TavoHashTable* table, int count, const t_atom* atoms);

// `for (const TavoHashEntry& entry : *table)` walks the entries in order. Change no key meanwhile.
struct TavoHashIterator
{
    const TavoHashEntry* entry;
    const TavoHashEntry& operator*() const { return *entry; }
    TavoHashIterator& operator++()
    {
        entry = entry->orderNext;
        return *this;
    }
    bool operator==(const TavoHashIterator&) const = default;
};
inline TavoHashIterator begin(const TavoHashTable& table)
{
    return {table.head.orderNext ? table.head.orderNext : &table.tail};
}
inline TavoHashIterator end(const TavoHashTable& table)
{
    return {&table.tail};
}

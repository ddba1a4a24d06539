// The atom-keyed hash table.
//
// Info lists, label indices and the element index of graphs are tables of this one kind. Entries stand in buckets,
// which finds them quickly, and in a list, so every listing has the order in which the keys were first put. Keys and
// values are copied; what an atom points to is not owned. A key of one atom type never equals one of another: the
// integer 1 and the float 1. are two keys. Nothing here locks: callers that share a table hold the lock that guards it.
// A table points into itself, so it is never copied or moved as memory. More operations are in hashSets.h.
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
    TavoHashEntry head{}; // bounds of the insertion order; they hold no entry
    TavoHashEntry tail{};
};

/** An atom type of our own: its value points to a record that begins with a pointer to a text. */
constexpr int TavoHashAtomType99 = 99;

// Atoms for keys and values.
t_atom tavoAtom_fromLong(t_atom_long value);
t_atom tavoAtom_fromFloat(double value);
t_atom tavoAtom_fromSym(t_symbol* value);
t_atom tavoAtom_fromObj(void* value);

/**
    Size classes: 1 for a few entries (7 buckets), 2 for many (101), 3 for thousands (1031). 0 without memory.
    A table that was only declared does this with its first entry, with size class 1.
*/
bool tavoHash_init(TavoHashTable* table, int sizeClass);
void tavoHash_deinit(TavoHashTable* table);
void tavoHash_clear(TavoHashTable* table);

bool tavoHash_get(const TavoHashTable* table, const t_atom& key, t_atom* value);
bool tavoHash_getAtIndex(const TavoHashTable* table, int position, t_atom* key, t_atom* value);

/** 1 when the key was there and has the new value, 0 when it was added at the end. */
bool tavoHash_put(TavoHashTable* table, const t_atom& key, const t_atom& value);

/** Gives the entry at a position another key and value. Refused (0) when another entry has that key. */
bool tavoHash_setAtIndex(TavoHashTable* table, int position, const t_atom& key, const t_atom& value);

bool tavoHash_remove(TavoHashTable* table, const t_atom& key);

/** Puts every entry of `src` into `dst`, which keeps its own entries. */
void tavoHash_putAll(TavoHashTable* dst, const TavoHashTable* src);

uint32_t tavoHash_atomHash(const t_atom& atom);
bool tavoHash_atomEqual(const t_atom& a, const t_atom& b);

/**
    The whole table as key, value, key, value …, in a new array that the caller frees with sysmem_freeptr.
    1 when atoms were made. An empty table gives count 0 and no array. Nothing happens when the caller
    already brings a count and an array.
*/
bool tavoHash_getAtoms(const TavoHashTable* table, int* count, t_atom** atoms);

/** The way back: puts each pair whose key is a symbol. */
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

// Searching the entries of a hash table, in the table's own order.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

/** The first entry that `matches`, or null. */
template <class Entry, class Matches>
Entry* findEntry(HashTable* table, Matches matches)
{
    HashTableIterator iterator;
    SdifHashTableIteratorInitLoop(&iterator, table);
    while (auto* entry = static_cast<Entry*>(SdifHashTableIteratorGetNext(&iterator))) {
        if (matches(*entry)) return entry;
    }
    return nullptr;
}

}

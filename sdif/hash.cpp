// Hash tables with text or integer keys.
//
// The order in which a table is iterated decides the order of the lines in a file's header chunks. So neither
// the hash function nor the place of an entry in its bucket may change: text keys are added at the front of a
// bucket, integer keys are sorted. The number of buckets may not change either, so a table with many texts
// finds them by an index, which has buckets of its own and grows with the table.

#include "sdif/memory.h"

#include <algorithm>
#include <string_view>

struct HashEntry
{
    HashEntry* Next;
    HashEntry* NextInIndex;
    uint32_t Bucket; // for text keys
    union
    {
        char* text;
        uint32_t integer;
    } Key;
    void* Data;
};

namespace {

/** The whole record of a table: every HashTable is made as one of these. */
struct IndexedTable : HashTable
{
    HashEntry** index; // of text keys; NULL as long as the table is small
    uint32_t indexSize;
};

HashEntry*& placeInIndex(const IndexedTable& table, std::string_view text)
{
    return table.index[std::hash<std::string_view>()(text) % table.indexSize];
}

void addToIndex(const IndexedTable& table, HashEntry* entry)
{
    HashEntry*& place = placeInIndex(table, entry->Key.text);
    entry->NextInIndex = place;
    place = entry;
}

/** Makes a larger index when the table has outgrown the present one, which stays if there is no memory. */
void growIndex(IndexedTable& table)
{
    constexpr uint32_t entriesInBucket = 4;
    if (table.NbData < entriesInBucket * std::max(table.HashSize, table.indexSize)) return;
    auto** larger = static_cast<HashEntry**>(std::calloc(table.NbData, sizeof(HashEntry*)));
    if (!larger) return;
    std::free(table.index);
    table.index = larger;
    table.indexSize = table.NbData;
    for (uint32_t bucket = 0; bucket < table.HashSize; ++bucket)
        for (HashEntry* entry = table.Table[bucket]; entry; entry = entry->Next) addToIndex(table, entry);
}

/** The entry with a text key, or NULL. Keys end at their first zero byte or at their length. */
HashEntry* findText(const HashTable* of, const char* key, uint32_t keyLength)
{
    const auto& table = static_cast<const IndexedTable&>(*of);
    const uint32_t bucket = SdifHashChar(key, keyLength, table.HashSize);
    const size_t textLength = strnlen(key, keyLength);
    if (table.index && textLength < keyLength) {
        HashEntry* entry = placeInIndex(table, {key, textLength});
        while (entry && (entry->Bucket != bucket || std::strcmp(entry->Key.text, key) != 0))
            entry = entry->NextInIndex;
        return entry;
    }
    HashEntry* entry = table.Table[bucket];
    while (entry && std::strncmp(entry->Key.text, key, keyLength) != 0) entry = entry->Next;
    return entry;
}

HashEntry* newEntry(HashEntry* next, void* data)
{
    auto* entry = sdif::newRecord<HashEntry>("HashTable entry allocation");
    if (entry) {
        entry->Next = next;
        entry->Data = data;
    }
    return entry;
}

/** Moves the iterator to the first bucket that isn't empty, from `bucket` on. */
void moveToBucket(HashTableIterator& iterator, uint32_t bucket)
{
    const HashTable& table = *iterator.HTable;
    while (bucket < table.HashSize && !table.Table[bucket]) ++bucket;
    iterator.BucketIndex = bucket;
    iterator.Curr = bucket < table.HashSize ? table.Table[bucket] : nullptr;
}

}

HashTable* SdifCreateHashTable(uint32_t hashSize, int indexType, SdifKiller killer)
{
    auto* table = sdif::newRecord<IndexedTable>("HashTable allocation");
    if (!table) return nullptr;
    table->HashSize = std::max(hashSize, 1u);
    table->IndexType = indexType;
    table->Killer = killer;
    table->Table = static_cast<HashEntry**>(std::calloc(table->HashSize, sizeof(HashEntry*)));
    if (!table->Table) {
        sdif::report(nullptr, SdifErrMemory, "HashTable allocation");
        std::free(table);
        return nullptr;
    }
    return table;
}

void SdifMakeEmptyHashTable(HashTable* table)
{
    for (uint32_t bucket = 0; bucket < table->HashSize; ++bucket) {
        while (HashEntry* entry = table->Table[bucket]) {
            table->Table[bucket] = entry->Next;
            if (table->IndexType == SdifTextKeys) std::free(entry->Key.text);
            if (table->Killer) table->Killer(entry->Data);
            std::free(entry);
        }
    }
    table->NbData = 0;
    auto* indexed = static_cast<IndexedTable*>(table);
    std::free(indexed->index);
    indexed->index = nullptr;
    indexed->indexSize = 0;
}

void SdifKillHashTable(HashTable* table)
{
    if (!table) {
        sdif::report(nullptr, SdifErrFreeNull, "HashTable free");
        return;
    }
    SdifMakeEmptyHashTable(table);
    std::free(table->Table);
    std::free(table);
}

uint32_t SdifHashTableGetNbData(HashTable* table)
{
    return table->NbData;
}

HashTable* SdifHashTablePut(HashTable* table, const void* key, uint32_t keyLength, void* data)
{
    if (table->IndexType == SdifTextKeys) {
        return SdifHashTablePutChar(table, static_cast<const char*>(key), keyLength, data);
    }
    if (table->IndexType != SdifIntegerKeys) return nullptr;
    uint32_t integer;
    std::memcpy(&integer, key, sizeof integer);
    return SdifHashTablePutInt4(table, integer, data);
}

HashTable* SdifHashTablePutChar(HashTable* table, const char* key, uint32_t keyLength, void* data)
{
    if (findText(table, key, keyLength)) return table;
    const uint32_t bucket = SdifHashChar(key, keyLength, table->HashSize);
    HashEntry* entry = newEntry(table->Table[bucket], data);
    if (!entry) return nullptr;
    entry->Bucket = bucket;
    // One byte more than the key, so that comparing with a longer one ends here.
    entry->Key.text = static_cast<char*>(std::calloc(size_t(keyLength) + 1, 1));
    if (!entry->Key.text) {
        sdif::report(nullptr, SdifErrMemory, "HashTable key allocation");
        std::free(entry);
        return nullptr;
    }
    std::strncpy(entry->Key.text, key, keyLength);
    table->Table[bucket] = entry;
    ++table->NbData;
    auto& indexed = static_cast<IndexedTable&>(*table);
    if (indexed.index) addToIndex(indexed, entry);
    growIndex(indexed);
    return table;
}

HashTable* SdifHashTablePutInt4(HashTable* table, uint32_t key, void* data)
{
    HashEntry** place = &table->Table[key % table->HashSize];
    while (*place && (*place)->Key.integer < key) place = &(*place)->Next;
    if (*place && (*place)->Key.integer == key) return table;
    HashEntry* entry = newEntry(*place, data);
    if (!entry) return nullptr;
    entry->Key.integer = key;
    *place = entry;
    ++table->NbData;
    return table;
}

void* SdifHashTableSearch(HashTable* table, const void* key, uint32_t keyLength)
{
    if (table->IndexType == SdifTextKeys) {
        return SdifHashTableSearchChar(table, static_cast<const char*>(key), keyLength);
    }
    if (table->IndexType != SdifIntegerKeys) return nullptr;
    uint32_t integer;
    std::memcpy(&integer, key, sizeof integer);
    return SdifHashTableSearchInt4(table, integer);
}

void* SdifHashTableSearchChar(HashTable* table, const char* key, uint32_t keyLength)
{
    const HashEntry* entry = findText(table, key, keyLength);
    return entry ? entry->Data : nullptr;
}

void* SdifHashTableSearchInt4(HashTable* table, uint32_t key)
{
    const HashEntry* entry = table->Table[key % table->HashSize];
    while (entry && entry->Key.integer < key) entry = entry->Next;
    return entry && entry->Key.integer == key ? entry->Data : nullptr;
}

uint32_t SdifHashChar(const char* key, uint32_t length, uint32_t hashSize)
{
    uint32_t hash = 0;
    for (uint32_t i = 0; i < length; ++i) {
        // Signed on every machine: bytes above 127 count negative.
        hash = (hash * 256 + uint32_t(static_cast<signed char>(key[i]))) % hashSize;
    }
    return hash;
}

HashTableIterator* SdifCreateHashTableIterator(HashTable* table)
{
    auto* iterator = sdif::newRecord<HashTableIterator>("HashTableIterator allocation");
    if (iterator && table) SdifHashTableIteratorInitLoop(iterator, table);
    return iterator;
}

void SdifKillHashTableIterator(HashTableIterator* iterator)
{
    std::free(iterator);
}

int SdifHashTableIteratorInitLoop(HashTableIterator* iterator, HashTable* table)
{
    iterator->HTable = table;
    moveToBucket(*iterator, 0);
    return iterator->Curr != nullptr;
}

int SdifHashTableIteratorIsNext(HashTableIterator* iterator)
{
    return iterator->Curr != nullptr;
}

void* SdifHashTableIteratorGetNext(HashTableIterator* iterator)
{
    if (!iterator->Curr) return nullptr;
    void* data = iterator->Curr->Data;
    iterator->Curr = iterator->Curr->Next;
    if (!iterator->Curr) moveToBucket(*iterator, iterator->BucketIndex + 1);
    return data;
}

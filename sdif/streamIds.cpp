// The table that describes each stream of a file. The first entry for an id is kept; later ones for the same
// id are ignored.

#include "sdif/memory.h"

// Builds, stores and frees the records that give a stream number its source and tree way. An entry
// owns copies of both texts. A table made here gets SdifKillStreamID as the function that frees
// its entries, so an entry belongs to the table once it is put there. Adding goes through a
// lookup, a creation and an insertion, and a failure of either of the last two gives null.
StreamID* SdifCreateStreamID(uint32_t numID, const char* source, const char* treeWay)
{
    auto* entry = sdif::newRecord<StreamID>("StreamID allocation");
    if (!entry) return nullptr;
    *entry = {numID, sdif::copyText(source), sdif::copyText(treeWay)};
    if (entry->Source && entry->TreeWay) return entry;
    sdif::report(nullptr, SdifErrMemory, "StreamID allocation");
    SdifKillStreamID(entry);
    return nullptr;
}

void SdifKillStreamID(void* data)
{
    auto* entry = static_cast<StreamID*>(data);
    if (!entry) {
        sdif::report(nullptr, SdifErrFreeNull, "StreamID free");
        return;
    }
    // Either text may be null here, when SdifCreateStreamID could not copy it; std::free ignores
    // null.
    std::free(entry->Source);
    std::free(entry->TreeWay);
    std::free(entry);
}

uint32_t SdifStreamIDEntryGetSID(StreamID* entry)
{
    return entry->NumID;
}
char* SdifStreamIDEntryGetSource(StreamID* entry)
{
    return entry->Source;
}
char* SdifStreamIDEntryGetTreeWay(StreamID* entry)
{
    return entry->TreeWay;
}

StreamIDTable* SdifCreateStreamIDTable(uint32_t hashSize)
{
    StreamIDTable* table = SdifCreateHashTable(hashSize, SdifIntegerKeys, SdifKillStreamID);
    if (!table) sdif::report(nullptr, SdifErrMemory, "StreamIDTable allocation");
    return table;
}

void SdifKillStreamIDTable(StreamIDTable* table)
{
    if (!table) {
        sdif::report(nullptr, SdifErrFreeNull, "StreamIDTable free");
        return;
    }
    SdifKillHashTable(table);
}

StreamID* SdifStreamIDTablePutSID(StreamIDTable* table, uint32_t numID, const char* source,
                                  const char* treeWay)
{
    // The texts passed in are dropped when the id is present: putting 3 with "noise" after 3 with
    // "synth" returns the entry of "synth".
    if (StreamID* present = SdifStreamIDTableGetSID(table, numID)) return present;
    StreamID* entry = SdifCreateStreamID(numID, source, treeWay);
    if (!entry) return nullptr;
    if (SdifHashTablePutInt4(table, numID, entry)) return entry;
    // The table didn't take the entry, so it still belongs to this function.
    SdifKillStreamID(entry);
    return nullptr;
}

StreamID* SdifStreamIDTableGetSID(StreamIDTable* table, uint32_t numID)
{
    return static_cast<StreamID*>(SdifHashTableSearchInt4(table, numID));
}

uint32_t SdifStreamIDTableGetNbData(StreamIDTable* table)
{
    return SdifHashTableGetNbData(table);
}

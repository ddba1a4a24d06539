// Name-value tables, and the list of them that a file has.
//
// The value of a name never changes: putting the same name again has no effect.

#include "sdif/memory.h"

namespace {

// Stores name-value pairs in numbered hash tables and keeps these tables in a list. One table,
// CurrNVT, is current and takes the pairs; SdifNameValuesLNewTable or SdifNameValuesLSetCurrNVT
// must set it first, or putting and getting there yields null. The list also has its own iteration
// position, which is separate from CurrNVT and can point to another table. Tables and pairs are
// handed over together with the functions that free them. Key lengths include the closing zero
// byte, so storing and searching must both use this function.
uint32_t keyLength(const char* name)
{
    return uint32_t(std::strlen(name) + 1);
}

/** The first table from `node` on that has this number. The list's iteration is moved to it. */
NameValueTable* iterateTo(List* tables, uint32_t numTable)
{
    while (SdifListIsNext(tables)) {
        auto* table = static_cast<NameValueTable*>(SdifListGetNext(tables));
        if (table->NumTable == numTable) return table;
    }
    return nullptr;
}

}

// The pair owns copies of both strings, so the caller keeps its own. A null string is stored as
// "".
NameValue* SdifCreateNameValue(const char* name, const char* value)
{
    auto* pair = sdif::newRecord<NameValue>("NameValue allocation");
    if (!pair) return nullptr;
    *pair = {sdif::copyText(name), sdif::copyText(value)};
    if (pair->Name && pair->Value) return pair;
    sdif::report(nullptr, SdifErrMemory, "NameValue allocation");
    SdifKillNameValue(pair);
    return nullptr;
}

void SdifKillNameValue(void* data)
{
    auto* pair = static_cast<NameValue*>(data);
    if (!pair) {
        sdif::report(nullptr, SdifErrFreeNull, "NameValue free");
        return;
    }
    std::free(pair->Name);
    std::free(pair->Value);
    std::free(pair);
}

char* SdifNameValueGetName(NameValue* pair)
{
    return pair->Name;
}
char* SdifNameValueGetValue(NameValue* pair)
{
    return pair->Value;
}

NameValueTable* SdifCreateNameValueTable(uint32_t streamID, uint32_t hashSize, uint32_t numTable)
{
    auto* table = sdif::newRecord<NameValueTable>("NameValueTable allocation");
    if (!table) return nullptr;
    *table = {SdifCreateHashTable(hashSize, SdifTextKeys, SdifKillNameValue), numTable, streamID};
    if (table->HashTable) return table;
    std::free(table);
    return nullptr;
}

void SdifKillNameValueTable(void* data)
{
    auto* table = static_cast<NameValueTable*>(data);
    if (!table) {
        sdif::report(nullptr, SdifErrFreeNull, "NameValueTable free");
        return;
    }
    SdifKillHashTable(table->HashTable);
    std::free(table);
}

// When the name is present, the result is the old pair, whose value may differ from the one given.
NameValue* SdifNameValueTablePutNV(NameValueTable* table, const char* name, const char* value)
{
    if (NameValue* present = SdifNameValueTableGetNV(table, name)) return present;
    NameValue* pair = SdifCreateNameValue(name, value);
    if (!pair) return nullptr;
    if (SdifHashTablePutChar(table->HashTable, name, keyLength(name), pair)) return pair;
    // The table did not take the pair, so it still belongs to this function and would leak.
    SdifKillNameValue(pair);
    return nullptr;
}

NameValue* SdifNameValueTableGetNV(NameValueTable* table, const char* name)
{
    return static_cast<NameValue*>(SdifHashTableSearchChar(table->HashTable, name, keyLength(name)));
}

uint32_t SdifNameValueTableGetNumTable(NameValueTable* table)
{
    return table->NumTable;
}
uint32_t SdifNameValueTableGetStreamID(NameValueTable* table)
{
    return table->StreamID;
}
HashTable* SdifNameValueTableGetHashTable(NameValueTable* table)
{
    return table->HashTable;
}

NameValuesL* SdifCreateNameValuesL(uint32_t hashSize)
{
    auto* list = sdif::newRecord<NameValuesL>("NameValues List allocation");
    if (!list) return nullptr;
    *list = {SdifCreateList(SdifKillNameValueTable), nullptr, hashSize};
    if (list->NVTList) return list;
    std::free(list);
    return nullptr;
}

void SdifKillNameValuesL(NameValuesL* list)
{
    if (!list) {
        sdif::report(nullptr, SdifErrFreeNull, "NameValues List free");
        return;
    }
    SdifKillList(list->NVTList);
    std::free(list);
}

List* SdifNameValueTableList(NameValuesL* list)
{
    return list->NVTList;
}

// The new table is numbered by the list's length, so after two tables comes number 3. It becomes
// current once the list has taken it; on failure the former current table stays.
NameValuesL* SdifNameValuesLNewTable(NameValuesL* list, uint32_t streamID)
{
    NameValueTable* table =
        SdifCreateNameValueTable(streamID, list->HashSize, SdifListGetNbData(list->NVTList) + 1);
    if (!table) return nullptr;
    if (!SdifListPutTail(list->NVTList, table)) {
        SdifKillNameValueTable(table);
        return nullptr;
    }
    list->CurrNVT = table;
    return list;
}

NameValueTable* SdifNameValuesLSetCurrNVT(NameValuesL* list, uint32_t numTable)
{
    List* tables = list->NVTList;
    if (numTable > SdifListGetNbData(tables)) {
        sdif::report(nullptr, SdifErrIndex, "SdifNameValuesLSetCurrNVT: name table size exeeded");
        // A number beyond the table count leaves no current table, so later puts do nothing and
        // return null.
        list->CurrNVT = nullptr;
        return nullptr;
    }
    // Callers mostly ask for one table after the other, so the search starts at the current one.
    auto* table = static_cast<NameValueTable*>(SdifListGetCurr(tables));
    if (!table || table->NumTable != numTable) {
        // The iteration moves forward, and new tables go to the tail with rising numbers. From
        // table 3, a search for 5 just goes on through 4, while a search for 2 has to start again
        // at the head.
        if (!table || table->NumTable > numTable) SdifListInitLoop(tables);
        table = iterateTo(tables, numTable);
    }
    if (table) list->CurrNVT = table;
    return list->CurrNVT;
}

void SdifNameValuesLKillCurrNVT(NameValuesL* list)
{
    // What gets killed is the table at the iteration position, which need not be the current one.
    // If they are the same, CurrNVT is cleared before the kill, as it would otherwise point to
    // freed memory.
    if (list->CurrNVT && SdifListGetCurr(list->NVTList) == list->CurrNVT) list->CurrNVT = nullptr;
    SdifKillListCurr(list->NVTList);
}

NameValue* SdifNameValuesLGetCurrNVT(NameValuesL* list, const char* name)
{
    return list->CurrNVT ? SdifNameValueTableGetNV(list->CurrNVT, name) : nullptr;
}

NameValue* SdifNameValuesLGet(NameValuesL* list, const char* name)
{
    // Walks the nodes directly, which leaves the iteration position and the current table alone.
    // If several tables have the name, the earliest in the list wins.
    for (const ListNode* node = list->NVTList->Head; node; node = node->Next) {
        if (NameValue* pair = SdifNameValueTableGetNV(static_cast<NameValueTable*>(node->Data), name))
            return pair;
    }
    return nullptr;
}

NameValue* SdifNameValuesLPutCurrNVT(NameValuesL* list, const char* name, const char* value)
{
    return list->CurrNVT ? SdifNameValueTablePutNV(list->CurrNVT, name, value) : nullptr;
}

NameValue* SdifNameValuesLPutCurrNVTTranslate(NameValuesL* list, const char* name, const char* value)
{
    // SdifStringToNV writes into its argument, so it gets copies. The new pair copies them again,
    // which is why both can be freed below. A name "a\tb" is stored, and later found, as "a b".
    char* oneLineName = sdif::copyText(name);
    char* oneLineValue = sdif::copyText(value);
    NameValue* pair = nullptr;
    if (oneLineName && oneLineValue) {
        pair = SdifNameValuesLPutCurrNVT(list, SdifStringToNV(oneLineName), SdifStringToNV(oneLineValue));
    }
    std::free(oneLineName);
    std::free(oneLineValue);
    return pair;
}

// Tabs and line feeds separate names, values and lines in the text form, so they may not occur
// inside either. The text is changed in place and must be writable.
char* SdifStringToNV(char* text)
{
    for (char* c = text; *c; ++c) {
        if (*c == '\t' || *c == '\n') *c = ' ';
    }
    return text;
}

// Tables without pairs do not count: a list of empty tables gives 0.
int SdifNameValuesLIsNotEmpty(NameValuesL* list)
{
    for (const ListNode* node = list->NVTList->Head; node; node = node->Next) {
        if (SdifHashTableGetNbData(static_cast<NameValueTable*>(node->Data)->HashTable) > 0) return 1;
    }
    return 0;
}

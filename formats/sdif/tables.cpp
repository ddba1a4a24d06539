// A table only stores text. So a value is read back as the type that its text looks like: the float 2.0 and
// the symbol "2" become the integer 2.

#include "formats/sdif/tables.h"

#include <string_view>

namespace {

/** Whether the formats keep this name for themselves. */
bool isReserved(const char* name)
{
    const std::string_view text = name;
    return text.starts_with("Tavo.") || text.starts_with("SDIF.");
}

}

void tavoSdif_newTable(SdifFile* file)
{
    SdifNameValuesLNewTable(file->NameValues, SDIF_TABLE_STREAM);
}

void tavoSdif_put(SdifFile* file, const char* name, const char* value)
{
    // This function replaces tabs and line feeds in the value, because they separate names, values and lines.
    SdifNameValuesLPutCurrNVTTranslate(file->NameValues, name, value);
}

void tavoSdif_putInteger(SdifFile* file, const char* name, int64_t value)
{
    tavoSdif_put(file, name, tavoValue_toText(value).c_str());
}

void tavoSdif_putNumber(SdifFile* file, const char* name, double value)
{
    tavoSdif_put(file, name, tavoValue_toText(value).c_str());
}

void tavoSdif_putInfo(SdifFile* file, const TavoHashTable* info)
{
    for (const TavoHashEntry& entry : *info) {
        const t_atom& value = entry.value;
        const char* name = entry.key.a_type == A_SYM ? entry.key.a_w.w_sym->s_name : nullptr;
        if (!name || isReserved(name)) continue;
        if (value.a_type == A_LONG) tavoSdif_putInteger(file, name, value.a_w.w_long);
        if (value.a_type == A_FLOAT) tavoSdif_putNumber(file, name, value.a_w.w_float);
        if (value.a_type == A_SYM) tavoSdif_put(file, name, value.a_w.w_sym->s_name);
    }
}

const char* tavoSdif_getText(NameValueTable* table, const char* name)
{
    const NameValue* pair = SdifNameValueTableGetNV(table, name);
    return pair ? pair->Value : nullptr;
}

std::optional<int64_t> tavoSdif_getInteger(NameValueTable* table, const char* name)
{
    const char* text = tavoSdif_getText(table, name);
    return text ? tavoValue_toInteger(text) : std::nullopt;
}

std::optional<double> tavoSdif_getNumber(NameValueTable* table, const char* name)
{
    const char* text = tavoSdif_getText(table, name);
    return text ? tavoValue_toNumber(text) : std::nullopt;
}

void tavoSdif_nvtToInfo(NameValueTable* table, TavoHashTable* info)
{
    HashTableIterator iterator;
    SdifHashTableIteratorInitLoop(&iterator, table->HashTable);
    while (const auto* pair = static_cast<NameValue*>(SdifHashTableIteratorGetNext(&iterator))) {
        if (isReserved(pair->Name)) continue;
        tavoHash_put(info, tavoAtom_fromSym(gensym(pair->Name)), tavoValue_toAtom(pair->Value));
    }
}

// A column without a name is NULL in a list, "unnamed" in a declaration, and an empty word before its comma
// in a text. A declaration leaves out a name that it already has, which moves the names after it one column
// to the left when it is read. Only the text keeps every name in its place.

#include "formats/sdif/columnNames.h"

#include "sdif/types.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr const char* unnamed = "unnamed";
constexpr const char* unspeakable = " \t\n\v\f\r,;{}:";
constexpr size_t maxNameSize = 1000; // a reader takes no longer words

// In the text form of a list, each name is followed by a comma. Characters that have a meaning there are
// written as a backslash and another character.
struct Escape
{
    char character, code;
};
constexpr Escape escapes[] = {{'\t', 't'}, {'\n', 'n'}, {'\\', '\\'}, {',', ','}};
constexpr char emptyName = '0'; // "\0" is a name without characters, nothing at all is no name

/** Adds the names of a type's columns behind those of the predefined type that it completes. */
void addNames(TavoColumnNames& names, const MatrixType* type)
{
    if (type->Pre) addNames(names, type->Pre);
    for (const ListNode* node = type->Columns->Head; node; node = node->Next) {
        const char* name = static_cast<const ColumnDef*>(node->Data)->Name;
        names.push_back(std::strcmp(name, unnamed) == 0 ? nullptr : gensym(name));
    }
}

void addName(std::string& text, const char* name)
{
    if (!*name) text += {'\\', emptyName};
    for (const char* c = name; *c; ++c) {
        const Escape* escape = std::ranges::find(escapes, *c, &Escape::character);
        if (escape != std::end(escapes))
            text += {'\\', escape->code};
        else
            text += *c;
    }
}

}

std::string tavoSdif_declaredName(const t_symbol* name)
{
    if (!name || !*name->s_name) return unnamed;
    std::string text(name->s_name, strnlen(name->s_name, maxNameSize));
    std::ranges::replace_if(
        text, [](char c) { return std::strchr(unspeakable, c); }, '_');
    return text;
}

void tavoSdif_declareMatrixType(SdifFile* file, SdifSignature signature, const TavoSymbolArray& names,
                                int cols)
{
    MatrixType* type = sdif::declareMatrixType(file, signature);
    if (!type) return;
    for (int i = 0; i < cols; ++i) {
        const std::string name = tavoSdif_declaredName(tavoSymbolArray_get(&names, i));
        if (!SdifMatrixTypeGetColumnDef(type, name.c_str()))
            SdifMatrixTypeInsertTailColumnDef(type, name.c_str());
    }
}

TavoColumnNames tavoSdif_getColumnNames(SdifFile* file, SdifSignature signature)
{
    TavoColumnNames names;
    const MatrixType* type = SdifGetMatrixType(file->MatrixTypesTable, signature);
    if (type && !SdifListIsEmpty(type->Columns)) addNames(names, type);
    return names;
}

std::string tavoColumnNames_toText(const TavoSymbolArray& names)
{
    std::string text;
    for (int i = 0; i < names.count; ++i) {
        if (names.items[i]) addName(text, names.items[i]->s_name);
        text += ',';
    }
    return text;
}

TavoColumnNames tavoColumnNames_fromText(const char* text)
{
    TavoColumnNames names;
    std::string name;
    bool isNamed = false;
    for (const char* c = text; *c; ++c) {
        if (*c == ',') {
            names.push_back(isNamed ? gensym(name.c_str()) : nullptr);
            name.clear();
            isNamed = false;
            continue;
        }
        isNamed = true;
        if (*c != '\\' || !c[1]) {
            name += *c;
            continue;
        }
        const Escape* escape = std::ranges::find(escapes, *++c, &Escape::code);
        if (escape != std::end(escapes)) name += escape->character;
    }
    return names;
}

bool tavoColumnNames_equal(const TavoSymbolArray& names, const TavoColumnNames& others)
{
    const int count = std::max(int(names.count), int(others.size()));
    for (int i = 0; i < count; ++i) {
        t_symbol* other = i < int(others.size()) ? others[size_t(i)] : nullptr;
        if (tavoSymbolArray_get(&names, i) != other) return false;
    }
    return true;
}

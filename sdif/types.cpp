// Matrix types and frame types: the names of the columns of a matrix, and of the matrices of a frame.
//
// A type that a file declares extends the predefined type with the same signature, `Pre`. Every search looks
// into `Pre` first, and the type's own columns and components are numbered after those of `Pre`. Only a
// type's own columns and components are written to a file.

#include "sdif/types.h"
#include "sdif/entries.h"
#include "sdif/memory.h"

namespace {

// Creates, extends, searches and frees matrix and frame types. A file's type is found or created
// by the declare functions, which link it to its predefined type; the SdifTest functions do the
// same on first use of a predefined signature, and report an unknown one. Columns and components
// are then added one by one, and are refused when the name is known at either level or when
// ModifMode is 0. A type owns its own columns or components but not Pre, which must therefore
// outlive it.
constexpr uint32_t componentBuckets = 13;
// The index is built when a type gets its 33rd own column; up to then the list is searched.
constexpr uint32_t maxUnindexedColumns = 32;
constexpr uint32_t columnBuckets = 4093;

/** The record behind every MatrixType that callers see. It has an index, because matrices may have thousands
 *  of columns, and each name is looked up before the next column is added. */
struct IndexedMatrixType : MatrixType
{
    HashTable* columnsByName; // null while there are few
};

uint32_t keyLength(const char* name)
{
    // The terminator is part of the key. Insertion and search must use the same length, or names
    // would not be found.
    return uint32_t(std::strlen(name) + 1);
}

ColumnDef* findOwnColumn(const MatrixType* type, const char* name)
{
    // The cast needs a type made by SdifCreateMatrixType, which allocates the larger record. A
    // plain MatrixType has no such field, so one must not be passed to these functions.
    if (HashTable* index = static_cast<const IndexedMatrixType*>(type)->columnsByName) {
        return static_cast<ColumnDef*>(SdifHashTableSearchChar(index, name, keyLength(name)));
    }
    for (const ListNode* node = type->Columns->Head; node; node = node->Next) {
        auto* column = static_cast<ColumnDef*>(node->Data);
        if (std::strcmp(column->Name, name) == 0) return column;
    }
    return nullptr;
}

void indexColumn(MatrixType* type, ColumnDef* column)
{
    // A reference to the pointer, so that the assignment below changes the field in the record.
    HashTable*& index = static_cast<IndexedMatrixType*>(type)->columnsByName;
    if (index) {
        SdifHashTablePutChar(index, column->Name, keyLength(column->Name), column);
    } else if (type->Columns->NbData > maxUnindexedColumns) {
        // No free function is given, because the columns belong to the list.
        index = SdifCreateHashTable(columnBuckets, SdifTextKeys, nullptr);
        // The index is set by now, so each nested call takes the first branch and just inserts.
        // The new column is in the list already and gets indexed with the others. If the table
        // could not be created, the loop doesn't run, searches go on using the list, and the next
        // column tries again.
        for (const ListNode* node = type->Columns->Head; index && node; node = node->Next) {
            indexColumn(type, static_cast<ColumnDef*>(node->Data));
        }
    }
}

/** The first component that `matches`, those of the predefined type first. */
template <class Matches>
Component* findComponent(FrameType* type, Matches matches)
{
    // The search recurses into Pre before it looks at the type's own components.
    if (type->Pre) {
        if (Component* component = findComponent(type->Pre, matches)) return component;
    }
    return sdif::findEntry<Component>(type->Components, matches);
}

/** The predefined type that a file's type of this signature completes, or null. */
template <class Type>
Type* findPredefined(const SdifFile* file, HashTable* SdifFile::*table, SdifSignature signature)
{
    // The predefined types have nothing to extend while they are being declared themselves. The
    // member pointer lets one template serve both the matrix and the frame table.
    if (!gSdifPredefinedTypes || file == gSdifPredefinedTypes) return nullptr;
    return static_cast<Type*>(SdifHashTableSearchInt4(gSdifPredefinedTypes->*table, signature));
}

}

MatrixType* sdif::declareMatrixType(SdifFile* file, SdifSignature signature)
{
    // Declaring a signature again gives the existing type, so further columns are added to it.
    if (MatrixType* type = SdifGetMatrixType(file->MatrixTypesTable, signature)) return type;
    MatrixType* type = SdifCreateMatrixType(
        signature, findPredefined<MatrixType>(file, &SdifFile::MatrixTypesTable, signature));
    if (type) SdifPutMatrixType(file->MatrixTypesTable, type);
    return type;
}

FrameType* sdif::declareFrameType(SdifFile* file, SdifSignature signature)
{
    // Works as for matrix types: an existing type is returned, a new one is linked to its
    // predefined type and put into the table.
    if (FrameType* type = SdifGetFrameType(file->FrameTypesTable, signature)) return type;
    FrameType* type = SdifCreateFrameType(
        signature, findPredefined<FrameType>(file, &SdifFile::FrameTypesTable, signature));
    if (type) SdifPutFrameType(file->FrameTypesTable, type);
    return type;
}

MatrixType* SdifCreateMatrixType(SdifSignature signature, MatrixType* pre)
{
    // Pre and columnsByName aren't assigned on every path below, so the record has to start out
    // zeroed.
    auto* type = sdif::newRecord<IndexedMatrixType>("MatrixType allocation");
    if (!type) return nullptr;
    type->Signature = signature;
    type->ModifMode = 1;
    type->Columns = SdifCreateList(SdifKillColumnDef);
    if (!type->Columns) {
        std::free(type);
        return nullptr;
    }
    if (pre && pre->Signature == signature) {
        type->Pre = pre;
        // Numbering goes on after the predefined columns: if pre has 3, the first own column gets
        // number 4. The count is copied once, so columns that pre gains later are not included.
        type->NbColumns = pre->NbColumns;
    } else if (pre) {
        // A pre with another signature is reported and left out; the type is still created,
        // without predefined columns.
        sdif::report(nullptr, SdifErrPredefined, "'%s'(Pre) != '%s'", SdifSignatureToString(pre->Signature),
                     SdifSignatureToString(signature));
    }
    return type;
}

void SdifKillMatrixType(void* data)
{
    auto* type = static_cast<MatrixType*>(data);
    if (!type) {
        sdif::report(nullptr, SdifErrFreeNull, "MatrixType free");
        return;
    }
    // The index only points to the columns, so each is freed once, by the list. Pre is left alone,
    // because other types may extend it too.
    if (HashTable* index = static_cast<IndexedMatrixType*>(type)->columnsByName) SdifKillHashTable(index);
    SdifKillList(type->Columns);
    std::free(type);
}

ColumnDef* SdifCreateColumnDef(const char* name, uint32_t num)
{
    auto* column = sdif::newRecord<ColumnDef>("ColumnDef allocation");
    if (!column) return nullptr;
    *column = {sdif::copyText(name), num};
    if (column->Name) return column;
    sdif::report(nullptr, SdifErrMemory, "ColumnDef allocation");
    // The name is null here, so the record is all there is to free.
    std::free(column);
    return nullptr;
}

void SdifKillColumnDef(void* data)
{
    auto* column = static_cast<ColumnDef*>(data);
    if (!column) {
        sdif::report(nullptr, SdifErrFreeNull, "ColumnDef free");
        return;
    }
    std::free(column->Name);
    std::free(column);
}

MatrixType* SdifMatrixTypeInsertTailColumnDef(MatrixType* type, const char* name)
{
    // Looks into Pre as well, so a file can't declare a predefined column again. This check comes
    // first: a known name gives SdifErrExists even when the type is fixed.
    if (SdifMatrixTypeGetColumnDef(type, name)) {
        sdif::report(nullptr, SdifErrExists, "%s", name);
        return nullptr;
    }
    if (!type->ModifMode) {
        sdif::report(nullptr, SdifErrFixedType, "%s", SdifSignatureToString(type->Signature));
        return nullptr;
    }
    // NbColumns counts the predefined columns too, so numbers start at 1 and run on through both
    // levels. The count is raised only after the column is in the list, so a failure leaves no
    // gap.
    ColumnDef* column = SdifCreateColumnDef(name, type->NbColumns + 1);
    if (!column) return nullptr;
    if (!SdifListPutTail(type->Columns, column)) {
        SdifKillColumnDef(column);
        return nullptr;
    }
    ++type->NbColumns;
    // Must follow the insertion into the list, whose length decides whether an index is built and
    // whose nodes fill it.
    indexColumn(type, column);
    return type;
}

ColumnDef* SdifMatrixTypeGetColumnDef(MatrixType* type, const char* name)
{
    ColumnDef* column = type->Pre ? SdifMatrixTypeGetColumnDef(type->Pre, name) : nullptr;
    return column ? column : findOwnColumn(type, name);
}

uint32_t SdifMatrixTypeGetNumColumnDef(MatrixType* type, const char* name)
{
    const ColumnDef* column = SdifMatrixTypeGetColumnDef(type, name);
    // Column numbers start at 1, which leaves 0 free to mean that there is no such column.
    return column ? column->Num : 0;
}

ColumnDef* SdifMatrixTypeGetNthColumnDef(MatrixType* type, uint32_t n)
{
    // With 2 predefined columns and 2 own ones, n = 4 isn't found in Pre and matches the second
    // own column. The index is by name and doesn't help here, so the list is walked. A number of 0
    // or beyond the last column gives null.
    ColumnDef* column = type->Pre ? SdifMatrixTypeGetNthColumnDef(type->Pre, n) : nullptr;
    if (column) return column;
    for (const ListNode* node = type->Columns->Head; node; node = node->Next) {
        column = static_cast<ColumnDef*>(node->Data);
        if (column->Num == n) return column;
    }
    return nullptr;
}

const char* SdifMatrixTypeGetColumnName(MatrixType* type, uint32_t n)
{
    const ColumnDef* column = SdifMatrixTypeGetNthColumnDef(type, n);
    // The text belongs to the column, so the pointer is valid only as long as the type lives.
    return column ? column->Name : nullptr;
}

FrameType* SdifCreateFrameType(SdifSignature signature, FrameType* pre)
{
    auto* type = sdif::newRecord<FrameType>("FrameType allocation");
    if (!type) return nullptr;
    type->Signature = signature;
    type->ModifMode = 1;
    // Components are keyed by the signature of their matrix, and the table frees them through
    // SdifKillComponent.
    type->Components = SdifCreateHashTable(componentBuckets, SdifIntegerKeys, SdifKillComponent);
    if (!type->Components) {
        std::free(type);
        return nullptr;
    }
    if (pre && pre->Signature == signature) {
        type->Pre = pre;
        // NbComponents includes the predefined components, while NbOwnComponents stays at its
        // initial value and later counts only those added to this type.
        type->NbComponents = pre->NbComponents;
    } else if (pre) {
        sdif::report(nullptr, SdifErrPredefined, "'%s'(Pre) != '%s'", SdifSignatureToString(pre->Signature),
                     SdifSignatureToString(signature));
    }
    return type;
}

void SdifKillFrameType(void* data)
{
    auto* type = static_cast<FrameType*>(data);
    if (!type) {
        sdif::report(nullptr, SdifErrFreeNull, "FrameType free");
        return;
    }
    // Frees the type's own components with the table; those of Pre belong to the predefined type.
    SdifKillHashTable(type->Components);
    std::free(type);
}

Component* SdifCreateComponent(SdifSignature matrixSignature, const char* name, uint32_t num)
{
    auto* component = sdif::newRecord<Component>("Component allocation");
    if (!component) return nullptr;
    *component = {matrixSignature, sdif::copyText(name), num};
    if (component->Name) return component;
    sdif::report(nullptr, SdifErrMemory, "Component allocation");
    std::free(component);
    return nullptr;
}

void SdifKillComponent(void* data)
{
    auto* component = static_cast<Component*>(data);
    if (!component) {
        sdif::report(nullptr, SdifErrFreeNull, "Component free");
        return;
    }
    std::free(component->Name);
    std::free(component);
}

FrameType* SdifFrameTypePutComponent(FrameType* type, SdifSignature matrixSignature, const char* name)
{
    // Signature and name must both be new, in Pre as well as here, because components are looked
    // up by either.
    if (SdifFrameTypeGetComponent_MtrxS(type, matrixSignature)) {
        sdif::report(nullptr, SdifErrExists, "%s", SdifSignatureToString(matrixSignature));
        return nullptr;
    }
    if (SdifFrameTypeGetComponent(type, name)) {
        sdif::report(nullptr, SdifErrExists, "%s", name);
        return nullptr;
    }
    if (!type->ModifMode) {
        sdif::report(nullptr, SdifErrFixedType, "%s", SdifSignatureToString(type->Signature));
        return nullptr;
    }
    // With 2 components so far, predefined ones included, the new one gets number 3.
    Component* component = SdifCreateComponent(matrixSignature, name, type->NbComponents + 1);
    if (!component) return nullptr;
    if (!SdifHashTablePutInt4(type->Components, matrixSignature, component)) {
        // The table didn't take the component, and the counts are still unchanged, so the number
        // can be used again.
        SdifKillComponent(component);
        return nullptr;
    }
    ++type->NbComponents;
    ++type->NbOwnComponents;
    return type;
}

Component* SdifFrameTypeGetComponent(FrameType* type, const char* name)
{
    // The table is keyed by signature, so a search by name has to go through the entries. Names
    // are unique within a type and its Pre, so the order of the entries doesn't matter.
    return findComponent(type, [name](const Component& c) { return std::strcmp(c.Name, name) == 0; });
}

Component* SdifFrameTypeGetComponent_MtrxS(FrameType* type, SdifSignature matrixSignature)
{
    // Unlike the name and the number, the signature is the key of the table, so each level needs
    // just one lookup.
    if (type->Pre) {
        if (Component* component = SdifFrameTypeGetComponent_MtrxS(type->Pre, matrixSignature))
            return component;
    }
    return static_cast<Component*>(SdifHashTableSearchInt4(type->Components, matrixSignature));
}

Component* SdifFrameTypeGetNthComponent(FrameType* type, uint32_t n)
{
    // A hash table keeps no order of declaration, so the number stored in each component is
    // compared instead of a position.
    return findComponent(type, [n](const Component& c) { return c.Num == n; });
}

void SdifPutMatrixType(HashTable* table, MatrixType* type)
{
    SdifHashTablePutInt4(table, type->Signature, type);
}

void SdifPutFrameType(HashTable* table, FrameType* type)
{
    SdifHashTablePutInt4(table, type->Signature, type);
}

MatrixType* SdifGetMatrixType(HashTable* table, SdifSignature signature)
{
    return static_cast<MatrixType*>(SdifHashTableSearchInt4(table, signature));
}

FrameType* SdifGetFrameType(HashTable* table, SdifSignature signature)
{
    return static_cast<FrameType*>(SdifHashTableSearchInt4(table, signature));
}

int SdifExistUserMatrixType(HashTable* table)
{
    // Looks at the list and not at NbColumns, which includes predefined columns. A type that was
    // created just because a file uses its signature has an empty list and doesn't count.
    const auto addsColumns = [](const MatrixType& type) { return !SdifListIsEmpty(type.Columns); };
    return sdif::findEntry<MatrixType>(table, addsColumns) != nullptr;
}

int SdifExistUserFrameType(HashTable* table)
{
    // NbComponents would be above 0 for a type that merely extends a predefined one.
    const auto addsComponents = [](const FrameType& type) { return type.NbOwnComponents > 0; };
    return sdif::findEntry<FrameType>(table, addsComponents) != nullptr;
}

MatrixType* SdifTestMatrixType(SdifFile* file, SdifSignature signature)
{
    if (signature == 0) {
        sdif::report(file, SdifErrUndefined, "Empty Signature for Matrix Type");
        return nullptr;
    }
    if (MatrixType* type = SdifGetMatrixType(file->MatrixTypesTable, signature)) return type;
    // The first use of a predefined signature gives the file a type of its own, with no own
    // columns and with Pre set. Columns that the file adds later go there and leave the predefined
    // type unchanged.
    if (findPredefined<MatrixType>(file, &SdifFile::MatrixTypesTable, signature)) {
        return sdif::declareMatrixType(file, signature);
    }
    sdif::report(file, SdifErrUndefined, "Matrix Type : '%s' (0x%08x)", SdifSignatureToString(signature),
                 signature);
    return nullptr;
}

FrameType* SdifTestFrameType(SdifFile* file, SdifSignature signature)
{
    if (FrameType* type = SdifGetFrameType(file->FrameTypesTable, signature)) return type;
    // As for matrix types, the file gets its own type that extends the predefined one, and later
    // lookups find it in the file's table.
    if (findPredefined<FrameType>(file, &SdifFile::FrameTypesTable, signature)) {
        return sdif::declareFrameType(file, signature);
    }
    sdif::report(file, SdifErrUndefined, "Frame Type '%s' (0x%08x)", SdifSignatureToString(signature),
                 signature);
    return nullptr;
}

int SdifTestMatrixTypeModifMode(SdifFile* file, MatrixType* type)
{
    if (type->ModifMode) return 1;
    sdif::report(file, SdifErrTypeFixed, "Matrix Type '%s' ", SdifSignatureToString(type->Signature));
    return 0;
}

int SdifTestFrameTypeModifMode(SdifFile* file, FrameType* type)
{
    if (type->ModifMode) return 1;
    sdif::report(file, SdifErrTypeFixed, "Frame Type '%s' ", SdifSignatureToString(type->Signature));
    return 0;
}

ColumnDef* SdifTestColumnDef(SdifFile* file, MatrixType* type, const char* name)
{
    ColumnDef* column = SdifMatrixTypeGetColumnDef(type, name);
    // The column is searched in Pre too, so the report means that neither level has it.
    if (!column) {
        sdif::report(file, SdifErrUndefined, "In Matrix Type '%s', Column : %s",
                     SdifSignatureToString(type->Signature), name);
    }
    return column;
}

Component* SdifTestComponent(SdifFile* file, FrameType* type, const char* name)
{
    Component* component = SdifFrameTypeGetComponent(type, name);
    if (!component) {
        sdif::report(file, SdifErrUndefined, "In Frame Type '%s', Component : %s",
                     SdifSignatureToString(type->Signature), name);
    }
    return component;
}

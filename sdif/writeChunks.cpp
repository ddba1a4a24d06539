// Writing the header chunks: name-value tables, type declarations, stream ids.
//
// Lines are written in the order of the hash tables. For types that extend a predefined type, only their own
// columns and components are written.

#include "sdif/chunks.h"
#include "sdif/entries.h"
#include "sdif/handle.h"
#include "sdif/memory.h"

#include <initializer_list>

namespace {

using sdif::beforeAllTimes;

// Stops at the first text that fails. Those before it stay in the string, so on false the string
// is incomplete and shouldn't be written.
bool append(SdifString* string, std::initializer_list<const char*> texts)
{
    for (const char* text : texts) {
        if (!SdifStringAppend(string, text)) return false;
    }
    return true;
}

/** Calls `write` with each entry of the table until it returns false; true when none did. */
template <class Entry, class Write>
bool forAll(HashTable* table, Write write)
{
    // `findEntry` stops at the first entry for which its function returns true, so a failed
    // `write` is what it looks for. An empty table gives true.
    return !sdif::findEntry<Entry>(table, [&](Entry& entry) { return !write(entry); });
}

bool appendMatrixType(SdifString* string, const MatrixType& type)
{
    // Without columns of its own the type needs no line. This is no failure, so the other types
    // still follow.
    if (SdifListIsEmpty(type.Columns)) return true;
    if (!append(string, {"  1MTD  ", SdifSignatureToString(type.Signature), "\t{"})) return false;
    for (const ListNode* node = type.Columns->Head; node; node = node->Next) {
        const char* name = static_cast<const ColumnDef*>(node->Data)->Name;
        // The text behind a name depends on whether another follows, which gives `{Frequency,
        // Amplitude}` without a comma at the end.
        if (!append(string, {name, node->Next ? ", " : "}\n"})) return false;
    }
    return true;
}

bool appendFrameType(SdifString* string, FrameType& type)
{
    if (type.NbOwnComponents == 0) return true;
    if (!append(string, {"  1FTD  ", SdifSignatureToString(type.Signature), "\n\t{\n"})) return false;
    // Components are numbered from 1, and the type's own come last. With 5 components of which 2
    // are its own, numbers 4 and 5 are written.
    for (uint32_t n = type.NbComponents - type.NbOwnComponents + 1; n <= type.NbComponents; ++n) {
        const Component* component = SdifFrameTypeGetNthComponent(&type, n);
        // A number without a component is passed over; only a failed append ends the loop.
        if (component && !append(string, {"\t  ", SdifSignatureToString(component->MtrxS), "\t",
                                          component->Name, ";\n"})) {
            return false;
        }
    }
    return append(string, {"\t}\n"});
}

bool appendStreamIDs(SdifString* string, StreamIDTable* table)
{
    return forAll<StreamID>(table, [string](const StreamID& entry) {
        char number[24];
        // An id has at most 10 digits, so with both spaces and the terminating zero 13 bytes are
        // enough.
        std::snprintf(number, sizeof number, " %u ", entry.NumID);
        return append(string, {number, entry.Source, ":", entry.TreeWay, ";\n"});
    });
}

/** Writes a chunk with the text that `appendText` makes. */
template <class AppendText>
size_t writeChunk(SdifFile* file, SdifSignature signature, uint32_t streamID, AppendText appendText)
{
    SdifString* text = SdifStringNew();
    size_t bytes = 0;
    // The text is complete before anything is written, so a failure while making it leaves the
    // file untouched and adds 0 bytes.
    if (text && appendText(text)) {
        file->CurrFramPos = sdif::position(file);
        // The frame and its one matrix have the same signature.
        bytes = SdifFWriteTextFrameSdifString(file, signature, streamID, beforeAllTimes, signature, text);
    } else {
        sdif::report(file, SdifErrMemory, "text of a '%s' chunk", SdifSignatureToString(signature));
    }
    SdifStringFree(text);
    return bytes;
}

// Each table becomes a chunk of its own, because the stream id of the table is stored in the frame
// header. If one fails, the others are still written.
size_t writeNameValues(SdifFile* file)
{
    size_t bytes = 0;
    for (const ListNode* node = file->NameValues->NVTList->Head; node; node = node->Next) {
        auto* table = static_cast<NameValueTable*>(node->Data);
        // Writing moves the current table; afterwards it is the last one in the list.
        file->NameValues->CurrNVT = table;
        bytes += writeChunk(file, sdif::nameValuesSignature, table->StreamID, [table](SdifString* text) {
            return forAll<NameValue>(table->HashTable, [text](const NameValue& pair) {
                return append(text, {pair.Name, "\t", pair.Value, "\n"});
            });
        });
    }
    return bytes;
}

}

int SdifFAllMatrixTypeToSdifString(SdifFile* file, SdifString* string)
{
    return forAll<MatrixType>(file->MatrixTypesTable,
                              [string](const MatrixType& type) { return appendMatrixType(string, type); });
}

int SdifFAllFrameTypeToSdifString(SdifFile* file, SdifString* string)
{
    return forAll<FrameType>(file->FrameTypesTable,
                             [string](FrameType& type) { return appendFrameType(string, type); });
}

// Writes a chunk only for what has content, and returns the bytes of those that succeeded. A
// failed chunk is reported by `writeChunk` and doesn't stop the ones behind it.
size_t SdifFWriteAllASCIIChunks(SdifFile* file)
{
    size_t bytes = 0;
    if (SdifNameValuesLIsNotEmpty(file->NameValues)) bytes += writeNameValues(file);
    // User types of either kind are enough for the chunk, which holds both.
    if (SdifExistUserMatrixType(file->MatrixTypesTable) || SdifExistUserFrameType(file->FrameTypesTable)) {
        bytes += writeChunk(file, sdif::typesSignature, SDIF_TYPES_STREAM, [file](SdifString* text) {
            // Matrix types must come first: when the text is read again, `parseComponent` leaves
            // out a component whose matrix type fails its test.
            return SdifFAllMatrixTypeToSdifString(file, text) && SdifFAllFrameTypeToSdifString(file, text);
        });
    }
    if (SdifStreamIDTableGetNbData(file->StreamIDsTable) > 0) {
        bytes += writeChunk(file, sdif::streamIDsSignature, SDIF_STREAM_IDS_STREAM,
                            [file](SdifString* text) { return appendStreamIDs(text, file->StreamIDsTable); });
    }
    return bytes;
}

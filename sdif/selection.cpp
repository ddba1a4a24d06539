// Selections: lists of values and ranges, and the tests that readers make with them.
//
// An empty list selects everything. Lists of integers also have a mask of flags, so that testing a frame
// needs no search through the list.

#include "sdif/selection.h"
#include "sdif/memory.h"

#include <algorithm>
#include <cmath>

namespace {

using Lists = List* SdifSelection::*;
using Masks = SdifSelectIntMask SdifSelection::*;

// clear() and SdifFreeSelection() go through these two tables, so a list or mask added to
// SdifSelection has to be entered here too, or it is neither reset nor freed.
constexpr Lists allLists[] = {&SdifSelection::stream, &SdifSelection::frame, &SdifSelection::matrix,
                              &SdifSelection::column, &SdifSelection::row,   &SdifSelection::time};
constexpr Masks allMasks[] = {&SdifSelection::streamMask, &SdifSelection::rowMask,
                              &SdifSelection::columnMask};

/** Forgets what is selected; false when there is no memory for empty lists. */
bool clear(SdifSelection& selection)
{
    bool complete = true;
    // The loop goes on after a failed allocation, so that no member keeps pointing to a list that
    // has been killed.
    for (Lists list : allLists) {
        if (selection.*list) SdifKillList(selection.*list);
        selection.*list = SdifCreateList(SdifKillSelectElement);
        complete = complete && selection.*list;
    }
    for (Masks mask : allMasks) {
        std::free((selection.*mask).mask);
        // The last value is openend: with no numbers flagged, SdifSelectTestIntMask() then lets
        // every number pass, which agrees with the empty lists.
        selection.*mask = {0, 0, nullptr, 1};
    }
    return complete;
}

// Puts a copy of the element at the tail and returns the list, or null when there is no memory or
// the list does not take the copy. Once the copy is in the list, it belongs to it and is no longer
// freed here.
List* add(List* list, const SdifSelectElement& element)
{
    auto* copy = sdif::newRecord<SdifSelectElement>("SdifSelectElement allocation");
    if (!copy) return nullptr;
    *copy = element;
    if (SdifListPutTail(list, copy)) return list;
    SdifKillSelectElement(copy);
    return nullptr;
}

const SdifSelectElement* firstElement(const List* list)
{
    return list->Head ? static_cast<const SdifSelectElement*>(list->Head->Data) : nullptr;
}

// Moves the list's own position on, so two walks through the same list at a time disturb each
// other.
const SdifSelectElement* nextElement(List* list)
{
    return SdifListIsNext(list) ? static_cast<const SdifSelectElement*>(SdifListGetNext(list)) : nullptr;
}

/** True for an empty list, or when `matches` is for one of its elements. */
template <class Matches>
bool test(const List* list, Matches matches)
{
    if (!list->Head) return true;
    for (const ListNode* node = list->Head; node; node = node->Next) {
        if (matches(*static_cast<const SdifSelectElement*>(node->Data))) return true;
    }
    return false;
}

/** The element as an interval with its ends in order. */
SdifSelectElement integerInterval(const SdifSelectElement& element)
{
    // Widened to 64 bits, so that neither the difference nor the sum wraps before it is clamped: 2
    // with a delta of 5 gives -3 to 7, and then 0 to 7.
    const int64_t value = element.value.integer;
    const int64_t second = element.second.integer;
    int64_t low = value;
    int64_t high = value;
    if (element.kind == SdifRange) {
        low = std::min(value, second);
        high = std::max(value, second);
    } else if (element.kind == SdifDeltaRange) {
        low = std::max<int64_t>(value - second, 0);
        high = std::min<int64_t>(value + second, UINT32_MAX);
    }
    // The kind is SdifRange even for a single value: 4 becomes 4 to 4. Callers can compare with
    // both ends without looking at the kind.
    return {{.integer = uint32_t(low)}, {.integer = uint32_t(high)}, SdifRange};
}

SdifSelectElement realInterval(const SdifSelectElement& element)
{
    const double value = element.value.real;
    const double second = element.second.real;
    double low = value;
    double high = value;
    if (element.kind == SdifRange) {
        low = std::min(value, second);
        high = std::max(value, second);
    } else if (element.kind == SdifDeltaRange) {
        // With a negative delta used as it is, the low end would lie above the high one and
        // nothing would match. 1 with a delta of -0.25 gives 0.75 to 1.25.
        low = value - std::fabs(second);
        high = value + std::fabs(second);
    }
    return {{.real = low}, {.real = high}, SdifRange};
}

using PrintElement = void (*)(FILE* stream, const SdifSelectElement& element, const char* separator,
                              bool asRange);

// With asRange the computed interval is shown: 5 with a delta of 2 comes out as "3 - 7" instead of
// "5 + 2", and a single 5 as "5 - 5".
void printInteger(FILE* stream, const SdifSelectElement& element, const char* separator, bool asRange)
{
    const SdifSelectElement shown = asRange ? integerInterval(element) : element;
    if (shown.kind == SdifSingleValue) {
        std::fprintf(stream, "%d%s", int(shown.value.integer), separator);
    } else {
        std::fprintf(stream, "%d %s %d%s", int(shown.value.integer), shown.kind == SdifRange ? "-" : "+",
                     int(shown.second.integer), separator);
    }
}

void printReal(FILE* stream, const SdifSelectElement& element, const char* separator, bool asRange)
{
    const SdifSelectElement shown = asRange ? realInterval(element) : element;
    if (shown.kind == SdifSingleValue) {
        std::fprintf(stream, "%g%s", shown.value.real, separator);
    } else {
        std::fprintf(stream, "%g %s %g%s", shown.value.real, shown.kind == SdifRange ? "-" : "+",
                     shown.second.real, separator);
    }
}

void printSignature(FILE* stream, const SdifSelectElement& element, const char* separator, bool)
{
    std::fprintf(stream, "%s%s", SdifSignatureToString(element.value.integer), separator);
}

// The lists are printed in this order. Signatures are stored as integers too, but need their own
// function to be shown as text.
constexpr struct
{
    Lists list;
    const char* name;
    PrintElement print;
} printedLists[] = {
    {&SdifSelection::stream, "stream", printInteger},   {&SdifSelection::frame, "frame", printSignature},
    {&SdifSelection::matrix, "matrix", printSignature}, {&SdifSelection::column, "column", printInteger},
    {&SdifSelection::row, "row", printInteger},         {&SdifSelection::time, "time", printReal},
};

}

SdifSelection* SdifCreateSelection(void)
{
    return sdif::newRecord<SdifSelection>("SdifSelection allocation");
}

// Sets the file name from the first `length` characters of `name` and leaves the selection
// selecting everything. The old name, lists and masks are freed, so these members must be null or
// owned by the selection, and `name` must not point into the old file name. Returns 0 when memory
// runs out.
int SdifInitSelection(SdifSelection* selection, const char* name, size_t length)
{
    if (!name) length = 0;
    std::free(selection->filename);
    // One byte more than the name, all zero: strncpy() adds no terminator when it copies exactly
    // `length` characters.
    selection->filename = static_cast<char*>(std::calloc(length + 1, 1));
    if (!selection->filename) {
        sdif::report(nullptr, SdifErrMemory, "Selection->filename");
        return 0;
    }
    if (name) std::strncpy(selection->filename, name, length);
    // basename points into filename, so it is not freed on its own and changes whenever filename
    // does.
    selection->basename = selection->filename + (SdifBaseName(selection->filename) - selection->filename);
    return clear(*selection);
}

int SdifFreeSelection(SdifSelection* selection)
{
    if (!selection->filename) sdif::report(nullptr, SdifErrFreeNull, "Selection->filename");
    std::free(selection->filename);
    for (Lists list : allLists) {
        if (selection->*list) SdifKillList(selection->*list);
    }
    for (Masks mask : allMasks) std::free((selection->*mask).mask);
    std::free(selection);
    return 1;
}

// Finds the last "::", so that a file name may itself contain one. The search steps over both
// colons of a match: in "a:::1TRC" it finds the pair right after the "a", and ":1TRC" is left as
// the selection.
const char* SdifSelectFindSelection(const char* name)
{
    const char* last = nullptr;
    for (const char* found = std::strstr(name, "::"); found; found = std::strstr(found + 2, "::"))
        last = found;
    return last;
}

// Splits the name at the last "::": "a.sdif::#2" gives the file name "a.sdif" and the selection
// text "#2". Without a separator the whole name is the file name and everything is selected. The
// returned text belongs to the selection.
char* SdifGetFilenameAndSelection(const char* name, SdifSelection* selection)
{
    if (!name) name = "";
    const char* separator = SdifSelectFindSelection(name);
    const size_t length = separator ? size_t(separator - name) : std::strlen(name);
    if (!SdifInitSelection(selection, name, length)) return nullptr;
    if (separator) sdif::parseSelection(selection, separator + 2);
    return selection->filename;
}

// Keeps the file name and drops all earlier lists and masks. A null text leaves everything
// selected and counts as success; otherwise the result is that of parseSelection().
int SdifReplaceSelection(const char* text, SdifSelection* selection)
{
    if (!clear(*selection)) return 0;
    return text ? sdif::parseSelection(selection, text) : 1;
}

const char* SdifBaseName(const char* path)
{
    const char* slash = std::strrchr(path, '/');
    return slash ? slash + 1 : path;
}

void SdifPrintSelection(FILE* stream, SdifSelection* selection, int options)
{
    std::fprintf(stream, "selection: file %s  basename %s\n", selection->filename, selection->basename);
    for (const auto& [list, name, print] : printedLists) {
        const ListNode* node = (selection->*list)->Head;
        std::fprintf(stream, "   %-6s:%s", name, node ? " " : " any\n");
        for (; node; node = node->Next) {
            const auto& element = *static_cast<const SdifSelectElement*>(node->Data);
            // Bit 0 of the options asks for deltas and single values to be shown as intervals.
            print(stream, element, node->Next ? ", " : "\n", options & 1);
        }
    }
}

List* SdifSelectAddInt(List* list, uint32_t value)
{
    return SdifSelectAddIntRange(list, value, SdifSingleValue, 0);
}

List* SdifSelectAddSignature(List* list, SdifSignature value)
{
    return SdifSelectAddInt(list, value);
}

List* SdifSelectAddReal(List* list, double value)
{
    return SdifSelectAddRealRange(list, value, SdifSingleValue, 0);
}

List* SdifSelectAddString(List* list, const char* value)
{
    return SdifSelectAddStringRange(list, value, SdifSingleValue, nullptr);
}

// The kind decides what `second` means: the other end for SdifRange, a distance to both sides for
// SdifDeltaRange, nothing for SdifSingleValue. The ends may come in either order, as they are
// sorted when the element is used. Masks are not updated here; SdifSelectGetIntMask() has to be
// called after a change.
List* SdifSelectAddIntRange(List* list, uint32_t value, int kind, uint32_t second)
{
    return add(list, {{.integer = value}, {.integer = second}, kind});
}

List* SdifSelectAddSignatureRange(List* list, SdifSignature value, int kind, SdifSignature second)
{
    return SdifSelectAddIntRange(list, value, kind, second);
}

List* SdifSelectAddRealRange(List* list, double value, int kind, double second)
{
    return add(list, {{.real = value}, {.real = second}, kind});
}

// Only the pointers are stored. The texts must live as long as the list, and
// SdifKillSelectElement() does not free them.
List* SdifSelectAddStringRange(List* list, const char* value, int kind, const char* second)
{
    return add(list, {{.string = value}, {.string = second}, kind});
}

List* SdifSelectAppendList(List* target, List* source)
{
    const ListNode* node = source->Head;
    // The number of elements is taken before the first one is added, so the loop also ends when a
    // list is appended to itself. After a failure, the elements added so far stay in the target.
    for (uint32_t left = source->NbData; left > 0; --left, node = node->Next) {
        if (!add(target, *static_cast<const SdifSelectElement*>(node->Data))) return nullptr;
    }
    return target;
}

void SdifKillSelectElement(void* element)
{
    std::free(element);
}

// Gives the value as it was entered, not the low end of its interval: for the range 7-3 it is 7.
// The list's position is not moved.
uint32_t SdifSelectGetFirstInt(List* list, uint32_t defaultValue)
{
    const SdifSelectElement* first = firstElement(list);
    return first ? first->value.integer : defaultValue;
}

SdifSignature SdifSelectGetFirstSignature(List* list, SdifSignature defaultValue)
{
    return SdifSelectGetFirstInt(list, defaultValue);
}

double SdifSelectGetFirstReal(List* list, double defaultValue)
{
    const SdifSelectElement* first = firstElement(list);
    return first ? first->value.real : defaultValue;
}

const char* SdifSelectGetFirstString(List* list, const char* defaultValue)
{
    const SdifSelectElement* first = firstElement(list);
    return first ? first->value.string : defaultValue;
}

// Copies the next element to `range` and returns 1, or returns 0 at the end and leaves `range` as
// it was. A walk from the head needs SdifListInitLoop() first.
int SdifSelectGetNextIntRange(List* list, SdifSelectElement* range, int asRange)
{
    const SdifSelectElement* element = nextElement(list);
    if (element) *range = asRange ? integerInterval(*element) : *element;
    return element != nullptr;
}

int SdifSelectGetNextRealRange(List* list, SdifSelectElement* range, int asRange)
{
    const SdifSelectElement* element = nextElement(list);
    if (element) *range = asRange ? realInterval(*element) : *element;
    return element != nullptr;
}

// The end of the list is reported as 0, so a signature 0 in the list looks the same as the end.
SdifSignature SdifSelectGetNextSignature(List* list)
{
    const SdifSelectElement* element = nextElement(list);
    return element ? element->value.integer : 0;
}

const char* SdifSelectGetNextString(List* list)
{
    const SdifSelectElement* element = nextElement(list);
    return element ? element->value.string : nullptr;
}

// Builds the flags in two passes: the first finds the highest number, which sets the size, and the
// second sets the flags. The list 2, 4-6 gives max 6, seven flags and num 4. An empty list gets no
// flags, only openend. The mask must have been initialised, because its old flags are freed.
int SdifSelectGetIntMask(List* list, SdifSelectIntMask* mask)
{
    std::free(mask->mask);
    *mask = {0, 0, nullptr, SdifListIsEmpty(list)};
    if (mask->openend) return 1;

    const auto forAllIntervals = [list](auto visit) {
        for (const ListNode* node = list->Head; node; node = node->Next) {
            const SdifSelectElement interval =
                integerInterval(*static_cast<const SdifSelectElement*>(node->Data));
            // The cap limits the memory for the flags and keeps the counting loop below from
            // wrapping at the highest uint32_t. A range that starts above the cap sets no flag, as
            // its low end is then above its high one.
            visit(interval.value.integer, std::min(interval.second.integer, sdif::maxSelectedNumber));
        }
    };
    forAllIntervals([mask](uint32_t, uint32_t high) { mask->max = std::max(mask->max, high); });
    mask->mask = static_cast<char*>(std::calloc(size_t(mask->max) + 1, 1));
    if (!mask->mask) {
        sdif::report(nullptr, SdifErrMemory, "SdifSelectIntMask allocation");
        return 0;
    }
    forAllIntervals([mask](uint32_t low, uint32_t high) {
        for (uint32_t value = low; value <= high; ++value) {
            // Counts a number only when its flag is still clear, so overlapping ranges such as 1-3
            // and 2-4 give 4, not 6.
            mask->num += !mask->mask[value];
            mask->mask[value] = 1;
        }
    });
    return 1;
}

// The check of num comes first because the flags may be null. Numbers above max get openend, which
// is 1 only for an empty list: with 2, 4-6 selected, 9 gives 0.
int SdifSelectTestIntMask(const SdifSelectIntMask* mask, uint32_t value)
{
    return mask->num > 0 && value <= mask->max ? mask->mask[value] : mask->openend;
}

int SdifSelectTestIntRange(const SdifSelectElement* element, uint32_t value)
{
    if (!element) return 0;
    const SdifSelectElement interval = integerInterval(*element);
    return value >= interval.value.integer && value <= interval.second.integer;
}

int SdifSelectTestRealRange(const SdifSelectElement* element, double value)
{
    if (!element) return 0;
    const SdifSelectElement interval = realInterval(*element);
    return value >= interval.value.real && value <= interval.second.real;
}

int SdifSelectTestInt(List* list, uint32_t value)
{
    return test(list, [value](const SdifSelectElement& e) { return SdifSelectTestIntRange(&e, value); });
}

int SdifSelectTestSignature(List* list, SdifSignature signature)
{
    return SdifSelectTestInt(list, signature);
}

// Tests the element at the list's position first and searches from the head only if that fails.
// The search leaves the position at the match, ready for the next call, so a test also disturbs a
// walk through the same list.
int SdifSelectTestReal(List* list, double value)
{
    // Times come in order: the range that matched last mostly matches again.
    if (SdifSelectTestRealRange(static_cast<const SdifSelectElement*>(SdifListGetCurr(list)), value))
        return 1;
    // Back to the head, since the match may lie before the current element. An empty list has
    // nothing to loop over and selects everything.
    if (!SdifListInitLoop(list)) return 1;
    while (const SdifSelectElement* element = nextElement(list)) {
        if (SdifSelectTestRealRange(element, value)) return 1;
    }
    return 0;
}

int SdifSelectTestString(List* list, const char* text)
{
    return test(list, [text](const SdifSelectElement& e) { return std::strcmp(e.value.string, text) == 0; });
}

// A frame has to pass the tests of stream, time and signature. The stream test is only a look into
// the mask, so it comes before the tests that may search a list. A NumID of 0xFFFFFFFF passes
// whichever streams are selected.
int SdifFrameIsSelected(FrameHeader* header, SdifSelection* selection)
{
    if (header->NumID != 0xFFFFFFFF && !SdifSelectTestIntMask(&selection->streamMask, header->NumID))
        return 0;
    return SdifSelectTestReal(selection->time, header->Time) &&
           SdifSelectTestSignature(selection->frame, header->Signature);
}

int SdifMatrixIsSelected(MatrixHeader* header, SdifSelection* selection)
{
    return SdifSelectTestSignature(selection->matrix, header->Signature);
}

int SdifFCurrFrameIsSelected(SdifFile* file)
{
    return SdifFrameIsSelected(file->CurrFramH, file->Selection);
}

int SdifFCurrMatrixIsSelected(SdifFile* file)
{
    return SdifMatrixIsSelected(file->CurrMtrxH, file->Selection);
}

int SdifFRowIsSelected(SdifFile* file, uint32_t row)
{
    return SdifSelectTestIntMask(&file->Selection->rowMask, row);
}

int SdifFColumnIsSelected(SdifFile* file, uint32_t column)
{
    return SdifSelectTestIntMask(&file->Selection->columnMask, column);
}

// Gives 0 when all streams are selected, unlike the counts for rows and columns below, which then
// fall back on the size of the current matrix.
uint32_t SdifFNumStreamsSelected(SdifFile* file)
{
    return file->Selection->streamMask.num;
}

uint32_t SdifFNumRowsSelected(SdifFile* file)
{
    const uint32_t num = file->Selection->rowMask.num;
    return num > 0 ? num : SdifFCurrNbRow(file);
}

uint32_t SdifFNumColumnsSelected(SdifFile* file)
{
    const uint32_t num = file->Selection->columnMask.num;
    return num > 0 ? num : SdifFCurrNbCol(file);
}

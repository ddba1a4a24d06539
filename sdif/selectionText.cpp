// Reads the text of a selection. For example, "#1-3:1TRC/1TRC@0.5-2" selects the frames 1TRC of the streams 1
// to 3 between 0.5 and 2 seconds, and of these frames the matrices 1TRC.

#include "sdif/memory.h"
#include "sdif/selection.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>

namespace {

// The values up to delta are indexes into `symbols`, so both must keep the same order. `none`
// comes last: it is the number of symbols and also says that the text goes on with something else
// or has ended.
enum Symbol
{
    start,
    stream,
    frame,
    matrix,
    column,
    row,
    time,
    comma,
    range,
    delta,
    none
};

// "::" has to stand before ":", because nextSymbol() takes the first entry that fits.
constexpr std::string_view symbols[] = {"::", "#", ":", "/", ".", "_", "@", ",", "-", "+"};
// The characters that end a signature. Those of a new symbol belong here too, or readSignature()
// would read over them.
constexpr const char* symbolChars = ":#/._@,-+";
constexpr const char* whiteSpace = " \t\r\n";

/** How the values of a list are read, and what the list is called in messages. */
struct ListKind
{
    bool (*read)(const char*& text, SdifSelectValue& value);
    bool hasRanges;
    const char* name;
};

/** Reads a number as far as it goes; one sign may come before it. */
template <class Number>
bool readNumber(const char*& text, Number& number)
{
    // std::from_chars() accepts a minus but no plus, so a plus is skipped here.
    const char* digits = text + (*text == '+');
    const auto [end, error] = std::from_chars(digits, digits + std::strlen(digits), number);
    if (error != std::errc()) return false;
    text = end;
    return true;
}

bool readInteger(const char*& text, SdifSelectValue& value)
{
    // Signed and wider than the stored value, so that -1 or a number above the limit is refused
    // instead of wrapping to another number.
    int64_t number;
    if (!readNumber(text, number) || number < 0 || number > int64_t(sdif::maxSelectedNumber)) return false;
    value.integer = uint32_t(number);
    return true;
}

bool readReal(const char*& text, SdifSelectValue& value)
{
    return readNumber(text, value.real);
}

// Takes everything up to the next symbol character but keeps only four characters: "1TRCX" is read
// as 1TRC and skipped whole. Nothing before the symbol is an error.
bool readSignature(const char*& text, SdifSelectValue& value)
{
    const size_t length = std::strcspn(text, symbolChars);
    if (length == 0) return false;
    char signature[5] = "";
    std::strncpy(signature, text, std::min<size_t>(length, 4));
    value.integer = SdifStringToSignature(signature);
    text += length;
    return true;
}

constexpr ListKind streamList = {readInteger, true, "stream"};
constexpr ListKind frameList = {readSignature, false, "frame"};
constexpr ListKind matrixList = {readSignature, false, "matrix"};
constexpr ListKind columnList = {readInteger, true, "column"};
constexpr ListKind rowList = {readInteger, true, "row"};
constexpr ListKind timeList = {readReal, true, "time"};
constexpr ListKind signatureList = {readSignature, false, "signature-list"};

std::string quoted(std::string_view text)
{
    return "'" + std::string(text) + "'";
}

class SelectionParser
{
public:
    explicit SelectionParser(const char* text) : begin(text), position(text) {}

    int parse(SdifSelection& selection);
    bool parseList(List* list, const ListKind& kind);

private:
    void nextSymbol();
    bool readValue(const ListKind& kind, SdifSelectValue& value);
    bool readRange(const ListKind& kind, SdifSelectElement& element);
    bool fail(const ListKind& kind, const std::string& message, const char* lineEnds = "\n\n\n") const;

    const char* begin;
    const char* position;
    Symbol symbol = none;
};

// Skips white space and reads one symbol. When none fits, the position stays at the unknown text,
// so that callers can tell it from the end.
void SelectionParser::nextSymbol()
{
    position += std::strspn(position, whiteSpace);
    const std::string_view rest = position;
    int index = 0;
    while (index < none && !rest.starts_with(symbols[index])) ++index;
    symbol = Symbol(index);
    if (symbol != none) position += symbols[symbol].size();
}

// Prints the message with the text read so far and the rest. The result is false, so that callers
// can return it directly.
bool SelectionParser::fail(const ListKind& kind, const std::string& message, const char* lineEnds) const
{
    std::fprintf(stderr, "ERROR: SDIF selection: can't parse %s from '%s'\n(recently read: '%.*s'):\n%s%s",
                 kind.name, position, int(position - begin), begin, message.c_str(), lineEnds);
    return false;
}

bool SelectionParser::readValue(const ListKind& kind, SdifSelectValue& value)
{
    position += std::strspn(position, whiteSpace);
    return kind.read(position, value);
}

/** Reads the second value of a range, whose symbol has just been read, and the symbol behind it. */
bool SelectionParser::readRange(const ListKind& kind, SdifSelectElement& element)
{
    if (!kind.hasRanges) return fail(kind, "Range only permitted with numerical values");
    element.kind = symbol == range ? SdifRange : SdifDeltaRange;
    if (!readValue(kind, element.second)) return fail(kind, "Malformed range expression");
    nextSymbol();
    return true;
}

// Reads values separated by commas and returns with the symbol behind the last one already read,
// from which parse() picks the next list. Elements added before an error stay in the list.
bool SelectionParser::parseList(List* list, const ListKind& kind)
{
    for (;;) {
        // A new element for each value, so that the kind and second value of a range do not carry
        // over to the next one.
        SdifSelectElement element = {};
        if (!readValue(kind, element.value)) return fail(kind, "Can't read value from " + quoted(position));
        nextSymbol();
        const bool isRange = symbol == range || symbol == delta;
        if (isRange && !readRange(kind, element)) return false;

        auto* copy = sdif::newRecord<SdifSelectElement>("SdifSelectElement allocation");
        if (!copy) return false;
        *copy = element;
        if (!SdifListPutTail(list, copy)) {
            SdifKillSelectElement(copy);
            return false;
        }
        // Another value must follow a comma, so "1," fails at the next reading.
        if (symbol == comma) continue;
        // Without a symbol, only the end of the text may follow: "1 2" is refused.
        if (!isRange && symbol == none && *position) {
            return fail(kind, "No separator after value " + quoted(position));
        }
        // A range has just two values: "1-2-3" is refused at the second minus.
        if (isRange && (symbol == range || symbol == delta)) {
            return fail(kind, "Another range symbol " + quoted(symbols[symbol]) + " after complete range",
                        "\n\n");
        }
        return true;
    }
}

// Each turn reads one list, chosen by the symbol before it. In "#2,4/1TRC" the "#" leads to the
// streams 2 and 4, and the "/" that ended them leads to the matrices. The result stays 2 if no
// list was read.
int SelectionParser::parse(SdifSelection& selection)
{
    nextSymbol();
    int result = 2;
    while (*position) {
        bool read;
        switch (symbol) {
        case stream: read = parseList(selection.stream, streamList); break;
        case frame: read = parseList(selection.frame, frameList); break;
        case matrix: read = parseList(selection.matrix, matrixList); break;
        case column: read = parseList(selection.column, columnList); break;
        case row: read = parseList(selection.row, rowList); break;
        case time: read = parseList(selection.time, timeList); break;
        // At the beginning, a text without a list symbol is taken as frames, so "1TRC" means the
        // same as ":1TRC". This is also the way for a leading "::".
        default:
            if (result != 2) return result;
            read = parseList(selection.frame, frameList);
        }
        result = read;
        if (!read) break;
    }
    return result;
}

}

int sdif::parseSelection(SdifSelection* selection, const char* text)
{
    const int result = SelectionParser(text).parse(*selection);
    // The masks are rebuilt even after an error, as the lists may have got new values before it.
    // They are made from the whole lists, including what earlier calls added.
    SdifSelectGetIntMask(selection->stream, &selection->streamMask);
    SdifSelectGetIntMask(selection->row, &selection->rowMask);
    SdifSelectGetIntMask(selection->column, &selection->columnMask);
    return result;
}

// Reads a single list without a leading symbol, such as "1TRC,1HRM". Ranges are refused, and an
// empty text gives 0.
int SdifParseSignatureList(List* list, const char* text)
{
    return SelectionParser(text).parseList(list, signatureList);
}

int SdifInitSelect(void)
{
    // There is nothing to do: the symbols and their lengths are constants.
    return 1;
}

// Reads text tables whose cells are separated by commas, semicolons or tabs, as spreadsheets write them
// (CSV). A cell may be empty, and its text may have blanks. Where the separator isn't a comma, a number may
// have a decimal comma.
//
// A file doesn't say that it is such a table, so each separator is tried on its first lines. Lines such as
// "0, 1 2 3;" have commas but no cells: they are read as tokens between white space (tokens.cpp).

#include "formats/text/tokens.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

bool isDigit(char c)
{
    return c >= '0' && c <= '9';
}

/** The number that a cell stands for; no value when it is a text. Where commas don't separate cells, a number
    may have a decimal comma, and points before it that separate thousands. */
std::optional<double> toNumber(std::string text, char separator)
{
    const size_t comma = separator == ',' ? text.npos : text.find(',');
    if (comma == text.npos) return tavoText_toNumber(text);
    if (comma == 0 || !isDigit(text[comma - 1])) return std::nullopt;
    text[comma] = '.';
    size_t at = comma; // of the first separator
    while (at > 4 && text[at - 4] == '.') text.erase(at -= 4, 1);
    // "1.234,5" is one number, but "0.440,5" and "1250.500,1" are two, and "1.250," ends with a separator.
    const size_t first = text.find_first_not_of("+-");
    const bool isOne = at > first && at <= first + 3 && text[first] != '0' && text.back() != '.';
    if (at < comma && !isOne) return std::nullopt;
    return tavoText_toNumber(text);
}

/** Whether a text begins with several numbers, or with a number and a quoted word: then it isn't one cell. */
bool isList(const std::string& text, char separator)
{
    constexpr const char* gaps = " \t,;";
    size_t end = text.find(' '); // of the first number, which may have commas
    if (!toNumber(text.substr(0, end), separator)) {
        end = text.find_first_of(gaps);
        if (!tavoText_toNumber(text.substr(0, end))) return false;
    }
    if (end == text.npos) return false;
    std::string_view rest = std::string_view(text).substr(end);
    rest.remove_prefix(std::min(rest.find_first_not_of(gaps), rest.size()));
    return rest.starts_with('"') || tavoText_toNumber(rest.substr(0, rest.find_first_of(gaps)));
}

}

/** Whether the first lines of the file are a table of cells with the present `separator`. */
bool TavoTextFile::looksLikeCells()
{
    constexpr int probedCells = 1000;
    int numLines = 0, numColumns = 0, column = 0;
    bool hasDecimalComma = false;
    bool hasSecondCell = false; // some line has something behind a separator
    TavoTextToken cell;
    for (int i = 0; i < probedCells && nextCell(cell); ++i) {
        if (!cell.isQuoted && isList(cell.word, separator)) return false;
        if (separator == ',' && cell.endsLine && !cell.isQuoted && cell.word.ends_with(';')) return false;
        hasDecimalComma |= cell.kind == TavoTextToken::Number && cell.word.find(',') != cell.word.npos;
        hasSecondCell |= column > 0 && cell.kind != TavoTextToken::Empty;
        ++column;
        if (!cell.endsLine) continue;
        // Tabs may also be gaps of any width, but then not as many in each line.
        if (column < 2 || (separator == '\t' && numLines > 0 && column != numColumns)) return false;
        ++numLines;
        numColumns = column;
        column = 0;
    }
    // In a single line such as "1,2;3", both the comma and the semicolon may separate numbers.
    return hasSecondCell && (numLines > 1 || !hasDecimalComma);
}

bool TavoTextFile::nextCell(TavoTextToken& token)
{
    const auto isGap = [this](int c) {
        return c != separator && (isBlank(c) || (!isInLine && (c == '\n' || c == '\r')));
    };
    while (isGap(peek())) ++next;
    if (!isInLine && peek() < 0) return false;
    if (!takePlainCell(token)) takeCell(token);
    isInLine = peek() == separator;
    if (next < end) ++next;
    token.endsLine = !isInLine;
    return true;
}

/** Takes a cell that is nothing but a number with a decimal point, as most cells are. */
bool TavoTextFile::takePlainCell(TavoTextToken& token)
{
    if (!isLast && end - next <= ptrdiff_t(tavoText_longestBareWord)) refill();
    if (!isDigit(next[*next == '-'])) return false;
    const auto [at, error] = std::from_chars(next, end, token.number);
    const char* behind = at + (at[0] == '\r' && at[1] == '\n');
    if (error != std::errc() || (*behind != separator && *behind != lineEnd)) return false;
    token.kind = TavoTextToken::Number;
    token.isQuoted = false;
    token.word.assign(next, at);
    next = behind;
    return true;
}

void TavoTextFile::takeCell(TavoTextToken& token)
{
    std::string& text = token.word;
    text.clear();
    const std::string_view cell(next + (*next == '"'), end);
    isPath = cell.size() > 3 && cell[1] == ':' && cell[2] == '\\' && cell[3] != '\\';
    token.isQuoted = peek() == '"' && takeQuotedText(text);
    const size_t quotedLength = text.size();
    for (int c; (c = peek()) >= 0 && c != separator && c != lineEnd; ++next) {
        if (isEscape()) c = *++next;
        if (text.size() <= tavoText_longestWord) text += char(c);
    }
    while (text.size() > quotedLength && (isBlank(text.back()) || text.back() == '\r')) text.pop_back();
    if (token.isQuoted && text.size() > quotedLength) { // the quotes are a part of a longer text
        openQuote |= text.find(lineEnd) < quotedLength; // a quote in a later line has closed it
        text.insert(quotedLength, 1, '"').insert(0, 1, '"');
        token.isQuoted = false;
    }

    token.number = NAN;
    token.kind = TavoTextToken::Word;
    if (text.size() > tavoText_longestWord) {
        token.kind = TavoTextToken::Nothing;
    } else if (text.empty() && !token.isQuoted) {
        token.kind = TavoTextToken::Empty;
    } else if (const auto number = toNumber(text, separator)) {
        token.kind = TavoTextToken::Number;
        token.number = *number;
    } else if (!token.isQuoted) {
        const std::string first = text.substr(0, text.find(' '));
        token.number = toNumber(first.substr(first.starts_with('$')), separator).value_or(NAN);
        if (!std::isnan(token.number)) token.kind = TavoTextToken::Quantity;
    }
}

/** Takes what stands between quotes, where two quotes stand for one. False when they are never closed. */
bool TavoTextFile::takeQuotedText(std::string& text)
{
    for (++next; peek() >= 0 && text.size() <= tavoText_longestWord; text += *next++) {
        const bool isQuote = *next == '"';
        if (isQuote || isEscape()) ++next;
        if (isQuote && peek() != '"') return true;
    }
    openQuote = true;
    return false;
}

bool TavoTextFile::isBlank(int character) const
{
    return character == ' ' || character == 0 || (character == '\t' && separator != '\t');
}

/** Whether a backslash takes the next character as it is. Elsewhere it is a part of the text, as in
    C:\sounds. In such a path it only takes another backslash, since a folder may end with one: C:\sounds\ */
bool TavoTextFile::isEscape()
{
    if (*next != '\\') return false;
    if (end - next < 2 && !isLast) refill();
    if (next + 1 == end) return false;
    return next[1] == '\\' || (!isPath && (isBlank(next[1]) || next[1] == '"' || next[1] == separator));
}

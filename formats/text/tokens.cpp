// Reads tokens that are separated by white space. Tables of cells are read in cells.cpp.
//
// Before a token is read, the buffer holds either more than the longest token without quotes or the whole
// rest of the file, so only the function for quoted words checks for the end of the buffer. Nearly every
// token is a plain number followed by white space, and takePlainNumber is a fast path for these.

#include "formats/text/tokens.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

namespace {

constexpr size_t bufferSize = 1 << 16;
constexpr size_t maxLength = tavoText_longestBareWord;
constexpr size_t maxQuotedLength = tavoText_longestWord;
constexpr ptrdiff_t tokenRoom = 2 * maxLength + 8; // every character may have a backslash
constexpr size_t probedBytes = 512;
constexpr std::string_view byteOrderMark = "\xef\xbb\xbf"; // spreadsheets begin with it

bool isWhite(char c)
{
    constexpr uint64_t white = 1ull << ' ' | 1 << '\n' | 1 << '\t' | 1 << '\r' | 1;
    return uint8_t(c) <= ' ' && (white >> c & 1);
}

bool standsAlone(char c)
{
    return c == '$' || c == '\'' || c == ',' || c == ';';
}

bool isLetter(char c)
{
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || uint8_t(c) >= 0x80;
}

/** Skips digits, eight characters at a time. In a loop over single characters, the processor would mispredict
    the end of most numbers. */
const char* skipDigits(const char* at)
{
    static_assert(std::endian::native == std::endian::little);
    constexpr uint64_t each = 0x0101010101010101;
    for (uint64_t word;; at += sizeof word) {
        std::memcpy(&word, at, sizeof word);
        word ^= '0' * each; // digits become 0 to 9
        const uint64_t others = (word | (word + 6 * each)) & 0xF0 * each;
        if (others) return at + std::countr_zero(others) / 8;
    }
}

/** Converts the number at the beginning of the text. A number beyond the range of doubles becomes infinite or
    0. */
double convertPrefix(std::string_view text)
{
    if (text.starts_with('+')) text.remove_prefix(1);
    double value = 0.0;
    if (std::from_chars(text.begin(), text.end(), value).ec != std::errc::result_out_of_range) return value;
    const bool isTiny = text.find("e-") != text.npos || text.find("E-") != text.npos;
    return std::copysign(isTiny ? 0.0 : INFINITY, text.starts_with('-') ? -1.0 : 1.0);
}

bool hasOnly(std::string_view text, const char* characters)
{
    return text.find_first_not_of(characters) == text.npos;
}

bool isExponent(std::string_view text)
{
    if (!text.starts_with('e') && !text.starts_with('E')) return false;
    text.remove_prefix(text.size() > 1 && (text[1] == '+' || text[1] == '-') ? 2 : 1);
    return !text.empty() && hasOnly(text, "0123456789");
}

}

std::optional<double> tavoText_toNumber(std::string_view text)
{
    if (text.empty() || text == "-") return std::nullopt;
    std::string_view rest = text.substr(text[0] == '+' || text[0] == '-');
    // In older files, every number without a point is followed by ".0", even after an exponent.
    const std::string_view bare = rest.ends_with(".0") ? rest.substr(0, rest.size() - 2) : rest;
    if (bare == "nan" || bare == "NaN") return NAN;
    if (bare == "inf" || bare == "Inf") return text[0] == '-' ? -INFINITY : INFINITY;

    const auto skip = [](std::string_view from) {
        return from.substr(std::min(from.find_first_not_of("0123456789"), from.size()));
    };
    const bool hasDigits = skip(rest).size() < rest.size();
    rest = skip(rest);
    const bool isFloat = rest.starts_with('.') &&
                         (hasOnly(rest.substr(1), "+-0123456789e") || isExponent(skip(rest.substr(1))));
    const bool isScaled = hasDigits && (isExponent(rest) || isExponent(skip(bare)));
    if (rest.empty() || isFloat || isScaled) return convertPrefix(text);
    return std::nullopt;
}

TavoTextFile::TavoTextFile(const char* path)
    : file(std::fopen(path, "rb")), buffer(bufferSize + 2 * sizeof(uint64_t))
{}

TavoTextFile::~TavoTextFile()
{
    if (file) std::fclose(file);
}

bool TavoTextFile::begin()
{
    rewind();
    const std::string_view head(buffer.data(), end);
    if (head.substr(0, probedBytes).find('\0') != head.npos) return false;
    if (head.find('\n') == head.npos && head.find('\r') != head.npos) lineEnd = '\r';
    // The semicolon is tried first, because commas may be decimal commas in such a table.
    for (const char sign : {';', '\t', ','}) {
        separator = sign;
        rewind();
        if (looksLikeCells()) break;
        separator = 0;
    }
    rewind();
    return true;
}

void TavoTextFile::rewind()
{
    std::rewind(file);
    next = end = buffer.data();
    openQuote = isInLine = false;
    refill();
    if (std::string_view(next, end).starts_with(byteOrderMark)) next += byteOrderMark.size();
    if (!separator) skipWhiteSpace();
}

void TavoTextFile::refill()
{
    const auto kept = size_t(end - next);
    std::memmove(buffer.data(), next, kept);
    const size_t count = kept + std::fread(buffer.data() + kept, 1, bufferSize - kept, file);
    failed |= std::ferror(file) != 0;
    isLast = count < bufferSize;
    buffer[count] = ' ';
    next = buffer.data();
    end = next + count;
}

/** The next character, or -1 at the end of the file. */
int TavoTextFile::peek()
{
    if (next == end && !isLast) refill();
    return next == end ? -1 : uint8_t(*next);
}

/** Answers whether a line ended there. */
bool TavoTextFile::skipWhiteSpace()
{
    bool endsLine = false;
    while (true) {
        for (; next < end && isWhite(*next); ++next) endsLine |= *next == lineEnd;
        if (isLast || end - next >= tokenRoom) return endsLine || next == end;
        refill();
    }
}

bool TavoTextFile::nextToken(TavoTextToken& token, bool convert)
{
    if (separator) return nextCell(token);
    if (next == end) return false;
    if (!takePlainNumber(token, convert)) takeAnything(token);
    const bool isSingleGap = end - next > tokenRoom && isWhite(next[0]) && next[1] > ' ';
    token.endsLine = isSingleGap ? *next++ == lineEnd : skipWhiteSpace();
    return true;
}

inline bool TavoTextFile::takePlainNumber(TavoTextToken& token, bool convert)
{
    const char* digits = next + (*next == '-');
    if (*digits < '0' || *digits > '9') return false;
    const char* at;
    if (convert) {
        const auto result = std::from_chars(next, end, token.number);
        if (result.ec != std::errc()) return false;
        at = result.ptr;
    } else {
        at = skipDigits(digits);
        if (*at == '.') at = skipDigits(at + 1);
        if ((*at == 'e' || *at == 'E') && (at[1] == '-' || at[1] == '+') && skipDigits(at + 2) > at + 2)
            at = skipDigits(at + 2);
    }
    if (!isWhite(*at) || size_t(at - next) > maxLength) return false;
    token.kind = TavoTextToken::Number;
    next = at;
    return true;
}

void TavoTextFile::takeAnything(TavoTextToken& token)
{
    std::string& word = token.word;
    token.kind = TavoTextToken::Word;
    token.number = NAN;
    word.clear();
    if (standsAlone(*next)) {
        if (*next == ',' || *next == ';') token.kind = TavoTextToken::Mark;
        word = *next++;
        return;
    }
    if (*next == '"') return takeQuoted(token);
    while (next < end && word.size() <= maxLength) {
        // An apostrophe may stand within a word, as in "don't".
        const bool isWithin = *next == '\'' && !word.empty() && isLetter(word.back()) && isLetter(next[1]);
        if (isWhite(*next) || (standsAlone(*next) && !isWithin) || (*next == '"' && isClosedOnLine())) break;
        if (*next == '\\' && ++next == end) break;
        word += *next++;
    }
    if (word.size() > maxLength || word == "()") {
        token.kind = TavoTextToken::Nothing;
    } else if (const auto number = tavoText_toNumber(word)) {
        token.kind = TavoTextToken::Number;
        token.number = *number;
    }
}

/** Whether a quote behind a word begins another word. If not, it belongs to the word, as in 7". */
bool TavoTextFile::isClosedOnLine()
{
    const auto isClosed = [this] {
        for (const char* at = next + 1; at < end && *at != lineEnd; ++at) {
            if (*at == '"') return true;
            at += *at == '\\';
        }
        return false;
    };
    if (isClosed()) return true;
    if (isLast || std::find(next, end, lineEnd) != end) return false;
    refill();
    return isClosed();
}

/** Takes everything up to the closing quote, or as much as a word may have. */
void TavoTextFile::takeQuoted(TavoTextToken& token)
{
    std::string& word = token.word;
    ++next;
    while (word.size() <= maxQuotedLength) {
        if (!isLast && end - next < 2) refill(); // a backslash needs the character behind it
        if (next == end) break;
        if (*next == '"' && next[1] != '"') {
            ++next;
            // Text up to a quote in a later line wasn't meant as one word: its own closing quote is missing.
            openQuote |= !isWhite(*next) && !standsAlone(*next) && word.find(lineEnd) != word.npos;
            return;
        }
        next += *next == '"'; // two quotes stand for one
        if (*next == '\\' && ++next == end) break;
        word += *next++;
    }
    openQuote = true;
    if (next != end) token.kind = TavoTextToken::Nothing;
}

// std::to_chars and std::from_chars don't depend on the user's language. A number is written with more and
// more digits until it reads back as itself. std::from_chars also accepts words that to_chars never writes,
// such as "infinity"; these stay symbols.

#include "formats/valueText.h"

#include "core/support/hash.h"
#include "core/track/extraTypes.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string_view>

namespace {

// The only words that are read as numbers.
constexpr std::string_view wordsForNumbers[] = {"inf", "-inf", "nan", "-nan"};
constexpr int usualDigits = 6;
constexpr int allDigits = 17; // enough for any double

template <typename Value>
std::optional<Value> parse(const char* text)
{
    if (text[0] == '+' && text[1] != '-') ++text;
    const char* end = text + std::strlen(text);
    Value value;
    const auto result = std::from_chars(text, end, value);
    if (result.ec != std::errc() || result.ptr != end) return std::nullopt;
    return value;
}

}

std::string tavoValue_toText(double value)
{
    char text[32];
    for (int digits = usualDigits;; ++digits) {
        const auto result =
            std::to_chars(text, text + sizeof text - 1, value, std::chars_format::general, digits);
        *result.ptr = 0;
        if (digits == allDigits || value != value || tavoValue_toNumber(text) == value) return text;
    }
}

std::string tavoValue_toText(int64_t value)
{
    return std::to_string(value);
}

double tavoValue_toFinite(float value)
{
    return std::isinf(value) ? std::copysign(1e100, value) : value;
}

t_atom tavoValue_ofExtraType(int type)
{
    t_symbol* name = tavoType_getName(type);
    return tavoAtom_fromSym(name ? name : gensym("none"));
}

std::optional<int64_t> tavoValue_toInteger(const char* text)
{
    return parse<int64_t>(text);
}

std::optional<double> tavoValue_toNumber(const char* text)
{
    // Otherwise a name such as "Nan" would be read as a number.
    const bool isWord = std::isalpha(static_cast<unsigned char>(text[std::strspn(text, "+-")]));
    if (isWord && std::ranges::find(wordsForNumbers, text) == std::end(wordsForNumbers)) return std::nullopt;
    return parse<double>(text);
}

t_atom tavoValue_toAtom(const char* text)
{
    if (const auto integer = tavoValue_toInteger(text)) return tavoAtom_fromLong(*integer);
    if (const auto number = tavoValue_toNumber(text)) return tavoAtom_fromFloat(*number);
    return tavoAtom_fromSym(gensym(text));
}

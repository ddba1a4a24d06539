// Comparing lines by words, and lists of lines by their longest common part.

#include "compare.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <string_view>

namespace {

/** A word that has the look of a float: with a point or an exponent. */
std::optional<double> asFloat(std::string_view word)
{
    double value = 0;
    const auto read = std::from_chars(word.data(), word.data() + word.size(), value);
    const bool whole = read.ec == std::errc() && read.ptr == word.data() + word.size();
    if (!whole || word.find_first_of(".e") == std::string_view::npos) return {};
    return value;
}

bool wordsMatch(std::string_view expected, std::string_view actual)
{
    if (expected == actual) return true;
    const auto a = asFloat(expected), b = asFloat(actual);
    return a && b && std::abs(*a - *b) <= 1e-6 * std::max(std::abs(*a), std::abs(*b));
}

/** Takes the next word off the text, or one of the characters that stand between words. */
std::string_view takeWord(std::string_view& text)
{
    constexpr std::string_view between = " ,:;=()[]{}\"";
    const size_t end = std::min(text.find_first_of(between), text.size());
    const std::string_view word = text.substr(0, std::max(end, size_t(1)));
    text.remove_prefix(word.size());
    return word;
}

using Lines = std::vector<std::string>;

/** How many lines the rests of both lists have in common, for every pair of rests. */
class CommonLengths
{
public:
    CommonLengths(const Lines& a, const Lines& b) : width(b.size() + 1), lengths((a.size() + 1) * width)
    {
        for (size_t i = a.size(); i-- > 0;)
            for (size_t j = b.size(); j-- > 0;)
                at(i, j) = matches(a[i], b[j]) ? at(i + 1, j + 1) + 1 : std::max(at(i + 1, j), at(i, j + 1));
    }
    int& at(size_t i, size_t j) { return lengths[i * width + j]; }

private:
    size_t width;
    std::vector<int> lengths;
};

// Beyond this many pairs of lines, everything between the equal beginnings and ends counts as different.
constexpr size_t mostPairs = 4'000'000;

}

bool matches(const std::string& expected, const std::string& actual)
{
    std::string_view a = expected, b = actual;
    const bool open = a.ends_with("...");
    if (open) a.remove_suffix(3);
    const bool afterBlank = open && a.ends_with(' ');
    if (afterBlank) a.remove_suffix(1);
    while (!a.empty()) {
        const std::string_view wanted = takeWord(a), word = takeWord(b);
        if (open && !afterBlank && a.empty()) return word.starts_with(wanted);
        if (!wordsMatch(wanted, word)) return false;
    }
    return b.empty() || (open && (!afterBlank || b[0] == ' '));
}

std::vector<Difference> compare(const Lines& expected, const Lines& actual)
{
    std::vector<Difference> result;
    size_t i = 0, j = 0;
    for (; i < expected.size() && j < actual.size() && matches(expected[i], actual[j]); i++, j++)
        result.push_back({' ', expected[i]});

    const Lines a(expected.begin() + i, expected.end()), b(actual.begin() + j, actual.end());
    i = j = 0;
    if (a.size() * b.size() <= mostPairs) {
        CommonLengths common(a, b);
        while (i < a.size() && j < b.size()) {
            if (matches(a[i], b[j]) && common.at(i, j) == common.at(i + 1, j + 1) + 1)
                result.push_back({' ', a[i++]}), j++;
            else if (common.at(i + 1, j) >= common.at(i, j + 1))
                result.push_back({'-', a[i++]});
            else
                result.push_back({'+', b[j++]});
        }
    }
    for (; i < a.size(); i++) result.push_back({'-', a[i]});
    for (; j < b.size(); j++) result.push_back({'+', b[j]});
    return result;
}

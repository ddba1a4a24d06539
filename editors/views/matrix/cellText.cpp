// Writing cells as texts and reading typed ones. A text is shortened by bisection, so that a very long one
// costs little more than a short one.
#include "editors/views/matrix/cellText.h"

#include "editors/framework/drawing/numberLabels.h"

#include <algorithm>
#include <charconv>

namespace {

using juce::String;

/** How many of a text's characters fit when the dots follow them; fewer than all. */
int countFitting(const String& text, const char* dots, const juce::Font& font, int width)
{
    int fitting = 0;
    for (int tooMany = text.length(); tooMany - fitting > 1;) {
        const int middle = (fitting + tooMany) / 2;
        (font.getStringWidth(text.substring(0, middle) + dots) <= width ? fitting : tooMany) = middle;
    }
    return fitting;
}

String fitNumber(String text, const juce::Font& font, int width)
{
    const int mark = text.indexOfChar('e');
    const String exponent = mark < 0 ? String() : text.substring(mark);
    text = text.dropLastCharacters(exponent.length());
    for (int decimals = 3; decimals >= 0; --decimals) {
        text = truncateDecimals(text, decimals, true).trimCharactersAtEnd(".");
        if (font.getStringWidth(text + exponent) <= width) return text + exponent;
    }
    return text.substring(0, 3) + "...";
}

bool isNumber(const Cell& cell)
{
    return cell.type == CellType::number || cell.type == CellType::time;
}

Cell parseWord(const std::string& word, bool mayBeNumber)
{
    std::string number = word;
    std::ranges::replace(number, ',', '.'); // a decimal comma
    double value = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value);
    if (mayBeNumber && error == std::errc() && *end == 0 && std::isfinite(value))
        return {.type = CellType::number, .value = value};
    return {.type = CellType::text, .text = word};
}

}

String getCellText(const Cell& cell)
{
    if (cell.type == CellType::integer) return String(cell.intValue);
    if (cell.type == CellType::text || cell.type == CellType::description)
        return String::fromUTF8(cell.text.c_str());
    if (!isNumber(cell)) return {};
    // With 7 digits, frames hours into a recording would look as if they had one time, and large numbers would get an
    // exponent, which is easily mistyped.
    const bool isLarge = std::abs(cell.value) >= (cell.type == CellType::time ? 1e4 : 1e7);
    const int precision = isLarge ? 12 : 7;
    char digits[32];
    const char* end =
        std::to_chars(digits, std::end(digits), cell.value, std::chars_format::general, precision).ptr;
    return {digits, size_t(end - digits)};
}

String fitCellText(const Cell& cell, const juce::Font& font, int width)
{
    const String text = getCellText(cell);
    if (font.getStringWidth(text) <= width) return text;
    if (isNumber(cell)) return fitNumber(text, font, width);
    return text.substring(0, std::max(countFitting(text, "...", font, width), 1)) + "...";
}

String fitHeaderText(const String& text, const juce::Font& font, int width)
{
    return font.getStringWidth(text) <= width
               ? text
               : text.substring(0, countFitting(text, "..", font, width)) + "..";
}

Cell parseCellText(const String& text, const Cell& before)
{
    if (text == "-") return {};
    const bool hasOtherDot = text.indexOfChar('.') != text.lastIndexOfChar('.'); // as dates and versions have
    const bool isCode = text.length() > 1 && text[0] == '0' && text[1] != '.';   // "007" would lose its zeros
    if (text.indexOfAnyOf("-0123456789") != 0 || !text.substring(1).containsOnly(".0123456789") ||
        hasOtherDot || isCode)
        return parseWord(text.toStdString(), isNumber(before) || before.type == CellType::integer);
    const double value = text.getDoubleValue();
    using Limits = std::numeric_limits<int>;
    if (text.containsChar('.') || value < Limits::min() || value > Limits::max())
        return {.type = CellType::number, .value = value};
    return {.type = CellType::integer, .intValue = int(value)};
}

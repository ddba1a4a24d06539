// Writing numbers as texts. Everything goes through std::to_chars, which ignores the locale.

#include "editors/framework/drawing/numberLabels.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

constexpr int mostDecimals = 20;

template <typename Number, typename... Format>
juce::String print(Number number, Format... format)
{
    char text[400]; // the largest double, without an exponent
    return juce::String(text, size_t(std::to_chars(text, std::end(text), number, format...).ptr - text));
}

juce::String minutesText(double milliseconds)
{
    if (milliseconds <= -1) return "-" + minutesText(-milliseconds);
    const double minutes = std::trunc(milliseconds / 60000);
    juce::String text = print(minutes + 0.0, std::chars_format::fixed, 0);
    const int rest = std::isfinite(milliseconds) ? int(std::fmod(milliseconds, 60000)) : 0;
    if (rest / 1000 > 0) text << ":" << juce::String(rest / 1000).paddedLeft('0', 2);
    if (rest % 1000 > 0) text << ":" << juce::String(rest % 1000).paddedLeft('0', 3);
    return text;
}

}

juce::String numberText(double number)
{
    const juce::String text = print(number + 0.0, std::chars_format::general, 6); // the sum turns -0 into 0
    if (!text.containsChar('e')) return text;
    const juce::String fixed = print(number, std::chars_format::fixed, std::abs(number) > 1 ? 4 : 12);
    const juce::String trimmed = fixed.trimCharactersAtEnd("0").trimCharactersAtEnd(".");
    return trimmed == "-0" ? "0" : trimmed;
}

juce::String shortestText(double number)
{
    return print(number);
}

juce::String shortestText(float number)
{
    return print(number);
}

juce::String positionText(double number)
{
    return print(number, std::chars_format::general, 7);
}

juce::String positionText(double domain, double value)
{
    return positionText(domain) + " - " + positionText(value);
}

const char* nonFiniteText(double number)
{
    if (!std::isinf(number)) return "NaN";
    return number > 0 ? "inf" : "-inf";
}

juce::String truncateDecimals(const juce::String& number, int decimals, bool trimZeros)
{
    const int point = number.indexOfChar('.');
    if (point < 0) return number;
    if (decimals < 1) return number.substring(0, point);
    const juce::String cut = number.substring(0, point + 1 + decimals);
    return trimZeros ? cut.trimCharactersAtEnd("0") : cut;
}

juce::String valueLabel(double value, int decimals, double step)
{
    juce::String text = truncateDecimals(numberText(value), decimals, true);
    if (step > 0 && step < 1) {
        const int needed = std::min(int(std::ceil(-std::log10(step) - 1e-6)), mostDecimals);
        const juce::String exact = print(value, std::chars_format::fixed, needed);
        const juce::String trimmed = exact.trimCharactersAtEnd("0").trimCharactersAtEnd(".");
        if (trimmed.length() > text.length()) text = trimmed;
    }
    return text.containsAnyOf("123456789") ? text : "0";
}

juce::String exponentLabel(double value, double step)
{
    const double rounded = std::round(value / step) * step;
    const juce::String text = print(rounded, std::chars_format::scientific, 5);
    return text.upToFirstOccurrenceOf("e", false, false).trimCharactersAtEnd("0").trimCharactersAtEnd(".") +
           "e" + juce::String(text.fromFirstOccurrenceOf("e", false, false).getIntValue());
}

int getNumDecimals(double number)
{
    const juce::String fraction = numberText(number - std::trunc(number));
    for (int decimals = 4; decimals > 0; --decimals)
        if (decimals + 1 < fraction.length() && fraction[decimals + 1] != '0') return decimals;
    return 0;
}

juce::String formatDomainValue(double value, DomainUnit unit, int decimals)
{
    if (unit == DomainUnit::minutes) return minutesText(value);
    if (unit == DomainUnit::seconds) value /= 1000;
    return truncateDecimals(numberText(value), decimals < 0 ? getNumDecimals(value) : decimals, false);
}

// Conversions between the values of properties and what views and texts hold.

#include "editors/framework/properties/values.h"

#include "editors/framework/drawing/numberLabels.h"

#include <charconv>
#include <cmath>
#include <limits>

namespace {

template <typename Number>
std::optional<Number> wholeTextAs(std::string_view text)
{
    Number number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc{} || end != text.data() + text.size() || !std::isfinite(double(number))) return {};
    return number;
}

int saturated(double x)
{
    using Limits = std::numeric_limits<int>;
    return x == x ? int(std::clamp<double>(x, Limits::min(), Limits::max())) : 0;
}

template <typename T, typename Read>
std::vector<T> fromNumbers(EditorAtoms atoms, Read read)
{
    std::vector<T> list;
    for (const EditorAtom& atom : atoms)
        if (atom.isNumber()) list.push_back(std::invoke(read, atom));
    return list;
}

juce::StringArray splitAtBlanks(const juce::String& text)
{
    auto words = juce::StringArray::fromTokens(text, false);
    words.removeEmptyStrings();
    return words;
}

}

Values toValues(int number)
{
    return {number};
}

Values toValues(bool flag)
{
    return {int(flag)};
}

Values toValues(double number)
{
    return {number};
}

Values toValues(float number)
{
    return {wholeTextAs<double>(shortestText(number).toRawUTF8()).value_or(number)};
}

Values toValues(const char* word)
{
    return {word};
}

Values toValues(const juce::String& word)
{
    return {word};
}

Values toValues(juce::Colour colour)
{
    return {int(colour.getRed()), int(colour.getGreen()), int(colour.getBlue()),
            toValues(colour.getFloatAlpha())[0]};
}

Values toValues(ValueRange range)
{
    return {range.lower, range.upper};
}

Values toValues(const juce::StringArray& words)
{
    return Values(words.begin(), words.end());
}

Values toValues(Values values)
{
    return values;
}

bool beginsWithNumbers(EditorAtoms atoms, size_t count)
{
    return atoms.size() >= count && std::ranges::all_of(atoms.first(count), &EditorAtom::isNumber) &&
           areFinite(atoms.first(count));
}

bool beginsWithWord(EditorAtoms atoms)
{
    return !atoms.empty() && atoms[0].isText();
}

bool areFinite(EditorAtoms atoms)
{
    return std::ranges::all_of(atoms, [](const EditorAtom& atom) { return std::isfinite(atom.value); });
}

int integerOf(const EditorAtom& atom)
{
    return saturated(atom.number());
}

std::vector<int> integersOf(EditorAtoms atoms)
{
    return fromNumbers<int>(atoms, integerOf);
}

std::vector<double> numbersOf(EditorAtoms atoms)
{
    return fromNumbers<double>(atoms, &EditorAtom::number);
}

juce::StringArray wordsOf(EditorAtoms atoms)
{
    juce::StringArray words;
    for (const EditorAtom& atom : atoms)
        if (atom.isText()) words.add(atom.text);
    return words;
}

std::optional<juce::Colour> colourOf(EditorAtoms atoms, juce::Colour unknownName)
{
    if (atoms.size() == 1 && atoms[0].isText())
        return juce::Colours::findColourForName(atoms[0].text, unknownName);
    if (!beginsWithNumbers(atoms, 3)) return {};
    const double scale = atoms[0].isInt() ? 1 : 255;
    const auto part = [&](size_t i) {
        return juce::uint8(ValueRange{0, 255}.clamp(atoms[i].number() * scale));
    };
    const double alpha = beginsWithNumbers(atoms, 4) ? atoms[3].number() : 1;
    return juce::Colour(part(0), part(1), part(2)).withAlpha(float(ValueRange{0, 1}.clamp(alpha)));
}

std::optional<int> Words::numberOf(const juce::String& name) const
{
    const juce::StringArray all = splitAtBlanks(names);
    for (int number = all.size() - 1; number >= 0; number--)
        if (all[number] == name) return number;
    return other;
}

juce::String Words::nameOf(int number) const
{
    return splitAtBlanks(names)[number];
}

juce::String textOf(EditorAtoms atoms)
{
    juce::StringArray words;
    for (const EditorAtom& atom : atoms) {
        if (atom.isInt())
            words.add(juce::String(atom.integer));
        else
            words.add(atom.isFloat() ? shortestText(atom.value) : atom.text);
    }
    return words.joinIntoString(" ");
}

Values valuesOfText(const juce::String& text)
{
    Values values;
    for (const juce::String& word : splitAtBlanks(text)) {
        if (const auto integer = wholeTextAs<int>(word.toRawUTF8()))
            values.emplace_back(*integer);
        else if (const auto real = wholeTextAs<double>(word.toRawUTF8()))
            values.emplace_back(*real);
        else
            values.emplace_back(word);
    }
    return values;
}

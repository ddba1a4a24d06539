// The keys of the text field, and its undo.

#include "editors/framework/editing/typedText.h"

#include <gtest/gtest.h>
#include <map>
#include <sstream>

namespace {

using Key = juce::KeyPress;
using Held = juce::ModifierKeys;

/** A key's name or character, after "+" for shift and "^" for command. */
Key keyOf(std::string word)
{
    const std::map<std::string, int> named{{"left", Key::leftKey},     {"right", Key::rightKey},
                                           {"up", Key::upKey},         {"home", Key::homeKey},
                                           {"end", Key::endKey},       {"back", Key::backspaceKey},
                                           {"delete", Key::deleteKey}, {"tab", Key::tabKey}};
    int held = 0;
    for (; word[0] == '+' || word[0] == '^'; word.erase(0, 1))
        held |= word[0] == '+' ? Held::shiftModifier : Held::commandModifier;
    return named.contains(word) ? Key(named.at(word), held, 0)
                                : Key(word[0], held, juce::juce_wchar(word[0]));
}

/** The text with "|" for the caret, or with brackets around the selection. */
std::string pictureOf(const TypedText& typed)
{
    const auto [start, end] = typed.getSelection();
    const juce::String text = typed.getText();
    const juce::String middle = start == end ? "|" : "[" + text.substring(start, end) + "]";
    return (text.substring(0, start) + middle + text.substring(end)).toStdString();
}

}

TEST(TypedText, KeysMoveSelectChangeAndUndo)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"ab", "left up left", "|ab"},
        {"ab", "right tab x", "abx|"},
        {"abc", "home right +end", "a[bc]"},
        {"abc", "left +left +right +right", "ab[c]"},
        {"one, two", "^left", "one, |two"},
        {"one, two", "^left ^left", "one|, two"},
        {"one  two", "home +^right", "[one  ]two"},
        {"one two", "^back", "one |"},
        {"one two", "^left +end ^back", "one |"},
        {"abc", "back home back delete end delete", "b|"},
        {"abc", "^a x", "x|"},
        {"äö", "left back", "|ö"},
        {"", "a b c ^z", "|"},
        {"", "a b pause c ^z", "ab|"},
        {"", "a b left c ^z", "a|b"},
        {"", "a b back c ^z ^z ^y", "ac|"},
        {"", "a ^z b ^y", "b|"},
        {"old", "^a n ^z", "|old"},
    };
    for (const auto& [text, keys, expected] : cases) {
        TypedText typed;
        typed.setText(juce::String::fromUTF8(text));
        double time = 0;
        std::istringstream words(keys);
        for (std::string word; words >> word; time += 150)
            if (word != "pause") typed.applyKey(keyOf(word), time);
        EXPECT_EQ(pictureOf(typed), expected) << text << ": " << keys;
    }
}

// What the keys do to a typed text. Such texts are short, so each step of undo simply keeps the whole text.

#include "editors/framework/editing/typedText.h"

namespace {

using Key = juce::KeyPress;

constexpr double longestPause = 200; // ms
constexpr int longestWord = 512;
constexpr size_t leastSteps = 30; // of undo, however long the text is
constexpr int mostKept = 30000;   // characters in all further steps

/** The system's clipboard belongs to the display. Without one, the process has its own. */
struct Clipboard
{
    static bool hasDisplay() { return !juce::Desktop::getInstance().isHeadless(); }
    static juce::String get() { return hasDisplay() ? juce::SystemClipboard::getTextFromClipboard() : own; }
    static void set(const juce::String& text)
    {
        own = text;
        if (hasDisplay()) juce::SystemClipboard::copyTextToClipboard(text);
    }

    static inline juce::String own;
};

enum class Category
{
    space,
    word,
    other
};

Category categoryOf(juce::juce_wchar character)
{
    if (juce::CharacterFunctions::isWhitespace(character)) return Category::space;
    return juce::CharacterFunctions::isLetterOrDigit(character) ? Category::word : Category::other;
}

/** The category of the character that a step forwards (1) or backwards (-1) would pass. */
Category categoryAhead(const juce::String& text, int position, int direction)
{
    const int index = direction > 0 ? position : position - 1;
    return index >= 0 && index < text.length() ? categoryOf(text[index]) : Category::space;
}

int skip(const juce::String& text, int position, int direction, Category category)
{
    const int end = direction > 0 ? text.length() : 0;
    while (position != end && categoryAhead(text, position, direction) == category) position += direction;
    return position;
}

bool asksForWords(const Key& key)
{
    return key.getModifiers().isCtrlDown() || key.getModifiers().isAltDown();
}

}

void TypedText::setText(const juce::String& text)
{
    if (text == now.text) return;
    const int caret = now.caret < now.text.length() ? now.caret : text.length();
    past.clear();
    future.clear();
    now = {};
    now.text = text;
    refreshLooks();
    moveCaret(caret, false);
}

void TypedText::moveCaret(int position, bool extend)
{
    now.caret = std::clamp(position, 0, now.text.length());
    if (!extend) now.anchor = now.caret;
    continuesStep = false;
}

void TypedText::selectAll()
{
    moveCaret(now.text.length(), false);
    moveCaret(0, true);
}

void TypedText::selectWordAt(int position)
{
    position = std::clamp(position, 0, now.text.length());
    moveCaret(skip(now.text, position, 1, Category::word), false);
    moveCaret(skip(now.text, position, -1, Category::word), true);
}

/** Forwards to the start of the next word, backwards to the start of this one. */
int TypedText::findWordBreak(int direction) const
{
    int position = skip(now.text, now.caret, direction, Category::space);
    position = skip(now.text, position, direction, categoryAhead(now.text, position, direction));
    if (direction > 0) position = skip(now.text, position, direction, Category::space);
    return std::clamp(position, now.caret - longestWord, now.caret + longestWord);
}

bool TypedText::applyKey(const Key& key, double time)
{
    if (applyMove(key) || applyCommand(key)) {
        continuesStep = false;
        return true;
    }
    if (time - std::exchange(lastTyped, time) > longestPause) continuesStep = false;
    return applyTyping(key);
}

bool TypedText::applyMove(const Key& key)
{
    const bool back = key.isKeyCode(Key::leftKey) || key.isKeyCode(Key::upKey);
    const bool extend = key.getModifiers().isShiftDown();
    if (back || key.isKeyCode(Key::rightKey) || key.isKeyCode(Key::downKey)) {
        const int direction = back ? -1 : 1;
        moveCaret(asksForWords(key) ? findWordBreak(direction) : now.caret + direction, extend);
    } else if (key.isKeyCode(Key::homeKey) || key.isKeyCode(Key::endKey)) {
        moveCaret(key.isKeyCode(Key::homeKey) ? 0 : now.text.length(), extend);
    } else {
        return false;
    }
    return true;
}

bool TypedText::applyCommand(const Key& key)
{
    const juce::ModifierKeys held = key.getModifiers();
    int letter = held.isCommandDown() && !held.isAltDown() ? key.getKeyCode() : 0;
    if (key.isKeyCode(Key::insertKey)) letter = held.isCtrlDown() ? 'c' : held.isShiftDown() ? 'v' : 0;
    if (std::ranges::count(std::string_view("cxvzya"), letter) == 0) return false;

    if (letter == 'c') copy();
    if (letter == 'x') cut();
    if (letter == 'v') paste();
    if (letter == 'z') step(past, future);
    if (letter == 'y') step(future, past);
    if (letter == 'a') selectAll();
    return true;
}

bool TypedText::applyTyping(const Key& key)
{
    const bool backwards = key.isKeyCode(Key::backspaceKey);
    if (backwards || key.isKeyCode(Key::deleteKey)) {
        if (!backwards && key.getModifiers().isShiftDown()) copy();
        if (now.anchor == now.caret)
            now.anchor = backwards && asksForWords(key)
                             ? findWordBreak(-1)
                             : std::clamp(now.caret + (backwards ? -1 : 1), 0, now.text.length());
        replaceSelection({});
        return true;
    }
    // Command alone makes commands of the application; with alt, some keyboards make characters.
    const bool isCommand = key.getModifiers().isCommandDown() && !key.getModifiers().isAltDown();
    if (isCommand || key.getTextCharacter() < ' ') return false;
    replaceSelection(juce::String::charToString(key.getTextCharacter()));
    return true;
}

void TypedText::replaceSelection(const juce::String& text)
{
    const Interval<int> selection = getSelection();
    if (text.isEmpty() && selection.extent() == 0) return;
    if (!std::exchange(continuesStep, true)) {
        past.push_back(now);
        forgetOldSteps();
    }
    future.clear();
    const juce::String added = hasLines ? text.replace("\r\n", "\n") : text.replaceCharacters("\r\n", "  ");
    now.text = now.text.replaceSection(selection.lower, selection.extent(), added);
    now.looks.replace(selection, added.length(), look);
    now.caret = now.anchor = selection.lower + added.length();
}

void TypedText::forgetOldSteps()
{
    int kept = 0;
    for (size_t i = past.size(); i-- > 0;) {
        kept += past[i].text.length();
        if (kept <= mostKept || past.size() - i <= leastSteps) continue;
        past.erase(past.begin(), past.begin() + std::ptrdiff_t(i) + 1);
        return;
    }
}

void TypedText::insert(const juce::String& text)
{
    continuesStep = false;
    replaceSelection(text);
    continuesStep = false;
}

void TypedText::cut()
{
    copy();
    insert({});
}

void TypedText::copy() const
{
    if (const juce::String text = getSelectedText(); text.isNotEmpty()) Clipboard::set(text);
}

void TypedText::paste()
{
    if (const juce::String text = Clipboard::get(); text.isNotEmpty()) insert(text);
}

void TypedText::step(std::vector<State>& from, std::vector<State>& to)
{
    if (from.empty()) return;
    to.push_back(std::exchange(now, from.back()));
    from.pop_back();
    now.anchor = now.caret;
}

// Painting the field, and what the mouse and the keys do in it. The text scrolls sideways so that the caret
// stays in sight.
#include "editors/widgets/textField.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

using Colours = juce::TextEditor;

constexpr int blinkInterval = 380; // ms
constexpr int indent = 5;          // with the border
constexpr int rightMargin = 13;

}

int EditorTextField::getXOf(int position) const
{
    return indent + font.getStringWidth(getText().substring(0, position)) - scroll;
}

int EditorTextField::getPositionAt(int x) const
{
    int position = 0;
    while (position < getText().length() && getXOf(position) + getXOf(position + 1) < 2 * x) ++position;
    return position;
}

void EditorTextField::paint(juce::Graphics& g)
{
    const int height = juce::roundToInt(font.getHeight()), top = (getHeight() - height) / 2;
    const auto drawText = [&](int colour) {
        g.setColour(findColour(colour));
        g.drawSingleLineText(getText(), getXOf(0), top + juce::roundToInt(font.getAscent()));
    };
    g.fillAll(findColour(Colours::backgroundColourId));
    g.setFont(font);
    drawText(Colours::textColourId);

    const auto [start, end] = typed.getSelection();
    if (const juce::Graphics::ScopedSaveState saved(g);
        g.reduceClipRegion(getXOf(start), top, getXOf(end) - getXOf(start), height)) {
        g.fillAll(findColour(Colours::highlightColourId).withAlpha(1.f));
        drawText(Colours::highlightedTextColourId);
    }
    g.setColour(findColour(juce::CaretComponent::caretColourId));
    if (caretOn) g.fillRect(getXOf(typed.getCaretPosition()), top, 2, height);

    g.setColour(findColour(Colours::focusedOutlineColourId));
    g.drawRect(getLocalBounds(), 2);
    const juce::Colour shadow = findColour(Colours::shadowColourId).withMultipliedAlpha(0.75f);
    juce::LookAndFeel_V2::drawBevel(g, 0, 0, getWidth(), getHeight() + 2, 4, shadow, shadow);
}

bool EditorTextField::keyPressed(const juce::KeyPress& key)
{
    const juce::String before = getText();
    if (key.isKeyCode(juce::KeyPress::returnKey)) {
        onReturnKey();
        return true;
    }
    if (key.isKeyCode(juce::KeyPress::escapeKey))
        typed.moveCaret(typed.getCaretPosition(), false);
    else if (!typed.applyKey(key, EditorTimer::now()))
        return false;
    showCaret();
    if (getText() != before) onTextChanged();
    return true;
}

void EditorTextField::showCaret()
{
    const int x = getXOf(typed.getCaretPosition()), right = getWidth() - rightMargin;
    if (x < std::max(1, getWidth() / 20)) scroll += x - getWidth() / 5;
    if (x > right) scroll += x - right + 10;
    scroll =
        Interval<int>{0, indent + font.getStringWidth(getText()) + rightMargin - getWidth()}.clamp(scroll);
    caretOn = true;
    caretTimer.startTimer(blinkInterval);
}

void EditorTextField::blink()
{
    caretOn = !caretOn;
    wasFocused |= caretOn;
    listener.editorCommand(EditorCommand::refresh);
}

void EditorTextField::focusGained(FocusChangeType)
{
    typed.selectAll();
    showCaret();
}

void EditorTextField::focusLost(FocusChangeType)
{
    wasFocused = caretOn = false;
    caretTimer.stopTimer();
}

void EditorTextField::mouseEnter(const juce::MouseEvent&)
{
    listener.setMouseCursor(juce::MouseCursor::IBeamCursor);
}

void EditorTextField::mouseExit(const juce::MouseEvent&)
{
    listener.setMouseCursor(juce::MouseCursor::NormalCursor);
}

void EditorTextField::placeCaret(int x, bool extend)
{
    if (!wasFocused) return;
    typed.moveCaret(getPositionAt(x), extend);
    showCaret();
}

void EditorTextField::mouseDown(const juce::MouseEvent& event)
{
    placeCaret(event.x, event.mods.isShiftDown());
}

void EditorTextField::mouseDrag(const juce::MouseEvent& event)
{
    placeCaret(event.x, true);
}

void EditorTextField::mouseUp(const juce::MouseEvent&)
{
    wasFocused = isVisible();
}

void EditorTextField::mouseDoubleClick(const juce::MouseEvent& event)
{
    typed.selectWordAt(getPositionAt(event.x));
    needsRedraw = true;
}

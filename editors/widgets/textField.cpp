// Painting the field, and what the mouse and the keys do in it. The text scrolls so that the caret stays in
// sight.
#include "editors/widgets/textField.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

using Colours = juce::TextEditor;
using Key = juce::KeyPress;

constexpr int blinkInterval = 380; // ms
constexpr int barThickness = 10;
constexpr int horizontalStep = 16;

}

EditorTextField::EditorTextField(WexaEditorListener& owner) : owner(owner)
{
    // Both bars begin hidden. `scrollTo` alone turns them visible or hidden, and `getTextArea`
    // reads that state to know how much room the text has.
    addChildComponent(horizontalBar);
    addChildComponent(verticalBar);
}

// The checker stops the round once a listener has deleted this field. Nothing here may touch a
// member after the call, so callers tell as their last step or merely return a value afterwards.
void EditorTextField::tell(void (Listener::*operation)(EditorTextField&))
{
    listeners.callChecked(BailOutChecker(this), [&](Listener& listener) { (listener.*operation)(*this); });
}

// The text

TextLook EditorTextField::getLook() const
{
    return {font, findColour(Colours::textColourId)};
}

/** Unless the action answers false, shows the caret, and tells of a changed text. */
bool EditorTextField::edit(const std::function<bool()>& action)
{
    const juce::String before = getText();
    // The look is handed over before the action runs, so that whatever the action types gets the
    // present colour and font.
    typed.look = getLook();
    if (!action()) return false;
    // The caret is shown before anyone is told, because a listener may delete the field. Only the
    // texts are compared: moving the caret tells nobody, nor does replacing a selection by the
    // same characters.
    showCaret();
    if (getText() != before) tell(&Listener::editorTextFieldTextChanged);
    return true;
}

juce::String EditorTextField::getTextInRange(Interval<int> range) const
{
    return getText().substring(range.lower, range.upper);
}

// Goes past `edit`, which is why no listener hears of it. The old offset is asked for again
// because a shorter text may not reach that far; `scrollTo` then limits it.
void EditorTextField::setText(const juce::String& text)
{
    typed.look = getLook();
    typed.setText(text);
    scrollTo(scroll);
}

void EditorTextField::insertTextAtCaret(const juce::String& text)
{
    edit([&] {
        typed.insert(text);
        return true;
    });
}

void EditorTextField::cut()
{
    edit([&] {
        typed.cut();
        return true;
    });
}

void EditorTextField::paste()
{
    edit([&] {
        typed.paste();
        return true;
    });
}

void EditorTextField::setCaretPosition(int position)
{
    edit([&] {
        typed.moveCaret(position, false);
        return true;
    });
}

// The first move drops the old selection and sets its fixed end, the second extends to the other
// end. The caret therefore stands at `upper` afterwards.
void EditorTextField::setHighlightedRegion(Interval<int> region)
{
    edit([&] {
        typed.moveCaret(region.lower, false);
        typed.moveCaret(region.upper, true);
        return true;
    });
}

// The look

void EditorTextField::setFont(const juce::Font& newFont)
{
    // Characters typed earlier keep their look. The new font serves the hint, empty lines and what
    // is typed later.
    font = newFont;
    scrollTo(scroll);
}

void EditorTextField::applyFontToAllText(const juce::Font& newFont)
{
    font = newFont;
    // The new look has to be in place before `refreshLooks`, which is given no look of its own.
    typed.look = getLook();
    typed.refreshLooks();
    scrollTo(scroll);
}

void EditorTextField::setTextToShowWhenEmpty(const juce::String& text, juce::Colour colour)
{
    hint = text;
    hintColour = colour;
    needsRedraw = true;
}

void EditorTextField::setIndents(int left, int top)
{
    indents = {left, top};
    scrollTo(scroll);
}

void EditorTextField::setMultiLine(bool hasLines, bool wraps)
{
    typed.hasLines = hasLines;
    wrapsWords = hasLines && wraps;
    // Offsets into the old lines mean nothing once the text is broken differently, so the view
    // returns to the start.
    scrollTo({});
}

void EditorTextField::setCaretVisible(bool on)
{
    hasCaret = on;
    needsRedraw = true;
}

void EditorTextField::setScrollbarsShown(bool on)
{
    hasScrollBars = on;
    scrollTo(scroll);
}

// Where the text lies

juce::Rectangle<int> EditorTextField::getTextArea() const
{
    return getLocalBounds()
        .withTrimmedRight(verticalBar.isVisible() ? barThickness : 0)
        .withTrimmedBottom(horizontalBar.isVisible() ? barThickness : 0);
}

const TextLines& EditorTextField::getLines() const
{
    // The indent counts fully on the left and by half on the right. A field 200 wide without bars
    // leaves 200 - 4 for the border - 4 - 2 = 190 pixels; a vertical bar makes that 180.
    const int width = getBorder().subtractedFrom(getTextArea()).getWidth() - indents.x - indents.x / 2;
    const TextLines::Source source{getText(), typed.getLooks(), font, wrapsWords ? width : TextLines::endless,
                                   typed.hasLines};
    // Lines are built anew only when something they depend on differs. The answer refers to this
    // one stored object, so don't use it beyond an edit or a `scrollTo`, after which the next call
    // may replace it.
    if (!lastLines || lastLines->getSource() != source) lastLines.emplace(source);
    return *lastLines;
}

/** The upper left corner of the text. A single line stands in the middle of the field's height. */
juce::Point<int> EditorTextField::getOrigin(const TextLines& lines) const
{
    const int top = isMultiLine() ? getBorder().getTop() + indents.y : (getHeight() - lines.getHeight()) / 2;
    return Pixel(getBorder().getLeft() + indents.x, top) - scroll;
}

int EditorTextField::getPositionAt(Pixel pixel) const
{
    const TextLines& lines = getLines();
    return lines.getPositionAt(pixel - getOrigin(lines));
}

/** The text and what is kept free around it, in a field that is to be scrolled. */
juce::Point<int> EditorTextField::getScrolledSize() const
{
    // With the first indents, a wrapped line that fills its 190 pixels needs 190 + 4 + 4 + 2 =
    // 200, just the width of the field, and so calls for no horizontal bar.
    const int width = getLines().getWidth() + indents.x + getBorder().getLeftAndRight() + getCaretRoom();
    return {width, isMultiLine() ? getTextHeight() + 2 : 0};
}

/** Scrolls as far as there is text, and decides which scroll bars there are. */
void EditorTextField::scrollTo(Pixel wanted)
{
    const bool mayHaveBars = isMultiLine() && hasScrollBars;
    // The vertical bar is settled first because it takes width away: the wrapping and the test for
    // the horizontal bar must already see the narrower area.
    verticalBar.setVisible(mayHaveBars && getScrolledSize().y > getHeight());
    horizontalBar.setVisible(mayHaveBars && getScrolledSize().x > getTextArea().getWidth());

    // Measured again, as the bars may have changed the wrapping. Text 300 wide in an area of 200
    // can scroll from 0 to 100, so a wish for 130 gives 100; text that fits gives 0.
    const Pixel size = getScrolledSize();
    const juce::Rectangle<int> area = getTextArea();
    scroll = {Interval<int>{0, std::max(size.x - area.getWidth(), 0)}.clamp(wanted.x),
              Interval<int>{0, std::max(size.y - area.getHeight(), 0)}.clamp(wanted.y)};
    needsRedraw = true;

    // The bars get the limited offset, whoever asked for the scrolling. When a bar is moved, its
    // callback comes back to this method with the new start.
    horizontalBar.setBounds(0, area.getBottom(), area.getWidth(), barThickness);
    horizontalBar.setRange({0, double(size.x)}, area.getWidth(), horizontalStep);
    horizontalBar.setCurrentRangeStart(scroll.x);
    verticalBar.setBounds(area.getRight(), 0, barThickness, area.getHeight());
    verticalBar.setRange({0, double(size.y)}, area.getHeight(), font.getHeight());
    verticalBar.setCurrentRangeStart(scroll.y);
}

void EditorTextField::showCaret()
{
    const TextLines& lines = getLines();
    // The area is relative to the field, with the present scroll already taken off. It is a copy,
    // so it outlasts the lines that `scrollTo` may replace.
    const juce::Rectangle<int> caret = lines.getCaretArea(getCaretPosition()) + getOrigin(lines);
    const int right = getTextArea().getWidth() - getBorder().getRight() - getCaretRoom();
    const int step = getWidth() / 5;
    Pixel wanted = scroll;
    // Near the left edge the caret is brought to a fifth of the width. In a field 200 wide, a
    // caret at 3 asks for 37 pixels less scroll and lands at 40, unless the text begins sooner;
    // `scrollTo` cuts off a negative wish.
    if (caret.getX() < std::max(1, getWidth() / 20)) wanted.x += caret.getX() - step;
    if (caret.getX() > right) wanted.x += caret.getX() - right + (isMultiLine() ? step : 10);
    wanted.y += std::min(caret.getY() - indents.y, 0);
    wanted.y += std::max(caret.getBottom() + 2 - getTextArea().getHeight(), 0);
    // Even a field that doesn't follow its caret passes through here, so that an edit updates the
    // bars and limits the old offset.
    scrollTo(scrollsToCaret ? wanted : scroll);
    caretOn = hasCaret;
    caretTimer.startTimer(blinkInterval);
}

// Painting

void EditorTextField::paint(juce::Graphics& g)
{
    const TextLines& lines = getLines();
    const Pixel origin = getOrigin(lines);
    g.fillAll(findColour(Colours::backgroundColourId));
    lines.draw(g, origin);
    // The hint isn't part of the text: it goes as soon as one character is there, and `getText`
    // never returns it.
    if (isEmpty()) {
        g.setFont(font);
        g.setColour(hintColour);
        g.drawText(hint, getBorder().subtractedFrom(getLocalBounds()).withTrimmedLeft(indents.x),
                   isMultiLine() ? juce::Justification::centred : juce::Justification::centredLeft);
    }

    const juce::Colour selected = findColour(Colours::highlightedTextColourId);
    // Selected parts are painted a second time over the finished text, each clipped to its area,
    // so a letter that reaches over the edge changes colour exactly there. The fill must be
    // opaque, or the first drawing would show through.
    for (const juce::Rectangle<int>& area : lines.getAreasOf(typed.getSelection())) {
        const juce::Graphics::ScopedSaveState saved(g);
        if (!g.reduceClipRegion(area + origin)) continue;
        g.fillAll(findColour(Colours::highlightColourId).withAlpha(1.f));
        lines.draw(g, origin, &selected);
    }
    g.setColour(findColour(juce::CaretComponent::caretColourId));
    // The caret area has no width of its own, so it gets 2 pixels here.
    if (caretOn) g.fillRect((lines.getCaretArea(getCaretPosition()) + origin).withWidth(2));

    g.setColour(findColour(Colours::focusedOutlineColourId));
    g.drawRect(getLocalBounds(), 2);
    const juce::Colour shadow = findColour(Colours::shadowColourId).withMultipliedAlpha(0.75f);
    juce::LookAndFeel_V2::drawBevel(g, 0, 0, getWidth(), getHeight() + 2, 4, shadow, shadow);
}

void EditorTextField::blink()
{
    caretOn = hasCaret && !caretOn;
    // Focus that came without a click counts as settled once the caret lights up again, two ticks
    // or about 760 ms later. From then on a click places the caret instead of leaving everything
    // selected.
    wasFocused |= caretOn;
    owner.editorCommand(EditorCommand::refresh);
}

// Keys

bool EditorTextField::keyPressed(const Key& key)
{
    const bool isReturn = key.isKeyCode(Key::returnKey);
    if (isReturn && !returnStartsLine) {
        tell(&Listener::editorTextFieldReturnKeyPressed);
    } else if (key.isKeyCode(Key::escapeKey)) {
        // Moving the caret to where it stands drops the selection.
        setCaretPosition(getCaretPosition());
        tell(&Listener::editorTextFieldEscapeKeyPressed);
    } else if (isReturn || (tabIsTyped && key.isKeyCode(Key::tabKey))) {
        insertTextAtCaret(isReturn ? "\n" : "\t");
    } else {
        // Line movement is tried first, so that several lines get the arrow keys before `applyKey`
        // does. If neither takes the key, the answer is false.
        return edit([&] { return moveToLine(key) || typed.applyKey(key, EditorTimer::now()); });
    }
    return true;
}

/** Handles the keys that only fields of several lines have: to another line, and to the ends of the present
    line. */
bool EditorTextField::moveToLine(const Key& key)
{
    const juce::ModifierKeys held = key.getModifiers();
    const int code = key.getKeyCode(), page = getTextArea().getHeight();
    const bool toEnd = code == Key::endKey;
    if (!isMultiLine()) return false;

    const TextLines& lines = getLines();
    const juce::Rectangle<int> caret = lines.getCaretArea(getCaretPosition());
    int position = 0;
    if (code == Key::upKey || code == Key::pageUpKey)
        position = lines.getPositionAt({caret.getX(), caret.getY() - (code == Key::upKey ? 1 : page)});
    else if (code == Key::downKey || code == Key::pageDownKey)
        position = lines.getPositionAt({caret.getX(), caret.getBottom() + (code == Key::downKey ? 0 : page)});
    else if ((toEnd || code == Key::homeKey) && !held.isCtrlDown() && !held.isAltDown())
        position = toEnd ? lines.getLineAround(getCaretPosition()).upper
                         : lines.getLineAround(getCaretPosition()).lower;
    else
        return false;
    typed.moveCaret(position, held.isShiftDown());
    return true;
}

void EditorTextField::focusGained(FocusChangeType)
{
    if (selectsAllWhenFocused) typed.selectAll();
    showCaret();
}

void EditorTextField::focusLost(FocusChangeType)
{
    // Cleared so that the first click after the next focus again keeps the selection. Listeners
    // are told last, since they may delete the field.
    wasFocused = caretOn = false;
    caretTimer.stopTimer();
    typed.endStep();
    needsRedraw = true;
    tell(&Listener::editorTextFieldFocusLost);
}

// The mouse

void EditorTextField::mouseEnter(const juce::MouseEvent&)
{
    owner.setMouseCursor(juce::MouseCursor::IBeamCursor);
}

void EditorTextField::mouseExit(const juce::MouseEvent&)
{
    owner.setMouseCursor(juce::MouseCursor::NormalCursor);
}

/** The first click leaves everything selected that the focus has selected. */
void EditorTextField::placeCaret(Pixel pixel, bool extend)
{
    // Drags come through here too, so the small movements of that first click don't spoil the
    // selection either.
    if (selectsAllWhenFocused && !wasFocused) return;
    typed.moveCaret(getPositionAt(pixel), extend);
    showCaret();
}

void EditorTextField::mouseDown(const juce::MouseEvent& event)
{
    placeCaret(event.getPosition(), event.mods.isShiftDown());
}

void EditorTextField::mouseDrag(const juce::MouseEvent& event)
{
    placeCaret(event.getPosition(), true);
}

void EditorTextField::mouseUp(const juce::MouseEvent&)
{
    // From the second click on the caret can be placed. A field that was hidden during the click
    // starts afresh.
    wasFocused = isVisible();
}

void EditorTextField::mouseDoubleClick(const juce::MouseEvent& event)
{
    typed.selectWordAt(getPositionAt(event.getPosition()));
    needsRedraw = true;
}

void EditorTextField::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (!isMultiLine()) return WexaComponent::mouseWheelMove(event, wheel);
    horizontalBar.mouseWheelMove(event, wheel);
    verticalBar.mouseWheelMove(event, wheel);
}

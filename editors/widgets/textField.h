// A field in which text is typed, for views that edit their data in place: one line, unless `setMultiLine`
// says otherwise.
//
// Off screen JUCE knows no focus, so the owner calls `focusGained` and `focusLost` itself. Colours are set by
// the colour ids of `juce::TextEditor`; what is typed from now on gets the present text colour and font.
#pragma once

#include "editors/framework/editing/typedText.h"
#include "editors/framework/editor/timer.h"
#include "editors/widgets/textLines.h"
#include "editors/widgets/viewScrollBar.h"

#include <optional>

class EditorTextField;
class WexaEditorListener;

/** Each call comes at once, while the key or the edit is still being handled. */
class EditorTextFieldListener
{
public:
    virtual ~EditorTextFieldListener() = default;

    virtual void editorTextFieldTextChanged(EditorTextField&) {}
    virtual void editorTextFieldReturnKeyPressed(EditorTextField&) {}
    virtual void editorTextFieldEscapeKeyPressed(EditorTextField&) {}
    virtual void editorTextFieldFocusLost(EditorTextField&) {}
};

class EditorTextField : public WexaComponent
{
public:
    explicit EditorTextField(WexaEditorListener& owner);

    /** The listener that was added last is called first. None is called any more once the field is
        deleted. */
    void addListener(EditorTextFieldListener* listener) { listeners.add(listener); }
    void removeListener(EditorTextFieldListener* listener) { listeners.remove(listener); }

    // The text. Places count characters.
    const juce::String& getText() const { return typed.getText(); }
    juce::String getTextInRange(Interval<int>) const;
    int getTotalNumChars() const { return getText().length(); }
    bool isEmpty() const { return getText().isEmpty(); }
    /** Sets the text without calling a listener. It can't be undone. */
    void setText(const juce::String&);
    void clear() { setText({}); }
    /** Replaces what is selected. */
    void insertTextAtCaret(const juce::String&);

    // The caret, the selection and the clipboard.
    int getCaretPosition() const { return typed.getCaretPosition(); }
    void setCaretPosition(int);
    void setHighlightedRegion(Interval<int>);
    juce::String getHighlightedText() const { return typed.getSelectedText(); }
    void cut();
    void copy() const { typed.copy(); }
    void paste();

    // The look.
    const juce::Font& getFont() const { return font; }
    void setFont(const juce::Font&);
    /** Gives all of the text this font and the present text colour. */
    void applyFontToAllText(const juce::Font&);
    void setTextToShowWhenEmpty(const juce::String&, juce::Colour);
    juce::BorderSize<int> getBorder() const { return {1, 1, 1, 3}; }
    /** Sets the space between the border and the text, which is 4 pixels at first. */
    void setIndents(int left, int top);
    int getTextWidth() const { return getLines().getWidth() + indents.x + 1; }
    int getTextHeight() const { return getLines().getHeight() + indents.y + 1; }

    // What it does with lines and keys.
    void setMultiLine(bool hasLines, bool wrapsWords = true);
    bool isMultiLine() const { return typed.hasLines; }
    void setReturnKeyStartsNewLine(bool on) { returnStartsLine = on; }
    void setTabKeyUsedAsCharacter(bool on) { tabIsTyped = on; }
    void setSelectAllWhenFocused(bool on) { selectsAllWhenFocused = on; }
    void setScrollToShowCursor(bool on) { scrollsToCaret = on; }
    void setCaretVisible(bool);
    /** Only a field of several lines has scroll bars, where the text is larger than the field. */
    void setScrollbarsShown(bool);

    void paint(juce::Graphics&) override;
    void resized() override { scrollTo(scroll); }
    bool keyPressed(const juce::KeyPress&) override;
    void focusGained(FocusChangeType) override;
    void focusLost(FocusChangeType) override;
    void mouseEnter(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    using Listener = EditorTextFieldListener;
    using Pixel = juce::Point<int>;

    void tell(void (Listener::*operation)(EditorTextField&));
    bool edit(const std::function<bool()>& action);
    TextLook getLook() const;
    /** They hold until the next change of the text, its look or its width. */
    const TextLines& getLines() const;
    /** The part of the field that isn't covered by scroll bars. */
    juce::Rectangle<int> getTextArea() const;
    /** What is kept free behind a line, for the caret. */
    int getCaretRoom() const { return wrapsWords ? 2 : 10; }
    Pixel getScrolledSize() const;
    Pixel getOrigin(const TextLines&) const;
    int getPositionAt(Pixel) const;
    bool moveToLine(const juce::KeyPress&);
    void placeCaret(Pixel, bool extend);
    void showCaret();
    void scrollTo(Pixel);
    void blink();

    WexaEditorListener& owner;
    juce::ListenerList<Listener> listeners;
    TypedText typed;
    juce::Font font{14};
    juce::String hint;
    juce::Colour hintColour;
    Pixel indents{4, 4};

    bool wrapsWords = false;
    bool returnStartsLine = false;
    bool tabIsTyped = false;
    bool selectsAllWhenFocused = false;
    bool scrollsToCaret = true;
    bool hasCaret = true;
    bool hasScrollBars = true;

    mutable std::optional<TextLines> lastLines;
    Pixel scroll; // pixels of the text that lie left of the field, and above it
    ViewScrollBar horizontalBar{false, [this] { scrollTo({int(horizontalBar.getStart()), scroll.y}); }};
    ViewScrollBar verticalBar{true, [this] { scrollTo({scroll.x, int(verticalBar.getStart())}); }};
    bool wasFocused = false;
    bool caretOn = false;
    EditorTimer caretTimer{[this] { blink(); }};
};

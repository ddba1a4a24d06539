// A field in which one line of text is typed, for views that edit their data in place.
//
// Off screen JUCE knows no focus, so the owner calls `focusGained` and `focusLost` itself. With the focus all
// of the text is selected, and the first click leaves it so. Colours are set by the colour ids of
// `juce::TextEditor`.
#pragma once

#include "editors/framework/editing/typedText.h"
#include "editors/framework/editor/timer.h"
#include "editors/framework/interfaces/component.h"

class WexaEditorListener;

class EditorTextField : public WexaComponent
{
public:
    explicit EditorTextField(WexaEditorListener& listener) : listener(listener) {}

    const juce::String& getText() const { return typed.getText(); }
    /** Sets the text without calling a listener. */
    void setText(const juce::String& text) { typed.setText(text); }

    void paint(juce::Graphics&) override;
    bool keyPressed(const juce::KeyPress&) override;
    void focusGained(FocusChangeType) override;
    void focusLost(FocusChangeType) override;
    void mouseEnter(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;

    juce::Font font{14};
    std::function<void()> onTextChanged = [] {};
    std::function<void()> onReturnKey = [] {};

private:
    int getXOf(int position) const;
    int getPositionAt(int x) const;
    void placeCaret(int x, bool extend);
    void showCaret();
    void blink();

    WexaEditorListener& listener;
    TypedText typed;
    int scroll = 0; // pixels of the text that lie left of the field
    bool wasFocused = false;
    bool caretOn = false;
    EditorTimer caretTimer{[this] { blink(); }};
};

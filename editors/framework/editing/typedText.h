// A text as it is being typed: its caret, its selection, the keys that change them, and undo. Where its lines
// lie is the text field's business, and so are the keys that go from line to line.
//
// Places count characters. The selection reaches from an anchor to the caret. Characters and deletions that follow
// each other without a pause are undone together.
#pragma once

#include "editors/framework/editing/textLooks.h"

class TypedText
{
public:
    const juce::String& getText() const { return now.text; }
    const TextLooks& getLooks() const { return now.looks; }
    int getCaretPosition() const { return now.caret; }
    Interval<int> getSelection() const
    {
        return {std::min(now.anchor, now.caret), std::max(now.anchor, now.caret)};
    }
    juce::String getSelectedText() const
    {
        return now.text.substring(getSelection().lower, getSelection().upper);
    }

    /** Replaces the text, if it differs. Nothing is selected afterwards, and nothing can be undone. */
    void setText(const juce::String&);
    /** Gives all characters the present look. */
    void refreshLooks() { now.looks.replace({0, now.text.length()}, now.text.length(), look); }
    void moveCaret(int position, bool extend);
    void selectAll();
    /** Selects the letters and digits around a place. */
    void selectWordAt(int position);
    /**
        Does what a key does in a text field. False for a key without a meaning there, such as Return, Escape
        or Tab. The time is in ms.
    */
    bool applyKey(const juce::KeyPress&, double time);
    /** Replaces the selection, as a step of undo of its own. */
    void insert(const juce::String&);
    void cut();
    void copy() const;
    void paste();

    /** What is typed from now on is undone apart from what was typed before. */
    void endStep() { continuesStep = false; }

    TextLook look;         // of what is typed from now on
    bool hasLines = false; // line breaks stay; else each becomes a blank

private:
    struct State
    {
        juce::String text;
        TextLooks looks;
        int caret = 0;
        int anchor = 0;
    };

    bool applyMove(const juce::KeyPress&);
    bool applyCommand(const juce::KeyPress&);
    bool applyTyping(const juce::KeyPress&);
    int findWordBreak(int direction) const;
    void replaceSelection(const juce::String&);
    void forgetOldSteps();
    void step(std::vector<State>& from, std::vector<State>& to);

    State now;
    std::vector<State> past, future;
    bool continuesStep = false; // the next change is undone together with the last
    double lastTyped = 0;
};

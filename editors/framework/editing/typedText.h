// One line of text as it is being typed: its caret, its selection, the keys that change them, and undo.
//
// Places count characters. The selection reaches from an anchor to the caret. Characters and deletions that follow
// each other without a pause are undone together.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>
#include <vector>

class TypedText
{
public:
    const juce::String& getText() const { return now.text; }
    int getCaretPosition() const { return now.caret; }
    Interval<int> getSelection() const
    {
        return {std::min(now.anchor, now.caret), std::max(now.anchor, now.caret)};
    }

    /** Replaces the text, if it differs. Nothing is selected afterwards, and nothing can be undone. */
    void setText(const juce::String&);
    void moveCaret(int position, bool extend);
    void selectAll();
    /** Selects the letters and digits around a place. */
    void selectWordAt(int position);
    /**
        Does what a key does in a text field. False for a key without a meaning there, such as Return, Escape
        or Tab. The time is in ms.
    */
    bool applyKey(const juce::KeyPress&, double time);

private:
    struct State
    {
        juce::String text;
        int caret = 0;
        int anchor = 0;
    };

    bool applyMove(const juce::KeyPress&);
    bool applyCommand(const juce::KeyPress&);
    bool applyTyping(const juce::KeyPress&);
    int findWordBreak(int direction) const;
    void replaceSelection(const juce::String&);
    void copy() const;
    void step(std::vector<State>& from, std::vector<State>& to);

    State now;
    std::vector<State> past, future;
    bool continuesStep = false; // the next change is undone together with the last
    double lastTyped = 0;
};

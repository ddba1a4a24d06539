// The keys that mean the same in all views: arrows, delete, the clipboard and "select all".
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>
#include <optional>

class WexaEditor;

/** One pixel in the direction of an arrow key, in x and y; nothing for another key. */
std::optional<juce::Point<int>> getArrow(const juce::KeyPress&);
/** How many pixels an arrow key moves things: more with shift. */
int getNudgeStep(const juce::KeyPress&);
bool isDeleteKey(const juce::KeyPress&);

/**
    Copies, cuts, pastes, pastes as a new buffer or track, or selects all. True if the key has one of their
    letters, also without the command key. `countChanged` is called after a paste has changed the number of
    elements of a track that had some.
*/
bool handleClipboardKey(WexaEditor&, const juce::KeyPress&, const std::function<void()>& countChanged = {});

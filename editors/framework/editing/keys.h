// The keys that mean the same in all views: arrows, delete, the clipboard and "select all".
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>
#include <optional>

class WexaEditor;

/** One pixel in the direction of an arrow key, or nothing for another key. `Axes::distance` turns it. */
std::optional<juce::Point<int>> getArrow(const juce::KeyPress&);
/** By how many pixels an arrow key moves things: more with shift. */
int getNudgeStep(const juce::KeyPress&);
bool isDeleteKey(const juce::KeyPress&);

/**
    Copy, cut, paste, paste as a new buffer or track, and select all. True for their letters, also without the
    modifiers. `countChanged` is called after a paste has changed the number of elements of a track that had some.
*/
bool handleClipboardKey(WexaEditor&, const juce::KeyPress&, const std::function<void()>& countChanged = {});

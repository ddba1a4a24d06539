// Mouse and keys of the box, delivered to the components of a container as a window would deliver them.
//
// Points are the container's. Events on a view that draws go to its container's current tool, all others to the
// component itself. Drags, the release, the wheel and keys go to the component that was pressed last. Any component
// may be deleted between two events or by one, so they are only ever held by safe pointers.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <juce_gui_basics/juce_gui_basics.h>

class EditorContainer;

class HostEvents
{
public:
    explicit HostEvents(EditorContainer& container) : container(container) {}

    RedrawCode handleHostMouseDown(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseDrag(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseDragDelta(juce::Point<int> distance, juce::ModifierKeys);
    RedrawCode handleHostMouseUp(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseEnter(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseMove(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseLeave(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseDoubleClick(juce::Point<int>, juce::ModifierKeys);
    RedrawCode handleHostMouseWheel(juce::Point<int>, juce::ModifierKeys, float deltaX, float deltaY);
    /** Whether the key was used. */
    bool handleHostKey(const juce::KeyPress&);

private:
    EditorContainer& container;
};

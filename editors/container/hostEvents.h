// Mouse and keys of the box, delivered to the components of a container as a window would deliver them.
// Points are the container's. Events on a view that draws go to its container's current tool, all others to
// the component itself. Drags, the release and keys go to the component that was pressed last, and a drag
// stays with the tool that began it. Keys that a ruler, a bar or another part beside the views doesn't use go
// to the view that was pressed last, since that view shows the selection. A view that may not be edited
// (editRights.cpp) gets no keys, and what was held in it is dropped. Any component may be deleted between two
// events or by one, so components are only ever held by safe pointers.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <juce_gui_basics/juce_gui_basics.h>

class EditorContainer;
class EditorTool;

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
    using Target = juce::Component::SafePointer<juce::Component>;

    struct Pointer
    {
        juce::Point<int> position;
        juce::ModifierKeys modifiers;
        bool dragging = false;
        EditorTool* tool = nullptr; // in place of the current one
    };

    juce::Component& findComponentAt(juce::Point<int>) const;
    juce::MouseEvent makeMouseEvent(juce::Component&, const Pointer&) const;
    /** `direct` is the answer for a component that takes the event itself and doesn't ask for a redraw. */
    template <typename Call>
    RedrawCode deliver(juce::Component&, const Pointer&, RedrawCode direct, Call);
    /** Delivers an event, and drops the user's edit in the pressed view if that is forbidden before it or after. */
    template <typename Call>
    RedrawCode deliverDuringEdits(const Target&, const Pointer&, RedrawCode direct, Call);
    /** Drops the user's edit in the view around a component, if that view may not be edited now or the edited
        element has moved. */
    void dropForbiddenEdits(const Target&);
    /**
        Makes the component at this point the pressed one, and its buffer the current one. The component that
        was pressed last, and those around it, lose the focus.
    */
    void press(juce::Point<int>);
    /** If a component lies in a buffer's pane (layout "trackforbuffers"), makes that buffer current. */
    void chooseBufferOf(const juce::Component&) const;
    /** Gives a key to a component or the view around it, and answers whether they have used it. */
    bool offerKey(const Target&, const juce::KeyPress&);
    bool deliverKey(juce::Component&, const juce::KeyPress&);
    /** The part of a view that was pressed last. Null if that view is no longer in front, a panel covers it,
        or another buffer than that of the pressed pane is current. */
    juce::Component* findPressedView() const;
    RedrawCode hover(juce::Component&, const Pointer&);
    RedrawCode leave(Target&, const Pointer&);
    void updateModifierState(juce::ModifierKeys);
    void showNextTab();

    EditorContainer& container;
    Target pressed;
    Target pressedInView;            // the last pressed component that is part of a view
    ViewIndex pressedView;           // the view around `pressedInView`
    EditorTool* pressTool = nullptr; // until the release
    Target hovered;
    Target hoveredOverlay; // lies over `hovered`, which stays hovered meanwhile
    juce::Time pressTime;
    juce::Point<int> pressPosition;
    juce::Point<int> lastDragPosition;
    bool hasLeftPress = false; // the pointer has been further from the press than a click may slip
    juce::ModifierKeys previousModifiers;
};

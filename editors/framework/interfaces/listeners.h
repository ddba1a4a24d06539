// What the tools ask of their container, and the listeners through which a view reports its changes.
//
// Requests about the cursor and the region do nothing in a container that has none.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_gui_basics/juce_gui_basics.h>

class WexaEditor;

class ScrollZoomListener
{
public:
    virtual ~ScrollZoomListener() = default;

    virtual void scrollDomainTo(double start) = 0;
    virtual void zoomDomainBy(int steps) = 0;
    /** What lies under the pixel stays there. */
    virtual void zoomDomainAt(int steps, int pixel) = 0;
    /**
        Shows the whole domain. With `includeValues`, also fits the foremost view's bounds. False if nothing
        changed.
    */
    virtual bool resetDomainZoom(bool includeValues) = 0;
};

class EditorToolListener
{
public:
    virtual ~EditorToolListener() = default;

    virtual ScrollZoomListener& getScrollZoom() = 0;
    virtual void setZoomDragState(bool /*zoomDragging*/, bool /*zoomValuesToo*/) {}
    /** Fits the bounds of every view to its data. */
    virtual void updateAllBounds() {}

    // The cursor. A container may have two; the functions are about the one that was hit or chosen last.

    virtual bool hasSecondCursor() const { return false; }
    /** 0 for the first cursor, 1 for the second. */
    virtual int getChosenCursor() const { return 0; }
    virtual void chooseCursor(int) {}
    /** Whether a press beside the cursor leaves it where it is, and so does the wheel. */
    virtual bool isCursorGrabOnly() const { return false; }
    /** Whether a cursor is shown, and lies under a pixel of the view. */
    virtual bool hitTestCursor(juce::Point<int>, const WexaEditor&) { return false; }
    virtual bool isCursorVisible() const { return false; }
    virtual void setCursorPosition(double /*position*/, double /*value*/) {}
    virtual void setCursorSelected(bool) {}
    virtual void setCursorVisible(bool) {}
    /** Hides the cursor while the pointer is outside the views. */
    virtual void setCursorHidden(bool) {}

    /** Starts a region, or with `extend` moves the nearer end of the present region. */
    virtual void beginRegion(double /*position*/, bool /*extend*/) {}
    virtual void dragRegion(double /*anchor*/, double /*current*/) {}
    virtual void setRegion(ValueRange) {}
    virtual void outputRegion() {}
    virtual void clearRegion() {}
};

/** Hears of an editor container, for components outside it. The container's own widgets compare what they
    show before each painting instead, which is cheaper and forgets nothing. */
class WexaContainerListener
{
public:
    virtual ~WexaContainerListener() = default;
    /** Views were refreshed, or another tool was chosen. */
    virtual void containerChanged() = 0;
    virtual void setRepaintSuspended(bool) {}
};

/** Hears when a view's automatic bounds have changed. */
class WexaEditorBoundsListener
{
public:
    virtual ~WexaEditorBoundsListener() = default;
    virtual void valueRangeChanged(WexaEditor&, ValueRange) = 0;
};

class WexaEditorSelectionListener
{
public:
    virtual ~WexaEditorSelectionListener() = default;
    virtual void selectedIndicesChanged(const std::vector<int>&) = 0;
};

class WexaEditorInteractionListener
{
public:
    virtual ~WexaEditorInteractionListener() = default;
    /** True if the key was used, so that the view ignores it. */
    virtual bool interactionKeyPressed(const juce::KeyPress&) = 0;
};

// What all tools share: the view and the place of an event, the reports to the patch, and the wheel.
//
// A tool overrides the steps of a gesture and answers what has to be drawn again. Private to the tools.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/tools/tool.h"

struct ToolEvent
{
    WexaEditor& view;
    const juce::MouseEvent& mouse;
    EditorMouseEventCode code;
    juce::Point<int> position;
    MouseDrag drag;
    bool command;

    double domain() const { return view.domainAt(position); }
    /** The value at the pointer, in the range of the column there if columns lie side by side. */
    double value() const;
    /** Whether a press may change the view's own data at once. */
    bool mayDraw() const { return view.container.mayEdit(view) && view.drawsOwnBuffer(); }
    /** Whether the mouse is dragged, and the hand has not only slipped during a click. */
    bool isDrag() const { return mouse.mouseWasDraggedSinceMouseDown(); }
    /** Makes the column under the pointer the foremost. */
    void focusColumn() const;
    /**
        The drag, but no further than to the edge of the view, as nothing may be selected that isn't seen. It may end
        one pixel outside, so that it takes in what lies on the edge.
    */
    MouseDrag dragInSight() const;
};

/** An amount of x and y, told apart by the quantity that runs each way. */
struct Steps
{
    double domain = 0;
    double value = 0;
};

class ViewTool : public EditorTool
{
public:
    ViewTool(WexaContainer& container, EditorToolListener& toolListener)
        : container(container), toolListener(toolListener)
    {}

    void mouseMove(const juce::MouseEvent&) override;
    void mouseEnter(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

protected:
    // Unless a tool does more, these follow the column under the pointer and report the event.
    virtual RedrawCode move(const ToolEvent&);
    virtual RedrawCode enter(const ToolEvent& e) { return move(e); }
    virtual RedrawCode leave(const ToolEvent&);
    virtual RedrawCode doubleClick(const ToolEvent& e) { return ViewTool::move(e); }
    virtual RedrawCode press(const ToolEvent&) = 0;
    virtual RedrawCode drag(const ToolEvent&) = 0;
    virtual RedrawCode release(const ToolEvent&) = 0;
    /** Scrolls if the container's settings let the wheel scroll, and calls `turnWheel` otherwise. */
    virtual RedrawCode wheel(const ToolEvent&, Steps);
    virtual RedrawCode turnWheel(const ToolEvent&, Steps);

    /** What a press begins with: the view, and the column in it, come to the front. */
    void bringToFront(const ToolEvent&) const;
    /** Tells the patch of the event, and returns the code. */
    RedrawCode report(const ToolEvent&, RedrawCode = RedrawCode::nothing) const;
    /** Like `report`, but first has the views painted again, unless only the cursor has changed. */
    RedrawCode repaintAndReport(const ToolEvent&, RedrawCode) const;
    void reportSelection(WexaEditor&) const;
    /** Runs an action on the view. If the view has selected something else afterwards, the patch is told. */
    template <typename Action>
    void reportNewSelection(WexaEditor& view, Action action) const
    {
        const auto selected = [&] { return std::pair(view.getSelectionData(), view.getSelectionExtra()); };
        const auto before = selected();
        action();
        if (selected() == before) return;
        if (selected() == std::pair<Indices, Indices>())
            tell([&](auto& box) { box.selectionChanged(view, {}, {}); }); // nothing is selected, and no time
        else
            reportSelection(view);
    }
    void reportCursor(const ToolEvent&, double position, double value, EditorMouseEventCode) const;
    /** Moves the cursor to the pointer, or to the place in the view that is nearest to it, and tells the patch. */
    void moveCursor(const ToolEvent&) const;
    /** How messages call the chosen cursor. */
    const char* getCursorName() const;
    void output(std::initializer_list<EditorAtom>) const;
    void setMouseCursor(juce::MouseCursor::StandardCursorType) const;
    template <typename Call>
    void tell(Call call) const
    {
        if (WexaEditorListener* listener = container.getUnmutedListener()) call(*listener);
    }

    template <typename T>
    Steps stepsOf(juce::Point<T> amount) const
    {
        const auto [x, y] = std::pair<double, double>(amount.x, amount.y);
        return container.isVerticalOrientation() ? Steps{y, x} : Steps{x, y};
    }
    void dragRegion(const ToolEvent&) const;
    RedrawCode scrollWithWheel(const ToolEvent&, Steps) const;
    /** Scrolls the domain along with the pointer. Answers by how much its start has moved. */
    double panDomain(const WexaEditor&, double pixels) const;
    /** Scrolls the view's values along with the pointer. Answers how far the lower bound has moved. */
    double panValues(const WexaEditor&, double pixels) const;
    /** Moves the view's bounds by so many pixels. If either would stay, nothing changes. */
    void moveBounds(const WexaEditor&, double pixels) const;

    WexaContainer& container;
    EditorToolListener& toolListener;

private:
    template <typename Step>
    void dispatch(const juce::MouseEvent&, EditorMouseEventCode, Step);
};

using ToolCreator = std::unique_ptr<EditorTool>(WexaContainer&, EditorToolListener&);

ToolCreator createEditTool, createSelectTool, createLassoTool, createLockTool;
ToolCreator createDrawTool, createContinuousDrawTool, createCursorTool, createRegionTool,
    createScrollZoomTool;

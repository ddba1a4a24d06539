// The tools that select: edit, select and lasso; and the lock, which does nothing but bring a view to the front.
//
// A press lets the view choose a gesture by setting one of its flags, and the drag and the release go to the hooks
// of that gesture.

#include "editors/framework/tools/viewTool.h"

namespace {

class SelectingTool : public ViewTool
{
public:
    using ViewTool::ViewTool;

protected:
    /** Passes a drag on to the rubber band, the region or the lasso; false if none of them has begun. */
    bool continueSelecting(const ToolEvent& e) const
    {
        if (e.view.isAreaSelecting()) {
            if (e.isDrag()) e.view.setSelectionRectangle(e.dragInSight());
        } else if (e.view.isRegionSelecting()) {
            dragRegion(e);
        } else if (e.view.gestures.lasso) {
            e.view.addLassoPoint(e.dragInSight().pointer());
        } else {
            return false;
        }
        return true;
    }

    bool endSelecting(const ToolEvent& e) const
    {
        if (e.view.isAreaSelecting()) {
            e.view.endAreaSelection();
            reportSelection(e.view);
        } else if (e.view.isRegionSelecting()) {
            toolListener.outputRegion();
            e.view.endRegionSelection();
        } else if (e.view.gestures.lasso) {
            e.view.endLasso(e.drag.shift);
            reportSelection(e.view);
        } else {
            return false;
        }
        return true;
    }

    RedrawCode select(const ToolEvent& e, bool continuous) const
    {
        toolListener.clearRegion();
        if (continuous && e.mayDraw())
            e.view.toolEditAt(e.drag);
        else
            e.view.toolSelectAt(e.drag);
        e.view.notePlaceTrack();
        reportSelection(e.view);
        return RedrawCode::data;
    }

    /** A double click on the cursor hides it; any other goes to the view. */
    RedrawCode doubleClick(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!toolListener.hitTestCursor(e.position, e.view)) {
            reportNewSelection(e.view,
                               [&] { e.view.toolDoubleClickAt(e.position, e.command, e.drag.shift); });
            return report(e, RedrawCode::data);
        }
        toolListener.setCursorSelected(false);
        toolListener.setCursorVisible(false);
        cursorGrabbed = false;
        output({getCursorName(), "visible", 0});
        return report(e, RedrawCode::cursor);
    }

    bool cursorGrabbed = false;
};

/** Selects and drags; with command it draws, with alt it sweeps a region; and it grabs the cursor. */
class EditTool : public SelectingTool
{
public:
    using SelectingTool::SelectingTool;

private:
    RedrawCode move(const ToolEvent& e) override
    {
        e.focusColumn();
        const bool concernsHover =
            e.command || (e.code == EditorMouseEventCode::move && e.view.hasHoverItem());
        const bool changed = concernsHover && e.view.hoverAt(e.position, e.command);
        return report(e, changed ? RedrawCode::viewState : RedrawCode::nothing);
    }

    RedrawCode leave(const ToolEvent& e) override
    {
        if (e.view.hasHoverItem() && !e.view.getLocalBounds().contains(e.position))
            return report(e, e.view.hoverAt(e.position, false) ? RedrawCode::viewState : RedrawCode::nothing);
        e.view.clearHover(e.position);
        return report(e);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        return repaintAndReport(e, begin(e));
    }

    // The column stays the one that was pressed, or a drag into the next band would edit the next column.
    RedrawCode drag(const ToolEvent& e) override { return repaintAndReport(e, carryOn(e)); }
    RedrawCode release(const ToolEvent& e) override { return repaintAndReport(e, end(e)); }

    RedrawCode begin(const ToolEvent& e)
    {
        cursorGrabbed =
            !container.isCursorFollowingMouse() && toolListener.hitTestCursor(e.drag.press, e.view);
        if (cursorGrabbed) {
            toolListener.setCursorSelected(true);
            reportCursor(e, container.getCursorPosition(), container.getCursorValue(), e.code);
            return RedrawCode::cursor;
        }
        if (e.command) {
            if (!e.mayDraw()) return RedrawCode::nothing;
            const auto draw = e.drag.alt ? &WexaEditor::toolClickAt : &WexaEditor::toolDrawAt;
            reportNewSelection(e.view, [&] { (e.view.*draw)(e.drag.press, e.drag.shift); });
            return RedrawCode::data;
        }
        if (!e.drag.alt || e.drag.shift) return select(e, container.isContinuousEditing());

        reportNewSelection(e.view, [&] {
            e.view.clearSelection();
            e.view.resetSelectionAnchor();
        });
        e.view.markStale(Stale::data);
        toolListener.beginRegion(e.view.domainAt(e.drag.press), false);
        e.view.beginRegionSelection();
        return RedrawCode::viewState;
    }

    RedrawCode carryOn(const ToolEvent& e) const
    {
        if (cursorGrabbed) {
            e.focusColumn(); // in whose band the cursor's value is drawn
            moveCursor(e);
            return RedrawCode::cursor;
        }
        if (continueSelecting(e)) return RedrawCode::viewState;
        if (e.command && e.view.isDrawing())
            e.view.toolDrawTo(e.drag);
        else if (container.isContinuousEditing())
            reportNewSelection(e.view, [&] { e.view.toolDragAt(e.drag); });
        else if (e.view.isDragging())
            e.view.dragSelectionTo(e.drag);
        else
            return RedrawCode::nothing;
        return RedrawCode::data;
    }

    RedrawCode end(const ToolEvent& e)
    {
        if (std::exchange(cursorGrabbed, false)) {
            toolListener.setCursorSelected(false);
            reportCursor(e, container.getCursorPosition(), container.getCursorValue(),
                         EditorMouseEventCode::drag); // a release alone would send no message
            return RedrawCode::cursor;
        }
        if (endSelecting(e)) return RedrawCode::viewState;
        const bool drawing = e.view.isDrawing(), continuous = container.isContinuousEditing();
        if (!drawing && !continuous && !e.view.isDragging()) return RedrawCode::nothing;
        reportNewSelection(e.view, [&] {
            if (continuous)
                e.view.toolDragEnd();
            else if (e.view.isDragging())
                e.view.endDragging();
            if (drawing) e.view.endDrawing();
        });
        return RedrawCode::data;
    }
};

class SelectTool : public SelectingTool
{
public:
    using SelectingTool::SelectingTool;

private:
    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        return repaintAndReport(e, select(e, false));
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        e.focusColumn();
        return repaintAndReport(e, continueSelecting(e) ? RedrawCode::viewState : RedrawCode::nothing);
    }

    RedrawCode release(const ToolEvent& e) override
    {
        e.focusColumn();
        if (e.view.isAreaSelecting() || !e.view.isDragging())
            return repaintAndReport(e, endSelecting(e) ? RedrawCode::viewState : RedrawCode::nothing);
        reportNewSelection(e.view, [&] { e.view.endDragging(); });
        return repaintAndReport(e, RedrawCode::data);
    }

    RedrawCode doubleClick(const ToolEvent& e) override { return ViewTool::doubleClick(e); }
    RedrawCode wheel(const ToolEvent&, Steps) override { return RedrawCode::nothing; }
};

class LassoTool : public SelectingTool
{
public:
    using SelectingTool::SelectingTool;

private:
    RedrawCode leave(const ToolEvent& e) override
    {
        e.view.clearHover(e.position);
        return report(e);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        if (!e.drag.shift) {
            e.view.clearSelection();
            e.view.markStale(Stale::data);
        }
        e.view.beginLasso(e.drag.press);
        return repaintAndReport(e, RedrawCode::data);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        e.focusColumn();
        e.view.addLassoPoint(e.dragInSight().pointer());
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode release(const ToolEvent& e) override
    {
        e.focusColumn();
        e.view.endLasso(e.drag.shift);
        reportSelection(e.view);
        return repaintAndReport(e, RedrawCode::viewState);
    }
};

class LockTool : public EditorTool
{
public:
    void mouseDown(const juce::MouseEvent& e) override
    {
        const auto* view = dynamic_cast<WexaEditor*>(e.eventComponent);
        if (view) view->container.setForemostEditor(view->getViewIndex());
        redrawCode = view ? RedrawCode::viewState : RedrawCode::nothing;
    }

    void mouseUp(const juce::MouseEvent&) override { redrawCode = RedrawCode::nothing; }
};

}

std::unique_ptr<EditorTool> createEditTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<EditTool>(container, listener);
}

std::unique_ptr<EditorTool> createSelectTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<SelectTool>(container, listener);
}

std::unique_ptr<EditorTool> createLassoTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<LassoTool>(container, listener);
}

std::unique_ptr<EditorTool> createLockTool(WexaContainer&, EditorToolListener&)
{
    return std::make_unique<LockTool>();
}

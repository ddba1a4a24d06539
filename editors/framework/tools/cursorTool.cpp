// The tool that places, drags, shows and hides the container's cursor. It never has the views painted again: the
// cursor lies on a layer of its own.

#include "editors/framework/tools/viewTool.h"

namespace {

class CursorTool : public ViewTool
{
public:
    using ViewTool::ViewTool;

private:
    RedrawCode move(const ToolEvent& e) override
    {
        e.focusColumn();
        return report(e, container.isCursorFollowingMouse() ? followMouse(e) : RedrawCode::nothing);
    }

    RedrawCode enter(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!container.isCursorFollowingMouse()) return RedrawCode::nothing;
        toolListener.chooseCursor(0);
        toolListener.setCursorHidden(false);
        report(e);
        return follow(e);
    }

    RedrawCode leave(const ToolEvent& e) override
    {
        if (!container.isCursorFollowingMouse()) return report(e);
        followMouse(e);
        toolListener.setCursorHidden(true); // afterwards, since a cursor that is moved shows
        return report(e, RedrawCode::cursor);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        const bool isHit = toolListener.hitTestCursor(e.position, e.view); // chooses the cursor that is hit
        dragging = isHit || !toolListener.isCursorGrabOnly();
        if (!toolListener.isCursorGrabOnly()) return report(e, follow(e));
        if (!isHit) return report(e);
        toolListener.setCursorSelected(true);
        reportCursor(e, container.getCursorPosition(), container.getCursorValue(), e.code);
        return report(e, RedrawCode::cursor);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        if (e.mouse.mods.isRightButtonDown()) return RedrawCode::nothing;
        e.focusColumn();
        return dragging ? report(e, follow(e)) : RedrawCode::nothing;
    }

    RedrawCode release(const ToolEvent& e) override
    {
        if (e.mouse.mods.isRightButtonDown()) return RedrawCode::nothing;
        e.focusColumn();
        if (!std::exchange(dragging, false)) return report(e);
        if (toolListener.isCursorGrabOnly()) toolListener.setCursorSelected(false);
        return report(e, follow(e));
    }

    RedrawCode doubleClick(const ToolEvent& e) override
    {
        e.focusColumn();
        dragging = false;
        if (!toolListener.hitTestCursor(e.position, e.view) && toolListener.hasSecondCursor())
            return report(e, showHiddenCursor(e));
        const bool shown = !toolListener.isCursorVisible();
        toolListener.setCursorSelected(shown);
        toolListener.setCursorVisible(shown);
        output({getCursorName(), "visible", int(shown)});
        if (shown) toolListener.setCursorPosition(e.domain(), e.value());
        return report(e, RedrawCode::cursor);
    }

    /** Of two cursors, a double click beside them brings the one that is hidden. */
    RedrawCode showHiddenCursor(const ToolEvent& e) const
    {
        for (const int cursor : {0, 1}) {
            toolListener.chooseCursor(cursor);
            if (toolListener.isCursorVisible()) continue;
            toolListener.setCursorVisible(true);
            output({getCursorName(), "visible", 1});
            toolListener.setCursorPosition(e.domain(), e.value());
            break;
        }
        return RedrawCode::cursor;
    }

    RedrawCode turnWheel(const ToolEvent& e, Steps steps) override
    {
        if (toolListener.isCursorGrabOnly()) return RedrawCode::nothing;
        const double oldPosition = container.getCursorPosition(), oldValue = container.getCursorValue();
        const double position = container.getDomain().shown.clamp(
            e.view.domainAtPixel(e.view.pixelOfDomain(oldPosition) + steps.domain));
        const double value = e.view.getValueBounds()
                                 .joined({oldValue, oldValue})
                                 .clamp(e.view.valueAtPixel(e.view.pixelOfValue(oldValue) + steps.value));
        toolListener.setCursorPosition(position, value);
        reportCursor(e, position, value, EditorMouseEventCode::drag);
        tell([&](auto& box) { box.mouseEvent(e.code, position - oldPosition, value - oldValue); });
        return RedrawCode::cursor;
    }

    /** Without a press it is always the first cursor that follows. */
    RedrawCode followMouse(const ToolEvent& e) const
    {
        toolListener.chooseCursor(0);
        return follow(e);
    }

    RedrawCode follow(const ToolEvent& e) const
    {
        moveCursor(e);
        return RedrawCode::cursor;
    }

    bool dragging = false;
};

}

std::unique_ptr<EditorTool> createCursorTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<CursorTool>(container, listener);
}

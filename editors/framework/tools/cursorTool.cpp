// The tool that places, drags, shows and hides the container's cursors. It never has the views painted again: the
// cursors lie on a layer of their own.

#include "editors/framework/tools/viewTool.h"

namespace {

class CursorTool : public ViewTool
{
public:
    CursorTool(WexaContainer& container, EditorToolListener& listener)
        : ViewTool("cursor", container, listener)
    {}

private:
    RedrawCode move(const ToolEvent& e) override
    {
        e.focusColumn();
        return report(e, container.isCursorFollowingMouse(1) ? follow(e, e.domain()) : RedrawCode::nothing);
    }

    RedrawCode enter(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!container.isCursorFollowingMouse(1)) return RedrawCode::nothing;
        toolListener.setCursorHidden(false, 1);
        report(e);
        return follow(e, e.domain());
    }

    RedrawCode leave(const ToolEvent& e) override
    {
        if (!container.isCursorFollowingMouse(1)) return report(e);
        follow(e, container.getDomain().shown.clamp(e.domain()));
        toolListener.setCursorHidden(true, 1); // afterwards, since a cursor that is moved shows
        return report(e, RedrawCode::cursor);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        dragging = !toolListener.isCursorGrabOnly() || toolListener.hitTestCursor(e.position, e.view);
        if (!dragging) return report(e);
        if (!toolListener.isCursorGrabOnly()) return report(e, follow(e, e.domain()));

        const int cursor = toolListener.getActiveCursor();
        toolListener.setCursorSelected(true, cursor);
        reportCursor(e, container.getCursorPosition(cursor), container.getCursorValue(cursor), e.code);
        reportCursor(e, e.domain(), e.value(), e.code);
        return report(e, RedrawCode::cursor);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        if (e.mouse.mods.isRightButtonDown()) return RedrawCode::nothing;
        e.focusColumn();
        return dragging ? report(e, follow(e, e.domain())) : RedrawCode::nothing;
    }

    RedrawCode release(const ToolEvent& e) override
    {
        if (e.mouse.mods.isRightButtonDown()) return RedrawCode::nothing;
        e.focusColumn();
        return report(e, std::exchange(dragging, false) ? follow(e, e.domain()) : RedrawCode::nothing);
    }

    RedrawCode doubleClick(const ToolEvent& e) override
    {
        e.focusColumn();
        dragging = false;
        if (toolListener.hitTestCursor(e.position, e.view)) {
            toggle(toolListener.getActiveCursor());
        } else if (!toolListener.hasSecondCursor()) {
            if (toggle(1)) toolListener.setCursorPosition(e.domain(), e.value(), 1);
        } else if (const int cursor = toolListener.isCursorVisible(1) ? 2 : 1;
                   !toolListener.isCursorVisible(cursor)) {
            show(true, cursor);
            toolListener.setCursorPosition(e.domain(), e.value(), cursor);
        }
        return report(e, RedrawCode::cursor);
    }

    RedrawCode turnWheel(const ToolEvent& e, Steps steps) override
    {
        if (toolListener.isCursorGrabOnly()) return RedrawCode::nothing;
        const double oldPosition = container.getCursorPosition(1), oldValue = container.getCursorValue(1);
        const double position = e.view.domainAtPixel(e.view.pixelOfDomain(oldPosition) + steps.domain);
        const double value = e.view.valueAtPixel(e.view.pixelOfValue(oldValue) + steps.value);
        toolListener.setCursorPosition(position, value, toolListener.getActiveCursor());
        reportCursor(e, position, value, EditorMouseEventCode::drag);
        tell([&](auto& box) { box.mouseEvent(e.code, position - oldPosition, value - oldValue); });
        return RedrawCode::cursor;
    }

    RedrawCode follow(const ToolEvent& e, double position) const
    {
        toolListener.setCursorPosition(position, e.value(), toolListener.getActiveCursor());
        reportCursor(e, e.domain(), e.value(), e.code);
        return RedrawCode::cursor;
    }

    /** Answers whether the cursor is shown now. */
    bool toggle(int cursor) const
    {
        const bool shown = !toolListener.isCursorVisible(cursor);
        toolListener.setCursorSelected(shown, cursor);
        show(shown, cursor);
        return shown;
    }

    void show(bool shown, int cursor) const
    {
        toolListener.setCursorVisible(shown, cursor);
        const char* oneOfTwo = cursor == 2 ? "secondcursor" : "firstcursor";
        output({toolListener.hasSecondCursor() ? oneOfTwo : "cursor", "visible", int(shown)});
    }

    bool dragging = false;
};

}

std::unique_ptr<EditorTool> createCursorTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<CursorTool>(container, listener);
}

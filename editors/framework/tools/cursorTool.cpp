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
        return report(e, container.isCursorFollowingMouse() ? follow(e, e.domain()) : RedrawCode::nothing);
    }

    RedrawCode enter(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!container.isCursorFollowingMouse()) return RedrawCode::nothing;
        toolListener.setCursorHidden(false);
        report(e);
        return follow(e, e.domain());
    }

    RedrawCode leave(const ToolEvent& e) override
    {
        if (!container.isCursorFollowingMouse()) return report(e);
        follow(e, container.getDomain().shown.clamp(e.domain()));
        toolListener.setCursorHidden(true); // afterwards, since a cursor that is moved shows
        return report(e, RedrawCode::cursor);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        dragging = true;
        return report(e, follow(e, e.domain()));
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
        const bool shown = !toolListener.isCursorVisible();
        toolListener.setCursorSelected(shown);
        toolListener.setCursorVisible(shown);
        output({"cursor", "visible", int(shown)});
        if (shown) toolListener.setCursorPosition(e.domain(), e.value());
        return report(e, RedrawCode::cursor);
    }

    RedrawCode turnWheel(const ToolEvent& e, Steps steps) override
    {
        const double oldPosition = container.getCursorPosition(), oldValue = container.getCursorValue();
        const double position = e.view.domainAtPixel(e.view.pixelOfDomain(oldPosition) + steps.domain);
        const double value = e.view.valueAtPixel(e.view.pixelOfValue(oldValue) + steps.value);
        toolListener.setCursorPosition(position, value);
        reportCursor(e, position, value, EditorMouseEventCode::drag);
        tell([&](auto& box) { box.mouseEvent(e.code, position - oldPosition, value - oldValue); });
        return RedrawCode::cursor;
    }

    RedrawCode follow(const ToolEvent& e, double position) const
    {
        toolListener.setCursorPosition(position, e.value());
        reportCursor(e, e.domain(), e.value(), e.code);
        return RedrawCode::cursor;
    }

    bool dragging = false;
};

}

std::unique_ptr<EditorTool> createCursorTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<CursorTool>(container, listener);
}

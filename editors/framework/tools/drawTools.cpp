// The two pencils. One lets the view decide between drawing and dragging what it hits; the other draws a new element
// every few pixels of the way.

#include "editors/framework/tools/viewTool.h"

namespace {

class Pencil : public ViewTool
{
public:
    using ViewTool::ViewTool;

protected:
    RedrawCode move(const ToolEvent& e) override { return hover(e, true); }
    RedrawCode leave(const ToolEvent& e) override { return hover(e, false); }

    RedrawCode release(const ToolEvent& e) override
    {
        const bool busy = e.view.isDrawing() || e.view.isDragging();
        reportNewSelection(e.view, [&] {
            if (e.view.isDrawing()) e.view.endDrawing();
            if (e.view.isDragging()) e.view.endDragging();
        });
        return repaintAndReport(e, busy ? RedrawCode::data : RedrawCode::nothing);
    }

    RedrawCode doubleClick(const ToolEvent& e) override
    {
        if (!e.view.toolHitTest(e.drag.press)) return RedrawCode::nothing;
        reportNewSelection(e.view, [&] { e.view.toolDoubleClickAt(e.drag.press, e.command, e.drag.shift); });
        return RedrawCode::data;
    }

private:
    RedrawCode hover(const ToolEvent& e, bool inside) const
    {
        return report(e, e.view.hoverAt(e.position, inside) ? RedrawCode::viewState : RedrawCode::nothing);
    }
};

class DrawTool : public Pencil
{
    using Pencil::Pencil;

    RedrawCode move(const ToolEvent& e) override
    {
        e.focusColumn();
        return Pencil::move(e);
    }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        const bool hits = e.view.toolHitTest(e.drag.press);
        if (!hits && !e.mayDraw()) return report(e);
        reportNewSelection(e.view, [&] {
            if (hits)
                e.view.toolSelectAt(e.drag);
            else if (e.drag.alt)
                e.view.toolClickAt(e.drag.press, e.drag.shift);
            else
                e.view.toolDrawAt(e.drag.press, e.drag.shift);
        });
        return repaintAndReport(e, RedrawCode::data);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        if (e.view.isDragging())
            e.view.dragSelectionTo(e.drag);
        else if (e.view.isDrawing())
            e.view.toolDrawTo(e.drag);
        return repaintAndReport(e, RedrawCode::data);
    }

    RedrawCode doubleClick(const ToolEvent& e) override
    {
        e.focusColumn();
        return Pencil::doubleClick(e) == RedrawCode::data ? report(e, RedrawCode::data) : RedrawCode::nothing;
    }
};

class ContinuousDrawTool : public Pencil
{
    using Pencil::Pencil;

    static constexpr int spacing = 5; // pixels

    RedrawCode press(const ToolEvent& e) override
    {
        if (e.mouse.mods.isRightButtonDown()) return RedrawCode::nothing;
        container.setForemostEditor(e.view.getViewIndex());
        return drawAt(e, e.drag.press, e.drag.shift);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        const juce::Point<int> way = e.position - lastDrawn;
        if (e.mouse.mods.isRightButtonDown() || std::max(std::abs(way.x), std::abs(way.y)) < spacing)
            return RedrawCode::nothing;
        return drawAt(e, e.position, true);
    }

    RedrawCode wheel(const ToolEvent&, Steps) override { return RedrawCode::nothing; }

    RedrawCode drawAt(const ToolEvent& e, juce::Point<int> pixel, bool extend)
    {
        lastDrawn = pixel;
        if (!e.mayDraw()) return report(e);
        reportNewSelection(e.view, [&] { e.view.toolDrawAt(pixel, extend); });
        return repaintAndReport(e, RedrawCode::data);
    }

    juce::Point<int> lastDrawn{-1, -1};
};

}

std::unique_ptr<EditorTool> createDrawTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<DrawTool>(container, listener);
}

std::unique_ptr<EditorTool> createContinuousDrawTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<ContinuousDrawTool>(container, listener);
}

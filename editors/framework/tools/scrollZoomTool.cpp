// The tool that navigates. A drag pans; with command, or with two fingers, it zooms; with shift it draws a rectangle
// to zoom into. A zoom drag keeps to the axis on which it began: across the domain it zooms the domain.

#include "editors/framework/tools/boundsReport.h"
#include "editors/framework/tools/dragAxis.h"
#include "editors/framework/tools/valueZoom.h"
#include "editors/framework/tools/viewTool.h"

namespace {

class ScrollZoomTool : public ViewTool
{
public:
    using ViewTool::ViewTool;

private:
    static constexpr int fast = 10;

    struct Gesture
    {
        bool zooming = false;
        DragAxis zoomAxis{DragAxis::Choice::once};
        Steps lastDistance;
        ValueZoom valueZoom;
        int fingers = 0;
    };

    RedrawCode move(const ToolEvent&) override { return RedrawCode::nothing; }
    RedrawCode leave(const ToolEvent&) override { return RedrawCode::nothing; }
    RedrawCode wheel(const ToolEvent& e, Steps steps) override { return scrollWithWheel(e, steps); }

    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        const bool byMouse = e.mouse.source.isMouse();
        gesture = {.lastDistance = {}, .valueZoom = {}, .fingers = byMouse ? 0 : gesture.fingers + 1};
        gesture.zooming = byMouse ? e.command : gesture.fingers > 1;
        if (gesture.zooming)
            toolListener.setZoomDragState(true, false);
        else if (byMouse && e.drag.shift)
            e.view.beginZoomRectangle(e.drag.press);
        else if (byMouse)
            setMouseCursor(juce::MouseCursor::DraggingHandCursor);
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        const BoundsReport boundsReport(container);
        e.focusColumn();
        if (gesture.zooming)
            zoom(e);
        else if (e.view.isZoomRectangleActive())
            e.view.setZoomRectangle(e.drag);
        else
            pan(e);
        tell([](auto& box) { box.domainBoundsChanged(); });
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode release(const ToolEvent& e) override
    {
        const BoundsReport boundsReport(container);
        e.focusColumn();
        if (std::exchange(gesture, {}).zooming)
            toolListener.setZoomDragState(false, false);
        else if (e.view.isZoomRectangleActive())
            zoomIntoRectangle(e.view);
        setMouseCursor(juce::MouseCursor::NormalCursor);
        container.repaintContainer();
        return RedrawCode::viewState;
    }

    RedrawCode doubleClick(const ToolEvent& e) override
    {
        if (e.mouse.source.isPen()) return RedrawCode::nothing;
        const BoundsReport boundsReport(container);
        toolListener.getScrollZoom().resetDomainZoom(e.drag.alt);
        toolListener.updateAllBounds();
        tell([](auto& box) { box.domainBoundsChanged(); });
        return RedrawCode::viewState;
    }

    /** The way that the pointer has gone since the last event. */
    Steps advance(const ToolEvent& e)
    {
        const Steps distance = stepsOf(e.drag.distance);
        const Steps last = std::exchange(gesture.lastDistance, distance);
        return {distance.domain - last.domain, distance.value - last.value};
    }

    void pan(const ToolEvent& e)
    {
        const Steps way = advance(e);
        panDomain(e.view, way.domain * (e.drag.shift ? fast : 1));
        panValues(e.view, way.value);
    }

    void zoom(const ToolEvent& e)
    {
        const bool byMouse = e.mouse.source.isMouse(), wasDecided = gesture.zoomAxis.isDecided();
        if (!byMouse && e.mouse.source.getIndex() != gesture.fingers - 1) return;
        const Steps distance = stepsOf(e.drag.distance);
        const int way = gesture.zoomAxis.step({distance.domain, distance.value});
        const bool across = gesture.zoomAxis.isAcross();
        if (byMouse && gesture.zoomAxis.isDecided() != wasDecided)
            setMouseCursor(across != container.isVerticalOrientation()
                               ? juce::MouseCursor::UpDownResizeCursor
                               : juce::MouseCursor::LeftRightResizeCursor);

        const int speed = (byMouse ? e.drag.shift : gesture.fingers > 2) ? fast : 1;
        if (across)
            toolListener.getScrollZoom().zoomDomainAt(-way * speed, int(stepsOf(e.drag.press).domain));
        else if (!byMouse)
            panWithinBounds(e.view, way * speed);
        else if (e.view.isMultiColumn())
            container.zoomViewBounds(e.view.getViewIndex(), way);
        else
            gesture.valueZoom.step(e.view, way, 0.5, [&](ValueRange wider) {
                container.setViewBounds(e.view.getViewIndex(), wider);
            });
    }

    void panWithinBounds(const WexaEditor& view, double pixels) const
    {
        const double start = container.getVisibleDomainStart();
        const double shift = view.domainAtPixel(0) - view.domainAtPixel(pixels);
        const double room = container.getDomainBoundsMax() - container.getVisibleDomainEnd();
        toolListener.getScrollZoom().scrollDomainTo(pixels > 0 ? std::max(start + shift, 0.0)
                                                               : start + std::min(shift, room));
    }

    void zoomIntoRectangle(WexaEditor& view) const
    {
        const juce::Rectangle<int> area = view.getZoomRectangle();
        view.applyZoomRectangle();
        if (area.isEmpty()) return;
        for (int i = 0; view.isShownSuperposed() && i < container.getNumEditors(); ++i) {
            WexaEditor& other = *container.getEditor(ViewIndex(i));
            if (ViewIndex(i) != view.getViewIndex() && other.isShownSuperposed() && other.placement.visible)
                other.zoomBoundsTo(area);
        }
        if (view.getEditContext() || container.getAlignViewBounds())
            container.setViewBounds(view.getViewIndex(), view.isMultiColumn()
                                                             ? view.getColumnRangeAt(area.getCentre())
                                                             : view.getValueBounds());
        container.setDomain({view.domainAt(area.getTopLeft()), view.domainAt(area.getBottomRight())});
        tell([](auto& box) { box.domainBoundsChanged(); });
    }

    Gesture gesture;
};

}

std::unique_ptr<EditorTool> createScrollZoomTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<ScrollZoomTool>(container, listener);
}

// The tool that sweeps the container's region, moves one of its ends with shift, and shifts it with the wheel.

#include "editors/framework/tools/viewTool.h"

namespace {

class RegionTool : public ViewTool
{
public:
    using ViewTool::ViewTool;

private:
    RedrawCode press(const ToolEvent& e) override
    {
        bringToFront(e);
        reportNewSelection(e.view, [&] { e.view.clearSelection(); }); // the clipboard keys would prefer it
        toolListener.beginRegion(e.view.domainAt(e.drag.press), e.drag.shift);
        e.view.beginRegionSelection();
        setMouseCursor(container.isVerticalOrientation() ? juce::MouseCursor::UpDownResizeCursor
                                                         : juce::MouseCursor::LeftRightResizeCursor);
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode drag(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!e.view.isRegionSelecting()) return RedrawCode::nothing;
        dragRegion(e);
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode release(const ToolEvent& e) override
    {
        e.focusColumn();
        if (!e.view.isRegionSelecting()) return report(e);
        toolListener.outputRegion();
        e.view.endRegionSelection();
        setMouseCursor(juce::MouseCursor::NormalCursor);
        return repaintAndReport(e, RedrawCode::viewState);
    }

    RedrawCode turnWheel(const ToolEvent& e, Steps steps) override
    {
        const auto moved = [&](double end) {
            return e.view.domainAtPixel(e.view.pixelOfDomain(end) + steps.domain);
        };
        const ValueRange region = container.getRegionBounds();
        toolListener.setRegion({moved(region.lower), moved(region.upper)});
        ViewTool::turnWheel(e, steps);
        return RedrawCode::viewState;
    }
};

}

std::unique_ptr<EditorTool> createRegionTool(WexaContainer& container, EditorToolListener& listener)
{
    return std::make_unique<RegionTool>(container, listener);
}

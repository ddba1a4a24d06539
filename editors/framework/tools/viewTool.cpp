// Turning JUCE's mouse events into the steps of a tool, and what several tools do alike.

#include "editors/framework/tools/viewTool.h"

#include "editors/framework/tools/boundsReport.h"

namespace {

constexpr double pixelsPerWheelTurn = 10;

double domainDistance(const WexaEditor& view, double pixels)
{
    return view.domainAtPixel(pixels) - view.domainAtPixel(0);
}

}

std::unique_ptr<EditorTool> EditorTool::create(ToolKind kind, WexaContainer& container,
                                               EditorToolListener& listener)
{
    constexpr ToolCreator* byKind[] = {createEditTool,   createDrawTool,       createSelectTool,
                                       createLassoTool,  createScrollZoomTool, createCursorTool,
                                       createRegionTool, createLockTool,       createContinuousDrawTool};
    return byKind[size_t(kind) < std::size(byKind) ? size_t(kind) : 0](container, listener);
}

double ToolEvent::value() const
{
    if (!view.isMultiColumn() || view.getLayoutName() != "juxtaposed") return view.valueAt(position);
    const ValueRange range = view.getColumnRangeAt(position);
    const ColumnBand band = view.getColumnBandAt(position);
    return view.container.isVerticalOrientation() ? view.fromXInColumn(position.x, range, band)
                                                  : view.fromYInColumn(position.y, range, band);
}

void ToolEvent::focusColumn() const
{
    if (view.isMultiColumn()) view.selectColumnAt(position);
}

MouseDrag ToolEvent::dragInSight() const
{
    const juce::Rectangle<int> area(view.getDrawingAreaWidth(), view.getDrawingAreaHeight());
    MouseDrag inside = drag;
    inside.distance = area.expanded(1).getConstrainedPoint(drag.pointer()) - drag.press;
    return inside;
}

template <typename Step>
void ViewTool::dispatch(const juce::MouseEvent& e, EditorMouseEventCode code, Step step)
{
    redrawCode = RedrawCode::nothing;
    auto* view = dynamic_cast<WexaEditor*>(e.eventComponent);
    if (!view) return;
    const MouseDrag dragged{e.getMouseDownPosition(), e.getOffsetFromDragStart(), e.mods.isShiftDown(),
                            e.mods.isAltDown()};
    redrawCode =
        std::invoke(step, this, ToolEvent{*view, e, code, e.getPosition(), dragged, e.mods.isCommandDown()});
}

void ViewTool::mouseMove(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::move, &ViewTool::move);
}

void ViewTool::mouseEnter(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::enter, &ViewTool::enter);
}

void ViewTool::mouseExit(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::exit, &ViewTool::leave);
}

void ViewTool::mouseDown(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::down, &ViewTool::press);
}

void ViewTool::mouseDrag(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::drag, &ViewTool::drag);
}

void ViewTool::mouseUp(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::up, &ViewTool::release);
}

void ViewTool::mouseDoubleClick(const juce::MouseEvent& e)
{
    dispatch(e, EditorMouseEventCode::doubleClick, &ViewTool::doubleClick);
}

void ViewTool::mouseWheelMove(const juce::MouseEvent& e, const juce::MouseWheelDetails& turn)
{
    const Steps steps = stepsOf(juce::Point(turn.deltaX, turn.deltaY));
    dispatch(e, EditorMouseEventCode::wheel,
             [steps](ViewTool* tool, const ToolEvent& event) { return tool->wheel(event, steps); });
}

RedrawCode ViewTool::move(const ToolEvent& e)
{
    e.focusColumn();
    return report(e);
}

RedrawCode ViewTool::leave(const ToolEvent& e)
{
    return report(e);
}

RedrawCode ViewTool::wheel(const ToolEvent& e, Steps steps)
{
    return container.isMouseWheelScrollEnabled() ? scrollWithWheel(e, steps) : turnWheel(e, steps);
}

RedrawCode ViewTool::turnWheel(const ToolEvent& e, Steps steps)
{
    const double valueDistance = e.view.valueAtPixel(steps.value) - e.view.valueAtPixel(0);
    tell([&](auto& box) { box.mouseEvent(e.code, domainDistance(e.view, steps.domain), valueDistance); });
    return RedrawCode::nothing;
}

void ViewTool::bringToFront(const ToolEvent& e) const
{
    container.setForemostEditor(e.view.getViewIndex());
    e.focusColumn();
}

RedrawCode ViewTool::report(const ToolEvent& e, RedrawCode redraw) const
{
    tell([&](auto& box) { box.mouseEvent(e.code, e.domain(), e.value()); });
    return redraw;
}

RedrawCode ViewTool::repaintAndReport(const ToolEvent& e, RedrawCode redraw) const
{
    // The cursor has a layer of its own, so its moves leave the views alone.
    if (redraw != RedrawCode::cursor) container.repaintContainer();
    return report(e, redraw);
}

void ViewTool::reportSelection(WexaEditor& view) const
{
    tell([&](auto& box) { box.selectionChanged(view, view.getSelection(), {}); });
}

void ViewTool::reportCursor(const ToolEvent& e, double position, double value,
                            EditorMouseEventCode code) const
{
    if (toolListener.getChosenCursor() != 0) return; // the box has attributes for the first cursor only
    tell([&](auto& box) {
        box.cursorPositionChanged(position, value, e.view.getRingTimeOffset(e.view.data), code);
    });
}

void ViewTool::moveCursor(const ToolEvent& e) const
{
    const juce::Rectangle<int> area(e.view.getDrawingAreaWidth(), e.view.getDrawingAreaHeight());
    ToolEvent nearest = e;
    nearest.position = area.getConstrainedPoint(e.position);
    const double position = container.getDomain().shown.clamp(nearest.domain()); // which may be rounded
    toolListener.setCursorPosition(position, nearest.value());
    reportCursor(e, position, nearest.value(), e.code);
}

const char* ViewTool::getCursorName() const
{
    if (!toolListener.hasSecondCursor()) return "cursor";
    return toolListener.getChosenCursor() == 0 ? "firstcursor" : "secondcursor";
}

void ViewTool::output(std::initializer_list<EditorAtom> atoms) const
{
    tell([&](auto& box) { box.outputAtoms(atoms); });
}

void ViewTool::setMouseCursor(juce::MouseCursor::StandardCursorType shape) const
{
    tell([&](auto& box) { box.setMouseCursor(shape); });
}

void ViewTool::dragRegion(const ToolEvent& e) const
{
    if (e.isDrag()) toolListener.dragRegion(e.view.domainAt(e.drag.press), e.view.domainAt(e.drag.pointer()));
}

RedrawCode ViewTool::scrollWithWheel(const ToolEvent& e, Steps steps) const
{
    const BoundsReport boundsReport(container);
    const double domainShift = panDomain(e.view, std::trunc(float(pixelsPerWheelTurn * steps.domain)));
    const double valueShift = panValues(e.view, std::trunc(float(pixelsPerWheelTurn * steps.value)));
    container.repaintContainer();
    tell([&](auto& box) {
        box.domainBoundsChanged();
        box.mouseEvent(e.code, domainShift, valueShift);
    });
    return RedrawCode::viewState;
}

double ViewTool::panDomain(const WexaEditor& view, double pixels) const
{
    const double shift = 0 - domainDistance(view, pixels);
    toolListener.getScrollZoom().scrollDomainTo(container.getVisibleDomainStart() + shift);
    return shift;
}

double ViewTool::panValues(const WexaEditor& view, double pixels) const
{
    const ViewIndex index = view.getViewIndex();
    const double lower = view.getValueBounds().lower;
    if (pixels == 0) return 0;
    if (view.isMultiColumn())
        container.scrollViewBounds(index, -saturatedInt(pixels));
    else
        moveBounds(view, -pixels);
    return view.getValueBounds().lower - lower;
}

void ViewTool::moveBounds(const WexaEditor& view, double pixels) const
{
    // The bounds lie on whole pixels, but for the rounding of the mapping.
    const auto moved = [&](double value) {
        return view.valueAtPixel(std::round(view.pixelOfValue(value)) + pixels);
    };
    const ValueRange old = view.getValueBounds();
    const ValueRange bounds{moved(old.lower), moved(old.upper)};
    if (bounds.lower != old.lower && bounds.upper != old.upper)
        container.setViewBounds(view.getViewIndex(), bounds);
}

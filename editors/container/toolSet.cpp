// Choosing a tool, and handing what tools ask for to the part of the container that does it.
#include "editors/container/toolSet.h"

#include "editors/container/cursor.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "editors/container/valueAxes.h"
#include "editors/framework/interfaces/editorListener.h"

ToolSet::ToolSet(EditorContainer& container) : container(container)
{
    for (size_t i = 0; i < tools.size(); ++i) tools[i] = EditorTool::create(ToolKind(i), container, *this);
}

void ToolSet::setTool(int number)
{
    if (std::exchange(current, number) == number) return;
    // The cursor and the read-out that followed the mouse belong to the tool that was left.
    for (EditorCursor* cursor : {&container.cursor(), &container.secondCursor()})
        if (cursor->get().hidden) cursor->setCursorHidden(false);
    for (const auto& view : container.getEditors()) {
        view->innermost().gestures.hover.reset();
        for (WexaEditor* editor : view->getShownSubEditors()) editor->innermost().gestures.hover.reset();
    }
    if (auto* listener = container.getUnmutedListener()) listener->toolChanged(number);
    container.repaintContainer();
    container.notifyContainerListeners();
}

EditorTool& ToolSet::getCurrentTool() const
{
    return *tools[size_t(current) < tools.size() ? current : 0];
}

ScrollZoomListener& ToolSet::getScrollZoom()
{
    return container.domainEngine();
}

void ToolSet::setZoomDragState(bool zoomDragging, bool zoomValuesToo)
{
    container.domainEngine().setZoomDragState(zoomDragging, zoomValuesToo);
}

void ToolSet::updateAllBounds()
{
    container.valueAxes().fitBounds(allViews);
}

bool ToolSet::hasSecondCursor() const
{
    return container.getSettings().secondCursor;
}

bool ToolSet::isCursorGrabOnly() const
{
    return container.getSettings().cursorGrabOnly;
}

EditorCursor& ToolSet::getCursor() const
{
    return getChosenCursor() == 1 ? container.secondCursor() : container.cursor();
}

bool ToolSet::hitTestCursor(juce::Point<int> point, const WexaEditor& view)
{
    const bool hitsFirst = container.cursor().hitTestCursor(point, view);
    const bool hitsSecond =
        !hitsFirst && hasSecondCursor() && container.secondCursor().hitTestCursor(point, view);
    if (hitsFirst || hitsSecond) chooseCursor(hitsSecond);
    return hitsFirst || hitsSecond;
}

bool ToolSet::isCursorVisible() const
{
    return getCursor().get().visible;
}

void ToolSet::setCursorPosition(double position, double value)
{
    getCursor().setCursorPosition(position, value);
}

void ToolSet::setCursorSelected(bool selected)
{
    getCursor().setCursorSelected(selected);
}

void ToolSet::setCursorVisible(bool visible)
{
    getCursor().setCursorVisible(visible);
}

void ToolSet::setCursorHidden(bool hidden)
{
    getCursor().setCursorHidden(hidden);
}

void ToolSet::beginRegion(double position, bool extend)
{
    container.region().beginRegion(position, extend);
}

void ToolSet::dragRegion(double anchor, double position)
{
    container.region().dragRegion(anchor, position);
}

void ToolSet::setRegion(ValueRange bounds)
{
    container.region().moveRegion(bounds);
}

void ToolSet::outputRegion()
{
    container.region().outputRegion();
}

void ToolSet::clearRegion()
{
    container.region().clearRegion();
}

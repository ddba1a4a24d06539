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
    if (auto* listener = container.getUnmutedListener()) listener->toolChanged(number);
    container.repaintContainer();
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
    container.valueAxes().handleContentChange(allViews);
}

bool ToolSet::hitTestCursor(juce::Point<int> point, const WexaEditor& view)
{
    return container.cursor().hitTestCursor(point, view);
}

bool ToolSet::isCursorVisible() const
{
    return container.cursor().get().visible;
}

void ToolSet::setCursorPosition(double position, double value)
{
    container.cursor().setCursorPosition(position, value);
}

void ToolSet::setCursorSelected(bool selected)
{
    container.cursor().setCursorSelected(selected);
}

void ToolSet::setCursorVisible(bool visible)
{
    container.cursor().setCursorVisible(visible);
}

void ToolSet::setCursorHidden(bool hidden)
{
    container.cursor().setCursorHidden(hidden);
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
    container.region().setRegion(bounds);
}

void ToolSet::outputRegion()
{
    container.region().outputRegion();
}

void ToolSet::clearRegion()
{
    container.region().clearRegion();
}

// Dividing the container's area. Widgets take their strips from the outside in; the strip of a hidden widget
// has no depth.
#include "editors/container/frame.h"

#include "editors/widgets/widget.h"

namespace {

constexpr int collapsedToolbarDepth = 5;

int depthOf(const auto& widget)
{
    return widget.visible ? widget.size : 0;
}

int toolbarDepth(const ToolbarSettings& toolbar, bool collapsed)
{
    if (toolbar.mode == ToolbarMode::hidden) return 0;
    return collapsed ? collapsedToolbarDepth : toolbar.size;
}

Frame::Area removeFromEdge(Frame::Area& area, Edge edge, int depth)
{
    depth = std::max(depth, 0);
    switch (edge) {
    case Edge::top: return area.removeFromTop(depth);
    case Edge::left: return area.removeFromLeft(depth);
    case Edge::right: return area.removeFromRight(depth);
    default: return area.removeFromBottom(depth);
    }
}

}

Frame divideContainer(juce::Rectangle<int> bounds, const ContainerSettings& settings, bool toolbarCollapsed,
                      bool hasTabs)
{
    Frame frame;
    frame.whole = bounds;
    if (settings.vertical) {
        frame.whole = {bounds.getHeight(), bounds.getWidth()};
        frame.turn = clockwiseTurn(bounds.getWidth());
    }
    Frame::Area rest = frame.whole;
    frame.bufferChooser =
        removeFromEdge(rest, settings.bufferChooser.position, depthOf(settings.bufferChooser));
    frame.bufferPanel = rest;

    // A toolbar at a side has the full height; one above or below begins where the range ruler ends.
    const Edge toolbarEdge = settings.toolbar.position;
    const int toolbar = toolbarDepth(settings.toolbar, toolbarCollapsed);
    if (isSide(toolbarEdge)) frame.toolbar = removeFromEdge(rest, toolbarEdge, toolbar);
    frame.rangeRuler =
        removeFromEdge(rest, Edge::left, settings.rangeRulerVisible ? settings.rangeRulerSize : 0);
    if (!isSide(toolbarEdge)) frame.toolbar = removeFromEdge(rest, toolbarEdge, toolbar);

    // Tabs at the left get a column of their own, or the ruler would not stand over the views that it measures.
    if (hasTabs && settings.tabs.position == Edge::left)
        removeFromEdge(rest, Edge::left, depthOf(settings.tabs));
    frame.domainScrollbar = removeFromEdge(rest, Edge::bottom, depthOf(settings.domainScrollbar));
    frame.domainRuler = removeFromEdge(rest, settings.domainRuler.atTop ? Edge::top : Edge::bottom,
                                       depthOf(settings.domainRuler));
    frame.views = rest;
    return frame;
}

// Painting the container: its views and widgets, and the three layers that its owner lays over them.
#include "editors/container/arrangement.h"
#include "editors/container/cursor.h"
#include "editors/container/editorContainer.h"
#include "editors/container/widgets.h"

namespace {

/** Where the view's own track is seen: in a stack of all buffers, that is one of its sub-editors. */
const WexaEditor& placeOf(const WexaEditor& view)
{
    for (const WexaEditor* editor : view.getShownSubEditors())
        if (editor->data == view.data) return *editor;
    return view;
}

}

void EditorContainer::paint(juce::Graphics& g)
{
    widgets().followContainer();
    g.fillAll(settings.background);
}

void EditorContainer::paintOverChildren(juce::Graphics& g)
{
    if (!settings.cursorLayer && !widgets().getShownPanel()) drawCursors(g);
}

void EditorContainer::drawCursors(juce::Graphics& g) const
{
    cursor().draw(g);
    if (settings.secondCursor) secondCursor().draw(g);
}

std::vector<WexaEditor*> EditorContainer::getViewsOnLayer(EditorLayer layer) const
{
    // A tab in front is transparent to those behind it, unless it is a table. In the layout "mixedsuperposed", the
    // stack of other views also hides the tabs while its own tab is in front.
    const EditorTabbedContainer& tabs = arrangement().getTabs();
    const WexaEditor* tab = tabs.getCurrentView();
    const bool areTabsCovered = tab ? tab->placement.visible && tab->coversWholeArea()
                                    : isMixedSuperposedLayout() && tabs.isGroupVisible();
    const bool highlight = layer == EditorLayer::highlight;
    std::vector<WexaEditor*> views;
    if (!(highlight ? settings.highlightLayer : settings.progressLayer)) return views;
    for (const auto& view : editors) {
        const bool covered = areTabsCovered && view.get() != tab && view->isShownSuperposed();
        const bool draws = highlight ? view->hasHighlight() && !covered
                                     : view->getShowProgress() && view->isProgressActive();
        if (isShown(*view) && draws && placeOf(*view).isVisible()) views.push_back(view.get());
    }
    return views;
}

bool EditorContainer::isLayerEmpty(EditorLayer layer) const
{
    if (layer == EditorLayer::background) return false;
    if (widgets().getShownPanel()) return true;
    if (layer == EditorLayer::cursor)
        return !settings.cursorLayer ||
               !(cursor().isDrawn() || (settings.secondCursor && secondCursor().isDrawn()));
    return getViewsOnLayer(layer).empty();
}

void EditorContainer::paintLayer(juce::Graphics& g, EditorLayer layer)
{
    if (isLayerEmpty(layer)) return;
    if (layer == EditorLayer::background) return paintEntireComponent(g, true);
    if (layer == EditorLayer::cursor) return drawCursors(g);
    for (WexaEditor* view : getViewsOnLayer(layer)) {
        const juce::Graphics::ScopedSaveState saved(g);
        g.reduceClipRegion(placeOf(*view).getBounds());
        g.setOrigin(placeOf(*view).getPosition());
        layer == EditorLayer::highlight ? view->drawHighlight(g) : view->drawProgress(g);
    }
}

void EditorContainer::invalidateLayer(EditorLayer layer)
{
    if (layer == EditorLayer::cursor && !settings.cursorLayer) layer = EditorLayer::background;
    if (repaintSuspended)
        suspendedLayers.insert(layer);
    else if (onLayerChanged)
        onLayerChanged(layer);
}

void EditorContainer::setRepaintSuspended(bool on)
{
    repaintSuspended = on;
    outsideListeners.call(&WexaContainerListener::setRepaintSuspended, on);
    if (!on)
        for (const EditorLayer layer : std::exchange(suspendedLayers, {})) invalidateLayer(layer);
}

void EditorContainer::invalidateLayers()
{
    using enum EditorLayer;
    for (EditorLayer layer : {background, cursor, highlight, progress}) invalidateLayer(layer);
}

void EditorContainer::repaintContainer()
{
    invalidateLayer(EditorLayer::background);
}

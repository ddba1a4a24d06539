// What follows when properties of views or their data have changed.
#include "editors/container/arrangement.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/container/valueAxes.h"
#include "editors/container/widgets.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

bool keepsView(DomainRefresh refresh, const DomainEngine& engine)
{
    switch (refresh) {
    case DomainRefresh::keepViewIfZoomed: return !engine.isDomainZoomOne() || engine.isScrolledOverSameData();
    case DomainRefresh::keepViewIfShifted: return !engine.showsWholeDomain();
    default: return refresh == DomainRefresh::keepView;
    }
}

/**
    What a change of the data does to the domain. For the kinds with `none`, the code that reports the change
    updates the domain itself.
*/
DomainRefresh domainRefreshAfter(TrackChange change)
{
    switch (change) {
    case TrackChange::timing: return DomainRefresh::showAll;
    case TrackChange::inserted:
    case TrackChange::removed:
    case TrackChange::ringAdvanced:
    case TrackChange::viewState: return DomainRefresh::none;
    default: return DomainRefresh::keepViewIfZoomed;
    }
}

}

void EditorContainer::refreshViews(ViewIndex index, const ViewRefresh& refresh)
{
    // First, since the domain asks the sub-editors too.
    if (refresh.views != RefreshedViews::none)
        refreshEditors(refresh.views == RefreshedViews::all
                           ? allViews
                           : ViewIndex(std::min(index.value, getNumEditors() - 1)),
                       Stale::dataAndRuler);
    if (refresh.arrangement && isMixedLayout()) enterLayout();
    if (refresh.arrangement || refresh.tabs) {
        arrangement().update();
        catchUpWithData();
    }
    if (refresh.domain != DomainRefresh::none)
        refreshDomain(asBeforeIf(keepsView(refresh.domain, domainEngine())));
    if (refresh.align) valueAxes().alignViewBounds();
    if (refresh.narrow) valueAxes().narrowBounds();
    if (refresh.cursorLayer) invalidateLayer(EditorLayer::cursor);
    if (refresh.highlightLayer) invalidateLayer(EditorLayer::highlight);
    if (refresh.progressLayer) invalidateLayer(EditorLayer::progress);
}

void EditorContainer::refreshEditors(ViewIndex index, Stale stale)
{
    if (index.value >= getNumEditors()) return;
    for (const auto& view : getAddressed(index)) {
        if (isRulerStale(stale)) view->passLookOn(); // a change of the look always updates the rulers
        view->markStale(stale);
    }
    if (isDataStale(stale)) markTablesStale();
    invalidateLayers();
    notifyContainerListeners();
}

void EditorContainer::rearrange(SeenDomain seen)
{
    arrangement().update();
    refreshDomain(seen);
}

void EditorContainer::refreshDomain(SeenDomain seen)
{
    domainEngine().updateDomainBounds(seen);
    valueAxes().alignViewBounds();
    invalidateLayers();
}

void EditorContainer::resetViewDefaults(ViewIndex index)
{
    // Among the defaults is that a view is visible, a tab, and not the foremost.
    changeViews(index, {.tabs = true}, &WexaEditor::setDefaultAttributes);
}

bool EditorContainer::setViewBounds(ViewIndex index, ValueRange range)
{
    return getAlignViewBounds() ? valueAxes().setViewBounds(allViews, range)
                                : valueAxes().setSeenBounds(index, range);
}

void EditorContainer::scrollViewBounds(ViewIndex index, int pixels)
{
    changeViews(index, {}, [&](WexaEditor& view) { view.scrollBounds(pixels); });
    valueAxes().shareBoundsOf(index);
}

void EditorContainer::zoomViewBounds(ViewIndex index, int pixels)
{
    changeViews(index, {}, [&](WexaEditor& view) { view.zoomBounds(pixels); });
    valueAxes().shareBoundsOf(index);
}

/** Tells the open panel, or else the addressed views that are seen; false when no view was told. */
template <typename Tell>
bool EditorContainer::tellOfData(ViewIndex index, Tell tellView)
{
    const auto tell = [&](WexaEditor& view) {
        try {
            tellView(view);
        } catch (const std::bad_alloc&) {
            getListener()->outOfMemory(view.data.track);
        }
    };
    WexaEditor* panel = widgets().getShownPanel();
    if (panel) tell(*panel);
    bool told = false;
    for (const auto& view : getAddressed(index)) {
        if (panel || !isShown(*view)) {
            if (std::ranges::count(missedChanges, view.get(), &SafePointer<WexaEditor>::getComponent) == 0)
                missedChanges.emplace_back(view.get());
            continue;
        }
        view->followSelection();
        view->dropMovedEdit();
        tell(*view);
        const std::vector<WexaEditor*> panes = view->getShownSubEditors();
        for (WexaEditor* pane : panes) {
            pane->dropMovedEdit();
            tell(*pane);
        }
        const auto hasOtherBounds = [&](const WexaEditor* pane) {
            return pane->getValueBounds() != view->getValueBounds() ||
                   pane->getOwnColumnBounds() != view->getOwnColumnBounds();
        };
        if (view->boundsFollowData() && std::ranges::any_of(panes, hasOtherBounds)) view->passLookOn();
        told = true;
    }
    invalidateLayers();
    return told;
}

void EditorContainer::notifyEditorDataChanged(ViewIndex index, TrackChange change)
{
    if (isTrackForBuffersLayout()) arrangement().update(); // the buffers may be others
    if (!tellOfData(index, [&](WexaEditor& view) { view.handleTrackChange(change, true); })) return;
    DomainRefresh domain = domainRefreshAfter(change);
    const bool isEdit = domain == DomainRefresh::keepViewIfZoomed && change != TrackChange::domainOnly;
    if (isEdit && domainEngine().hasRoomForData()) domain = DomainRefresh::keepView;
    refreshViews(index, {.views = RefreshedViews::none, .domain = domain, .align = true});
}

void EditorContainer::notifyEditorDataRangeChanged(ViewIndex index, TrackChange change, FrameRange frames)
{
    if (tellOfData(index, [&](WexaEditor& view) { view.dataChanged(change, frames); }))
        valueAxes().followNewFrames(index);
}

void EditorContainer::catchUpWithData()
{
    for (const auto& view : std::exchange(missedChanges, {}))
        if (const ViewIndex index = getEditorIndex(view); index != ViewIndex())
            tellOfData(index,
                       [](WexaEditor& seen) { seen.handleTrackChange(TrackChange::everything, true); });
}

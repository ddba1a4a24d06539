// The container's list of views: what is in it, which view is foremost, and which are visible.
#include "editors/container/arrangement.h"
#include "editors/container/cursor.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/container/thumbnails.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

void deselectAll(WexaEditor& view, WexaEditorListener* listener)
{
    const Indices before = view.getSelectionData();
    view.clearToPlace();
    if (listener && !view.isTable() && view.getSelectionData() != before)
        listener->selectionChanged(view, {}, {});
}

}

std::unique_ptr<WexaEditor> EditorContainer::createEditor(WexaData data, const WexaGuiInterface* table)
{
    if (table) try {
            return createView({data, *table, *this, *getListener()});
        } catch (const std::bad_alloc&) {
            getListener()->outOfMemory(data.track);
            return nullptr;
        }
    if (auto* listener = getUnmutedListener())
        listener->postMessage("WexaEditor error: this object doesen't support given gui interface");
    return nullptr;
}

WexaEditor* EditorContainer::getEditor(ViewIndex index) const
{
    return size_t(index.value) < editors.size() ? editors[index.value].get() : nullptr;
}

ViewIndex EditorContainer::getEditorIndex(const WexaEditor* view) const
{
    const auto found = std::ranges::find(editors, view, &std::unique_ptr<WexaEditor>::get);
    return ViewIndex(found == editors.end() ? -1 : int(found - editors.begin()));
}

ViewIndex EditorContainer::getViewIndex(const juce::String& name) const
{
    const auto found = std::ranges::find(editors, name, &WexaEditor::getEditorName);
    return ViewIndex(found == editors.end() ? -1 : int(found - editors.begin()));
}

std::span<const std::unique_ptr<WexaEditor>> EditorContainer::getAddressed(ViewIndex index) const
{
    if (index.value < 0 || editors.empty()) return editors;
    return getEditors().subspan(std::min(size_t(index.value), editors.size() - 1), 1);
}

bool EditorContainer::isShown(const WexaEditor& view)
{
    const EditorPlacement& place = view.placement;
    return place.visible &&
           (!place.hideNotForemost || place.isForemost || view.container.isJuxtaposedLayout() ||
            (view.container.isMixedLayout() && !view.hasSuperposedLayout()));
}

void EditorContainer::setEditors(Editors views)
{
    const Batch batch(*this);
    takeOutViews();
    editors = std::move(views);
    viewsChanged();
    rearrange(SeenDomain::all);
}

/** Changes the list of views. The foremost view stays the foremost, wherever it stands afterwards. */
template <typename Change>
void EditorContainer::changeList(Change change)
{
    const WexaEditor* front = getForemostEditor();
    change();
    if (const ViewIndex index = getEditorIndex(front); index.value >= 0) foremost = index;
    if (!getForemostEditor()) foremost = ViewIndex(0);
    viewsChanged();
}

void EditorContainer::insertEditor(ViewIndex index, std::unique_ptr<WexaEditor> view)
{
    const Batch batch(*this);
    if (!getEditor(index)) index = ViewIndex(getNumEditors());
    arrangement().shareEqually();
    changeList([&] { editors.insert(editors.begin() + index.value, std::move(view)); });
    rearrange(asBeforeIf(!domainEngine().showsWholeDomain()));
}

std::unique_ptr<WexaEditor> EditorContainer::replaceEditor(ViewIndex index, std::unique_ptr<WexaEditor> view)
{
    if (!getEditor(index)) return view;
    const Batch batch(*this);
    const bool comesToFront = isMixedLayout() && view->hasSuperposedLayout();
    std::swap(editors[index.value], view);
    removeChildComponent(view.get());
    viewsChanged();
    if (comesToFront) setForemostEditor(index);
    rearrange(SeenDomain::asBefore);
    return view;
}

std::unique_ptr<WexaEditor> EditorContainer::removeEditor(ViewIndex index)
{
    if (!getEditor(index)) return nullptr;
    const Batch batch(*this);
    std::unique_ptr<WexaEditor> view = std::move(editors[index.value]);
    removeChildComponent(view.get());
    arrangement().shareEqually();
    changeList([&] { editors.erase(editors.begin() + index.value); });
    rearrange(asBeforeIf(!domainEngine().showsWholeDomain()));
    // The part that is shown may have been one of the removed view's data alone.
    if (domain.shown.upper <= domain.bounds.lower || domain.shown.lower >= domain.bounds.upper)
        refreshDomain(SeenDomain::all);
    return view;
}

void EditorContainer::moveEditor(ViewIndex from, ViewIndex to)
{
    if (!getEditor(from) || !getEditor(to) || from == to) return;
    changeList([&] {
        std::unique_ptr<WexaEditor> view = std::move(editors[from.value]);
        editors.erase(editors.begin() + from.value);
        editors.insert(editors.begin() + to.value, std::move(view));
    });
    refreshEditors(allViews, Stale::dataAndRuler);
}

EditorContainer::Editors EditorContainer::takeOutViews()
{
    Editors views = std::exchange(editors, {}); // the list is empty before the first view goes
    for (const auto& view : views) removeChildComponent(view.get());
    foremost = ViewIndex(0);
    arrangement().shareEqually();
    viewsChanged();
    return views;
}

EditorContainer::Editors EditorContainer::removeAllEditors()
{
    Editors views = takeOutViews();
    cursor().resetPosition();
    secondCursor().resetPosition();
    domain = {};
    return views;
}

void EditorContainer::viewsChanged()
{
    if (thumbnails) thumbnails->dropViews();
    for (const auto& view : editors) {
        addChildComponent(*view);
        view->updatePlaceholder();
    }
    arrangement().update();
}

/** After a change of the layout, or of the views' roles in a mixed one. */
void EditorContainer::enterLayout()
{
    EditorTabbedContainer& tabs = arrangement().getTabs();
    const std::vector<WexaEditor*> tabViews = tabs.getViews();
    if (isMixedSuperposedLayout() && !tabViews.empty()) {
        tabs.bringToFront(*tabViews.front());
        const ViewIndex last = getEditorIndex(tabViews.back());
        if (std::exchange(foremost, last) != last) getListener()->foremostChanged(last);
    } else if (WexaEditor* view = getForemostEditor()) {
        tabs.bringToFront(*view);
    }
    for (const auto& view : editors) view->updatePlaceholder();
    arrangement().shareEqually();
    arrangement().update();
    catchUpWithData();
    refreshEditors(allViews, Stale::dataAndRuler);
}

void EditorContainer::setForemostEditor(ViewIndex index)
{
    WexaEditor* view = getEditor(index);
    if (!view) return;
    const bool tabChanged = arrangement().getTabs().bringToFront(*view);
    if (!tabChanged && index == foremost) return;
    swapForemost(index);
    if (tabChanged) notifyEditorDataChanged(allViews, TrackChange::domainOnly);
    getListener()->foremostChanged(index);
}

void EditorContainer::makeEditorForemost(ViewIndex index)
{
    if (!getEditor(index) || index == foremost) return;
    swapForemost(index);
    getListener()->foremostChanged(index);
}

void EditorContainer::swapForemost(ViewIndex index)
{
    if (WexaEditor* previous = getForemostEditor(); previous && index != foremost)
        deselectAll(*previous, getUnmutedListener());
    foremost = index;
    arrangement().update();
    catchUpWithData();
    if (auto* listener = getUnmutedListener()) {
        listener->editorNotification(allViews, "foremost");
        listener->setCurrentViewIndex(index);
    }
    refreshEditors(allViews, Stale::dataAndRuler);
}

void EditorContainer::setViewName(ViewIndex index, const juce::String& name)
{
    if (!getEditor(index)) return;
    changeViews(index, {}, [&](WexaEditor& view) {
        view.placement.placeholderLabel = name;
        view.setEditorName(name);
    });
}

void EditorContainer::setEditorVisible(ViewIndex index, bool visible)
{
    const auto change = [&](WexaEditor& view) {
        const bool differs = view.placement.visible != visible;
        view.setVisibleFlag(visible);
        return differs;
    };
    if (!changeViews(index, {.views = RefreshedViews::all, .narrow = true}, change)) return;
    arrangement().shareEqually();
    arrangement().update();
    catchUpWithData();
    // Where the views lie on each other, the user looks at one of the others: its axis must not change.
    refreshDomain(asBeforeIf(isSuperposedLayout() || !domainEngine().isDomainZoomOne()));
}

void EditorContainer::soloEditor(ViewIndex index)
{
    const WexaEditor* solo = getEditor(index);
    if (!solo) return;
    const Batch batch(*this);
    const bool isAlone = std::ranges::all_of(
        editors, [&](const auto& view) { return view->placement.visible == (view.get() == solo); });
    for (int i = 0; i < getNumEditors(); ++i) setEditorVisible(ViewIndex(i), isAlone || i == index.value);
    setForemostEditor(index);
}

// Placing the tabs and the stack. The six layouts are three cases: the stack lies inside the tabs' area, the
// tabs lie in the stack, or there is only one of the two.
#include "editors/container/arrangement.h"

#include "editors/container/editorContainer.h"
#include "editors/container/widgets.h"

namespace {

void placeView(WexaEditor& view, juce::Rectangle<int> bounds, bool visible)
{
    if (view.getLocalBounds() != bounds.withZeroOrigin()) view.markStale(Stale::dataAndRuler);
    view.setBounds(bounds);
    view.setVisible(visible && !bounds.isEmpty());
}

bool showsRuler(const WexaEditor* view)
{
    return view && view->isVisible() && view->placement.visible && view->innermost().placement.hasRangeRuler;
}

}

void Arrangement::release()
{
    if (--holds == 0 && pending) update();
}

void Arrangement::setEditorSizes(std::span<const float> sizes)
{
    stack.requestSizes(sizes);
    update();
}

void Arrangement::update()
{
    markForemost();
    pending = holds > 0;
    if (pending) return;

    Widgets& widgets = container.widgets();
    const Frame frame = divideContainer(container.getLocalBounds(), container.getSettings(),
                                        widgets.isToolbarCollapsed(), tabs.exist());
    widgets.place(frame);
    Frame::Area tabViews;
    if (container.isMixedLayout() && !container.isMixedSuperposedLayout()) {
        tabViews = tabs.place(placeStack(frame.views, frame).value_or(Frame::Area()), frame);
        const bool belowTabBar = tabs.exist() && container.isMixedJuxtaposedLayout();
        viewsArea = frame.turned(belowTabBar ? frame.views.withTop(tabViews.getY()) : frame.views);
    } else {
        tabViews = tabs.place(frame.views, frame);
        placeStack(tabViews, frame);
        viewsArea = frame.turned(tabViews);
    }
    placeTabViews(tabViews, frame);
    container.invalidateLayers();
}

/** Tabs in a stack have a view in front even while a stacked view is the foremost one. */
void Arrangement::markForemost()
{
    const WexaEditor* current = tabs.getCurrentView();
    for (const auto& view : container.getEditors())
        view->setForemost(view.get() == (tabs.holds(*view) ? current : container.getForemostEditor()));
}

std::vector<Stack::Item> Arrangement::getStackItems()
{
    std::vector<Stack::Item> items;
    if (WexaEditor* foremost = container.getForemostEditor(); foremost && container.isTrackForBuffersLayout())
        for (WexaEditor* editor : foremost->getSubEditors()) items.push_back({editor});
    adoptSubEditors(items);

    for (const auto& view : container.getEditors())
        if (!tabs.holds(*view)) items.push_back({view.get(), view->placement.visible});
    if (container.isMixedLayout() && !container.isMixedSuperposedLayout() && tabs.exist())
        items.emplace(container.isMixedJuxtaposedLayout() ? items.begin() : items.end());
    return items;
}

void Arrangement::adoptSubEditors(const std::vector<Stack::Item>& items)
{
    if (std::ranges::equal(items, subEditors, {}, &Stack::Item::view,
                           [](const auto& held) { return held.getComponent(); }))
        return;
    for (const auto& editor : std::exchange(subEditors, {})) container.removeChildComponent(editor);
    for (const Stack::Item& item : items) {
        container.addChildComponent(item.view);
        subEditors.emplace_back(item.view);
    }
}

std::optional<Frame::Area> Arrangement::placeStack(Frame::Area area, const Frame& frame)
{
    const WexaEditor* foremost = container.getForemostEditor();
    bool shown = !container.isMixedSuperposedLayout() || tabs.isGroupVisible();
    if (container.isTrackForBuffersLayout() && foremost) shown = foremost->placement.visible;

    const std::vector<Stack::Item> items = getStackItems();
    const std::vector<Frame::Area>& areas = stack.place(items, area, frame);
    for (const auto& bar : stack.getBars()) bar->setVisible(shown);
    std::optional<Frame::Area> tabsArea;
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i].view)
            placeView(*items[i].view, frame.turned(areas[i]), shown);
        else
            tabsArea = areas[i];
    }
    return tabsArea;
}

/**
    Places the tabs' views in the order of the list, with the current one in front. A stack that shares their area
    lies at the back, as it can't be seen through, or in front while its own tab is the current one.
*/
void Arrangement::placeTabViews(Frame::Area area, const Frame& frame)
{
    WexaEditor* current = tabs.getCurrentView();
    const bool showOthers = !container.isTrackForBuffersLayout();
    const std::vector<WexaEditor*> views = tabs.getViews();
    for (auto view = views.rbegin(); view != views.rend(); ++view) {
        const bool shown = *view == current ? subEditors.empty() : showOthers;
        placeView(**view, frame.turned(area), shown && EditorContainer::isShown(**view));
        (*view)->toBack();
    }
    if (!current) return;
    for (WexaEditor* view : views) view->toFront(false);
    current->toFront(false);
}

WexaEditor* Arrangement::getFirstShownView() const
{
    if (!subEditors.empty() && subEditors.front()) return subEditors.front();
    WexaEditor* foremost = container.getForemostEditor();
    if (!foremost || foremost->placement.visible || !container.isSuperposedLayout()) return foremost;
    const auto views = container.getEditors();
    const auto shown = std::ranges::find_if(views, [](const auto& view) { return view->placement.visible; });
    return shown == views.end() ? nullptr : shown->get();
}

std::vector<WexaEditor*> Arrangement::getViewsWithRulers() const
{
    std::vector<WexaEditor*> views(subEditors.begin(), subEditors.end());
    WexaEditor* current = container.isSuperposedLayout() ? getFirstShownView() : tabs.getCurrentView();
    if (views.empty() && current) {
        // If the current tab has no value ruler, the nearest tab before it that has one lends its ruler.
        std::vector<WexaEditor*> upToCurrent = tabs.getViews();
        while (upToCurrent.back() != current) upToCurrent.pop_back();
        const auto found = std::find_if(upToCurrent.rbegin(), upToCurrent.rend(), showsRuler);
        if (found != upToCurrent.rend() && (*found == current || !current->coversWholeArea()))
            views.push_back(*found);
    }
    if (!current || !container.isMixedSuperposedLayout())
        for (const auto& view : container.getEditors())
            if (!tabs.holds(*view)) views.push_back(view.get());
    std::erase_if(views, std::not_fn(showsRuler));
    return views;
}

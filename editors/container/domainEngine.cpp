// The bounds, the zoom and the scrolling of the shared domain. Every change of the shown part goes through
// `show`, which refuses ranges that can't be drawn.
#include "editors/container/domainEngine.h"

#include "editors/container/editorContainer.h"
#include "editors/container/valueAxes.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/widgets/domainWindow.h"

#include <numeric>

namespace {

constexpr double leastZoomAtPointer = 0.0001;
constexpr double widthOfEndlessData = 1.1;

bool isFinite(ValueRange range)
{
    return isFiniteValue(range.lower) && isFiniteValue(range.upper);
}

ValueRange domainOf(WexaEditor& view)
{
    view.updateDomainFromData(true);
    return view.getDataDomain();
}

bool covers(ValueRange whole, ValueRange part)
{
    return whole.joined(part) == whole;
}

/** Bounds that can be divided by and drawn, whatever the data say. */
ValueRange repaired(ValueRange data)
{
    const double width = std::abs(data.extent());
    const double lower = isFiniteValue(data.lower) ? data.lower : 0;
    return {lower, lower + (isFiniteValue(width) ? oneIfZero(width) : widthOfEndlessData)};
}

}

void DomainEngine::setMainTrack(ViewIndex index, const juce::String& name, bool keepView)
{
    mainTrack = index;
    mainTrackName = name;
    container.refreshDomain(asBeforeIf(keepView));
}

WexaEditor* DomainEngine::getMainView() const
{
    if (mainTrack.value >= 0 || mainTrackName.isEmpty()) return container.getEditor(mainTrack);
    WexaEditor* named = container.getEditor(container.getViewIndex(mainTrackName));
    return named ? named : container.getEditor(ViewIndex(container.getNumEditors() - 1));
}

ValueRange DomainEngine::getBoundsOfData() const
{
    if (WexaEditor* main = getMainView()) return domainOf(*main);
    WexaEditor* front = container.getForemostEditor();
    if (!front) return state.bounds;
    const juce::String align = front->getDomainAlign();
    if (align.isEmpty()) return domainOf(*front);

    std::optional<ValueRange> all;
    for (const auto& view : container.getEditors()) {
        if (!EditorContainer::isShown(*view) || !view->showsDomainGrid() || view->getDomainAlign() != align)
            continue;
        if (const ValueRange own = domainOf(*view); isFinite(own)) all = own.joined(all.value_or(own));
    }
    return all.value_or(ValueRange{0, 1});
}

bool DomainEngine::showsWholeDomain() const
{
    return state.shown == state.bounds || (isDomainZoomOne() && covers(state.shown, state.bounds));
}

bool DomainEngine::isScrolledOverSameData() const
{
    return state.shown != state.bounds && repaired(getBoundsOfData()) == state.bounds;
}

bool DomainEngine::hasRoomForData() const
{
    if (!showsWholeDomain()) return false;
    const WexaEditor* plot = getPlot();
    if (plot && plot->getNumElements(plot->data) == 1) return covers(state.shown, getBoundsOfData());
    return state.shown != state.bounds && covers(state.shown, repaired(getBoundsOfData()));
}

const WexaEditor* DomainEngine::getPlot() const
{
    const WexaEditor* front = container.getForemostEditor();
    return front && !front->hasTimeDomain() ? front : nullptr;
}

bool DomainEngine::widenPlot()
{
    if (!getPlot() || !showsWholeDomain()) return false;
    updateDomainBounds(SeenDomain::asBefore);
    setDomain(state.shown.joined(state.bounds));
    state.zoom = 1;
    return true;
}

void DomainEngine::restartPlot()
{
    const WexaEditor* plot = getPlot();
    if (!plot || plot->getNumElements(plot->data) > 0 || !showsWholeDomain()) return;
    updateDomainBounds(SeenDomain::all);
    state.zoom = 1;
}

bool DomainEngine::updateDomainBounds(SeenDomain seen)
{
    if (std::ranges::none_of(container.getEditors(),
                             [](const auto& view) { return view->placement.visible; }))
        return false;
    const DomainState before = state;
    const bool showedAll = showsWholeDomain();
    const ValueRange data = getBoundsOfData();
    // A single point has no extent, so an axis that already shows it can stay as it is.
    const bool keepsAxis = showedAll && seen == SeenDomain::asBefore;
    const bool isShown = keepsAxis && data.extent() == 0 && state.shown.contains(data.lower);
    state.bounds = isShown ? state.shown : repaired(data);
    if (seen == SeenDomain::all || state.shown.extent() == 0)
        show(state.bounds);
    else if (state.bounds != before.bounds || state.zoom != 1)
        followShownDomain(state);
    if (showedAll) state.zoom = 1; // so that new data are shown whole
    if (state.bounds != before.bounds) refreshViews();
    return state.bounds != before.bounds;
}

void DomainEngine::resetDomain()
{
    updateDomainBounds(SeenDomain::all);
    resetDomainZoom(false);
}

void DomainEngine::setDomain(ValueRange shown)
{
    if (shown == state.shown) return;
    if (shown.extent() == 0) shown.upper += 1;
    show(between(shown.lower, shown.upper));
}

void DomainEngine::setDomainCentreAndRange(std::optional<double> centre, std::optional<double> range)
{
    const ValueRange visible = getVisibleDomain();
    const double middle = centre.value_or(std::midpoint(visible.lower, visible.upper));
    const double asked = range.value_or(visible.extent());
    const double width = asked > 0 ? asked : 1;
    setDomain({middle - width / 2, middle + width / 2});
}

void DomainEngine::setDomainZoom(double zoom)
{
    if (zoom == state.zoom || !std::isfinite(zoom)) return;
    storeZoom(state, std::max(zoom, leastDomainZoom));
    refreshViews();
}

ValueRange DomainEngine::getVisibleDomain() const
{
    const WexaEditor* first = container.getEditor(ViewIndex(0));
    if (!first) return {};
    if (first->getLocalBounds().isEmpty()) return state.shown;
    return {first->domainAtPixel(0), first->domainAtPixel(first->getAxes().length)};
}

void DomainEngine::setZoomDragState(bool zoomDragging, bool zoomValuesToo)
{
    zoomValues = zoomValuesToo;
    if (std::exchange(state.zoomDragging, zoomDragging) != zoomDragging) refreshViews();
}

void DomainEngine::scrollDomainTo(double start)
{
    if (container.getNumEditors() == 0 || start == state.shown.lower) return;
    // Rounding must not change a zoom of exactly 1, which decides whether new data are shown whole.
    const double zoom = state.zoom;
    show({start, start + state.shown.extent()});
    state.zoom = zoom;
}

void DomainEngine::scrollDomainByPixels(int pixels)
{
    const WexaEditor* first = container.getEditor(ViewIndex(0));
    if (first)
        scrollDomainTo(state.shown.lower -
                       pixels * state.shown.extent() / oneIfZero(first->getAxes().length));
}

void DomainEngine::zoomDomainBy(int steps)
{
    if (steps != 0) show(zoomedDomain(state, steps, state.shown.lower, leastDomainZoom));
}

void DomainEngine::zoomDomainAt(int steps, int pixel)
{
    const WexaEditor* first = container.getEditor(ViewIndex(0));
    if (!first || steps == 0) return;
    const double anchor = first->domainAtPixel(pixel);
    const ValueRange before = state.shown;
    show(zoomedDomain(state, steps, anchor, leastZoomAtPointer));

    WexaEditor* view = zoomValues ? getViewWithFreeBounds() : nullptr;
    if (!view) return;
    // The values are zoomed by the same factor, about their middle.
    const ValueRange values = view->getValueBounds();
    const double middle = std::midpoint(values.lower, values.upper);
    const double reach = values.extent() / 2 * state.shown.extent() / oneIfZero(before.extent());
    if (reach > 0) container.setViewBounds(view->getViewIndex(), {middle - reach, middle + reach});
}

bool DomainEngine::resetDomainZoom(bool includeValues)
{
    const WexaEditor* view = includeValues ? getViewWithFreeBounds() : nullptr;
    if (view) container.valueAxes().fitBounds(view->getViewIndex());
    if (isDomainZoomOne() && state.shown == state.bounds) return view != nullptr;
    show(state.bounds);
    return true;
}

void DomainEngine::show(ValueRange shown)
{
    const bool moved = state.shown != shown;
    if (!showDomain(state, shown)) return;
    if (auto* listener = container.getUnmutedListener()) listener->domainChanged(shown);
    if (moved) refreshViews();
}

void DomainEngine::refreshViews()
{
    container.refreshEditors(allViews, Stale::data);
}

WexaEditor* DomainEngine::getViewWithFreeBounds() const
{
    WexaEditor* view = container.getForemostEditor();
    return view && view->hasValueBounds() && view->getAutoBounds() == 0 ? view : nullptr;
}

// Sharing out the stack's height, and what a drag of a bar does to the shares.
#include "editors/container/stack.h"

#include "editors/container/editorContainer.h"
#include "editors/framework/interfaces/editorListener.h"

#include <numeric>

namespace {

constexpr int placeholderHeight = 10;
constexpr int leastDraggedHeight = 10;
constexpr float noShare = -1; // the weight of an item that is only as high as a placeholder

}

bool Stack::hasPlace(const Item& item) const
{
    return item.shown || container.usePlaceholders();
}

/**
    A list with an entry for every item is taken as it is. In a mixed layout, a shorter list holds the sizes
    of the visible views, and the tabs get their mean. In other layouts a shorter list is ignored.
*/
void Stack::takeRequestedSizes()
{
    std::vector<float> sizes = std::exchange(requested, {});
    for (float& size : sizes) size = std::isfinite(size) ? std::max(size, 0.f) : 0;
    if (sizes.size() >= items.size()) {
        weights.assign(sizes.begin(), sizes.begin() + std::ssize(items));
    } else if (container.isMixedLayout()) {
        const float mean = std::reduce(sizes.begin(), sizes.end()) / float(sizes.size());
        weights.clear();
        auto next = sizes.begin();
        for (const Item& item : items)
            weights.push_back(!item.view ? mean : item.shown && next != sizes.end() ? *next++ : noShare);
    }
}

std::vector<double> Stack::shareOut(int height) const
{
    const int fixedHeight = container.usePlaceholders() ? placeholderHeight : 0;
    std::vector<double> shares(items.size(), 1);
    if (weights.size() == items.size()) shares.assign(weights.begin(), weights.end());
    for (size_t i = 0; i < items.size(); ++i)
        if (!items[i].shown) shares[i] = noShare;

    const auto numFixed = std::ranges::count(shares, noShare);
    const double total = std::reduce(shares.begin(), shares.end()) - double(numFixed) * noShare;
    const double room = std::max(0., height - double(numFixed) * fixedHeight);
    for (double& share : shares) {
        if (share == noShare)
            share = fixedHeight;
        else
            share = total > 0 ? room * share / total : room / double(std::ssize(items) - numFixed);
    }
    return shares;
}

const std::vector<Frame::Area>& Stack::place(std::vector<Item> newItems, Frame::Area area, const Frame& frame)
{
    items = std::move(newItems);
    containerHeight = frame.whole.getHeight();
    if (!requested.empty() && !items.empty()) takeRequestedSizes();

    neighbours.clear();
    std::optional<size_t> above;
    for (size_t i = 0; i < items.size(); ++i) {
        if (!hasPlace(items[i])) continue;
        if (above) neighbours.emplace_back(*above, i);
        above = i;
    }
    // Bars that would leave the views less room than they take themselves are left out.
    const SplitSettings& split = container.getSettings().split;
    if (!split.visible || 2 * std::ssize(neighbours) * split.size > area.getHeight()) neighbours.clear();
    const int gap = neighbours.empty() ? 0 : std::max(split.size, 0);

    areas.clear();
    const std::vector<double> heights = shareOut(area.getHeight() - gap * int(neighbours.size()));
    double top = area.getY();
    for (size_t i = 0; i < items.size(); ++i) {
        const auto edge = [&](double y) { return std::min(int(y + 0.001), area.getBottom()); };
        areas.push_back(area.withY(edge(top)).withHeight(edge(top + heights[i]) - edge(top)));
        if (hasPlace(items[i])) top += heights[i] + gap;
    }

    bars.resize(neighbours.size());
    for (size_t bar = 0; bar < bars.size(); ++bar)
        placeBar(bar, area.withY(areas[neighbours[bar].first].getBottom()).withHeight(gap), frame);
    return areas;
}

void Stack::placeBar(size_t bar, Frame::Area area, const Frame& frame)
{
    if (!bars[bar]) {
        bars[bar] = std::make_unique<EditorResizerBar>(container, container.getSettings().split,
                                                       static_cast<EditorResizerListener&>(*this), int(bar));
        container.addChildComponent(*bars[bar]);
    }
    bars[bar]->place(area, Edge::top, frame.turn);
}

std::vector<float> Stack::getSizes() const
{
    std::vector<float> sizes;
    for (const Frame::Area& area : areas)
        sizes.push_back(float(area.getHeight() / oneIfZero(containerHeight)));
    return requested.empty() ? sizes : requested;
}

int Stack::getResizerPosition(int bar) const
{
    return areas[neighbours[bar].first].getBottom();
}

void Stack::resizerMoved(int bar, int position)
{
    const auto [above, below] = neighbours[bar];
    const int both = areas[above].getHeight() + areas[below].getHeight();
    if (!items[above].shown || !items[below].shown || both < 2 * leastDraggedHeight) return;
    weights.clear();
    for (const Frame::Area& area : areas) weights.push_back(float(area.getHeight()));
    weights[above] =
        float(std::clamp(position - areas[above].getY(), leastDraggedHeight, both - leastDraggedHeight));
    weights[below] = float(both) - weights[above];
    container.resized();
}

void Stack::resizerReleased(int)
{
    std::vector<EditorAtom> atoms{"split"};
    for (const auto& view : container.getEditors())
        atoms.emplace_back(container.isVerticalOrientation() ? view->getWidth() : view->getHeight());
    if (auto* listener = container.getUnmutedListener()) listener->outputAtoms(atoms);
    container.refreshEditors(allViews, Stale::dataAndRuler);
}

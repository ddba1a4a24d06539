// A stack of items, one above the other, and the bars between them that the mouse drags.
//
// The stack remembers proportions, not pixels, so it fills whatever area it is given. It doesn't move its
// items: `place` answers with an area for each.
#pragma once

#include "editors/container/frame.h"
#include "editors/widgets/resizerBar.h"

#include <memory>
#include <span>
#include <vector>

class EditorContainer;

class Stack : private EditorResizerListener
{
public:
    struct Item
    {
        WexaEditor* view = nullptr; // null: the tabs, as one item
        bool shown = true;          // a hidden view has a placeholder's height, or none
    };

    explicit Stack(EditorContainer& container) : container(container) {}

    /** Sets the proportions for the next call of `place` that has items. */
    void requestSizes(std::span<const float> sizes) { requested.assign(sizes.begin(), sizes.end()); }
    void shareEqually() { weights.clear(); }
    /** Each item's part of the container's height. */
    std::vector<float> getSizes() const;

    /** Shares out the area, puts the bars in place and answers with the area of each item. */
    const std::vector<Frame::Area>& place(std::vector<Item>, Frame::Area, const Frame&);
    std::span<const std::unique_ptr<EditorResizerBar>> getBars() const { return bars; }

private:
    void takeRequestedSizes();
    std::vector<double> shareOut(int height) const;
    /** Whether the item takes room. A hidden item without a placeholder has none, and no bar either. */
    bool hasPlace(const Item&) const;
    void placeBar(size_t bar, Frame::Area, const Frame&);

    int getResizerPosition(int bar) const override;
    void resizerMoved(int bar, int position) override;
    void resizerReleased(int bar) override;

    EditorContainer& container;
    std::vector<Item> items;
    std::vector<Frame::Area> areas;
    std::vector<float> weights; // one an item, or none for equal shares
    std::vector<float> requested;
    std::vector<std::unique_ptr<EditorResizerBar>> bars;
    std::vector<std::pair<size_t, size_t>> neighbours; // the items above and below each bar
    int containerHeight = 0;
};

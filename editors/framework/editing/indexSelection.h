// The selected elements of a view: each index once, in ascending order, and quick to ask for while drawing.
//
// A track can shrink under its view. Call `prune` with the number of elements before the indices are used.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <vector>

class IndexSelection
{
public:
    bool contains(int index) const { return size_t(index) < marks.size() && marks[size_t(index)]; }
    bool empty() const { return sorted.empty(); }
    int first() const { return sorted.front(); }
    int last() const { return sorted.back(); }
    const std::vector<int>& indices() const { return sorted; }
    auto begin() const { return sorted.begin(); }
    auto end() const { return sorted.end(); }

    void clear();
    /** Cheapest in ascending order. A negative index is ignored. */
    void add(int index);
    void add(FrameRange);
    void remove(int index);
    /**
        Selects the indices below `count`. With `asRanges` the list holds pairs of a first and a last index.
    */
    void assign(const std::vector<int>&, bool asRanges, int count);
    void prune(int count);
    /** Call it after an element was inserted at the index: the selected ones behind it have moved by one. */
    void makeRoomAt(int index);

    /** The selection as runs of neighbours, the highest first: the order in which they can be removed. */
    std::vector<FrameRange> runsFromLast() const;

private:
    void collect();

    std::vector<int> sorted;
    std::vector<bool> marks;
};

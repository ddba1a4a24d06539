// A selection that remembers in which order the user has chosen its elements. A patch is told the elements in
// this order, so the first one can mark where a loop begins. When a chord is transposed, the note that was
// chosen first leads.
#pragma once

#include "editors/framework/editing/indexSelection.h"

class OrderedSelection
{
public:
    bool contains(int index) const { return set.contains(index); }
    bool empty() const { return set.empty(); }
    const std::vector<int>& inOrder() const { return order; }
    const IndexSelection& ascending() const { return set; }

    void add(int index)
    {
        if (!contains(index)) order.push_back(index);
        set.add(index);
    }
    void addInFront(int index)
    {
        if (!contains(index)) order.insert(order.begin(), index);
        set.add(index);
    }
    void clear() { *this = {}; }
    void remove(int index)
    {
        std::erase(order, index);
        set.remove(index);
    }
    /** Selects the indices below `count`, in ascending order, since they weren't chosen one by one. */
    void assign(const std::vector<int>& list, bool asRanges, int count)
    {
        set.assign(list, asRanges, count);
        order = set.indices();
    }
    void prune(int count)
    {
        std::erase_if(order, [=](int index) { return index >= count; });
        set.prune(count);
    }
    /** Takes the new indices of the selected elements after the track has changed, in the order in which
        these were chosen. The track has `count` elements now. */
    void follow(const std::vector<int>& indices, int count)
    {
        order = indices;
        set.assign(order, false, count);
    }
    /** Gives each selected element its new index. The track has `count` elements now. */
    template <typename NewIndexOf>
    void renumber(int count, NewIndexOf newIndexOf)
    {
        for (int& index : order) index = newIndexOf(index);
        set.assign(order, false, count);
    }

private:
    IndexSelection set;
    std::vector<int> order;
};

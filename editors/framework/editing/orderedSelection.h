// Selected elements, each once, in the order in which the user has chosen them. A patch is told them in this order, so
// it can tell where a loop begins; the first selected note leads when a chord is transposed.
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
    /** The selected elements that are left have these indices now, in the order in which they were chosen. */
    void follow(const std::vector<int>& indices, int count)
    {
        order = indices;
        set.assign(order, false, count);
    }
    /** Follows the elements to their new indices, of which there are `count`. */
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

// The selected notes, each once, in the order in which they were chosen: the first one leads when a chord is
// transposed, and the arrow keys go on from the two ends.
#pragma once

#include "editors/framework/editing/indexSelection.h"

class NoteSelection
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
    void remove(int index)
    {
        std::erase(order, index);
        set.remove(index);
    }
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
    /** Follows the notes to their new indices, of which there are `count`. */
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

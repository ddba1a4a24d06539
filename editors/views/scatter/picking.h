// What the mouse hits in a cloud, and the set in which a scatter plot keeps what was picked.
#pragma once

#include "editors/views/scatter/figures.h"

#include <set>

namespace scatter {

/** A point or a connection. Unlike a pointer it stays safe when the data are read again. */
struct Pick
{
    int buffer;
    int index;

    auto operator<=>(const Pick&) const = default;
};

/** A set of picks, in the order in which they were added. */
class Picks
{
public:
    bool contains(Pick pick) const { return members.contains(pick); }
    bool empty() const { return inOrder.empty(); }
    size_t size() const { return inOrder.size(); }
    auto begin() const { return inOrder.begin(); }
    auto end() const { return inOrder.end(); }

    void add(Pick pick)
    {
        if (members.insert(pick).second) inOrder.push_back(pick);
    }
    template <typename Test>
    void removeIf(Test test)
    {
        std::erase_if(inOrder, [&](Pick pick) { return test(pick) && members.erase(pick); });
    }
    /** Adds a pick, or removes it if it is there already. True if it is in the set afterwards. */
    bool toggle(Pick);
    void clear() { *this = {}; }

private:
    std::vector<Pick> inOrder;
    std::set<Pick> members;
};

bool hitsPoint(const Figures&, int point, Place pointer);
bool hitsConnection(const Figures&, const ScatterConnection&, Place pointer);
/** Whether a band touches the centre or the outline of a point, and doesn't just lie between the two. */
bool bandTouchesPoint(const Figures&, int point, juce::Rectangle<int> band);
bool bandTouchesConnection(const Figures&, const ScatterConnection&, juce::Rectangle<int> band);
bool lassoTouchesPoint(const Figures&, int point, const juce::Path& lasso);

}

// The names of all buffers as a row of tabs, and where each of them lies along it.
//
// There may be many thousands. Their names are measured once and the sums kept, so that finding the tabs in sight
// or under the pointer costs a bisection, whatever their number.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <juce_graphics/juce_graphics.h>

class IndexChooserListener;

class BufferTabs
{
public:
    /** Measures only the names that aren't what they were. */
    void read(IndexChooserListener*, const juce::Font&);
    /** Whether these tabs still have the names of their buffers. */
    bool areUpToDate(IndexChooserListener&, Interval<int> tabs) const;

    int size() const { return int(labels.size()); }
    /** The buffer's name, or its number when it has none. */
    const juce::String& getIndexLabel(int tab) const { return labels[tab]; }
    Interval<int> getSpan(int tab) const { return {starts[tab], starts[tab + 1] - gap}; }
    int getTabsLength() const { return starts.back() + 1; }
    /** The first and the last tab that reach into these pixels; none when the first is the greater. */
    Interval<int> getTabsIn(Interval<int> pixels) const;

private:
    static constexpr int gap = 2;

    juce::Font measuredWith;
    std::vector<juce::String> labels;
    std::vector<int> starts{1}; // one more than there are tabs
};

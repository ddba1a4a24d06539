// Measuring the tabs and finding them by pixel. A tab is as long as its label and a little padding.
#include "editors/widgets/bufferTabs.h"

#include "editors/framework/interfaces/editorListener.h"

namespace {

constexpr int padding = 4;

juce::String labelOf(IndexChooserListener& listener, int buffer)
{
    const juce::String name = listener.getBufferName(buffer);
    return name.isEmpty() ? juce::String(buffer + 1) : name;
}

}

void BufferTabs::read(IndexChooserListener* listener, const juce::Font& font)
{
    const int known = std::exchange(measuredWith, font) == font ? size() : 0;
    labels.resize(listener ? listener->getNumBuffers() : 0);
    std::vector<int> newStarts{starts.front()};
    for (int i = 0; i < size(); ++i) {
        const juce::String label = labelOf(*listener, i);
        const bool same = std::exchange(labels[i], label) == label && i < known;
        newStarts.push_back(newStarts.back() +
                            (same ? getSpan(i).extent() : font.getStringWidth(label) + padding) + gap);
    }
    starts = std::move(newStarts);
}

bool BufferTabs::areUpToDate(IndexChooserListener& listener, Interval<int> tabs) const
{
    if (listener.getNumBuffers() != size()) return false;
    for (int i = tabs.lower; i <= tabs.upper; ++i)
        if (labelOf(listener, i) != labels[i]) return false;
    return true;
}

Interval<int> BufferTabs::getTabsIn(Interval<int> pixels) const
{
    const auto lastStartingBy = [&](int pixel) {
        return int(std::ranges::upper_bound(starts, pixel) - starts.begin()) - 1;
    };
    return {std::max(lastStartingBy(pixels.lower + gap - 1), 0),
            std::min(lastStartingBy(pixels.upper), size() - 1)};
}

// Keeps the fonts and colours of a typed text while it is edited. Runs are never empty, and neighbouring runs
// always look different.

#include "editors/framework/editing/textLooks.h"

void TextLooks::replace(Interval<int> removed, int length, const TextLook& look)
{
    const TextLooks old = *this;
    const auto keep = [this](Interval<int> part, const TextLook& kept) { append(part.extent(), kept); };
    runs.clear();
    old.forEachRun({0, removed.lower}, keep);
    append(length, look);
    old.forEachRun({removed.upper, std::numeric_limits<int>::max()}, keep);
}

void TextLooks::append(int length, const TextLook& look)
{
    if (length < 1) return;
    if (!runs.empty() && runs.back().look == look)
        runs.back().length += length;
    else
        runs.push_back({length, look});
}

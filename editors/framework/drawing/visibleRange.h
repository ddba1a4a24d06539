// Which elements of a time-tagged track are worth drawing, found by bisection.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <ranges>

/**
    The elements whose times lie in `shown`, with one before them and two behind, so that what crosses an edge is
    drawn. `timeOf(index)` must not fall; a time that is NaN widens the answer and never narrows it.
*/
template <typename TimeOf>
FrameRange getVisibleRange(int count, ValueRange shown, TimeOf timeOf)
{
    const auto firstThatIsNot = [all = std::views::iota(0, std::max(count, 0))](auto test) {
        return int(std::ranges::partition_point(all, test) - all.begin());
    };
    const int inside = firstThatIsNot([&](int i) { return timeOf(i) < shown.lower; });
    const int behind = firstThatIsNot([&](int i) { return !(timeOf(i) > shown.upper); });
    const int first = std::max(inside - 1, 0);
    return {first, std::max(std::min(behind, count - 2) + 2 - first, 0)};
}

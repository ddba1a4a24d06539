// Selection by partitioning around a median of three. Only the part that holds the wanted rank is looked at
// again. For a rank between two values both ends of that part close in on them.
//
// The three come from anywhere in the part. Those at its ends and in its middle are the extremes of a curve
// that rises and falls, and each partition would then take off a few values only.

#include "core/support/rankSelection.h"

#include <cmath>
#include <cstdint>
#include <utility>

float zan_selection(float* values, int n, double rank)
{
    const int floorRank = int(std::floor(rank));
    const int ceilRank = int(std::ceil(rank));
    int lo = 0;
    int hi = n - 1;
    uint32_t random = 1;
    const auto anyPlace = [&] {
        random = random * 1664525u + 1013904223u;
        return lo + int((int64_t(hi - lo) + 1) * random >> 32);
    };

    while (hi > lo + 1) {
        const int mid = lo + (hi - lo) / 2;
        for (int place : {lo, mid, hi}) std::swap(values[place], values[anyPlace()]);
        if (values[lo] > values[mid]) std::swap(values[lo], values[mid]);
        if (values[mid] > values[hi]) std::swap(values[mid], values[hi]);
        if (values[lo] > values[mid]) std::swap(values[lo], values[mid]);
        std::swap(values[mid], values[hi]);

        // The first value of the part is not above the pivot, the last is the pivot: neither search leaves
        // the part.
        const float pivot = values[hi];
        int i = lo;
        int j = hi;
        for (;;) {
            do ++i;
            while (values[i] < pivot);
            do --j;
            while (values[j] > pivot);
            if (j <= i) break;
            std::swap(values[i], values[j]);
        }
        std::swap(values[i], values[hi]);

        if (i <= floorRank) lo = i;
        if (i >= ceilRank) hi = i;
    }
    if (hi > lo && values[lo] > values[hi]) std::swap(values[lo], values[hi]);

    const double fraction = rank - floorRank;
    if (fraction <= 0.0) return values[floorRank];
    return float(values[floorRank] * (1.0 - fraction) + values[floorRank + 1] * fraction);
}

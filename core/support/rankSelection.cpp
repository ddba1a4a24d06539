// Quickselect: the array is partitioned around a median of three values, and then only the part that holds
// the wanted rank is partitioned again. For a rank between two values, the part shrinks to these two.
//
// The three values are taken from random places. The first, middle and last value would be a bad choice for a
// curve that rises and falls: they are its extremes, and each partition would split off only a few values.

#include "core/support/rankSelection.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace {

template <typename Values>
float select(Values value, int n, double rank)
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
        for (int place : {lo, mid, hi}) std::swap(value(place), value(anyPlace()));
        if (value(lo) > value(mid)) std::swap(value(lo), value(mid));
        if (value(mid) > value(hi)) std::swap(value(mid), value(hi));
        if (value(lo) > value(mid)) std::swap(value(lo), value(mid));
        std::swap(value(mid), value(hi));

        // The first value of the part is not above the pivot, the last is the pivot: neither search leaves
        // the part.
        const float pivot = value(hi);
        int i = lo;
        int j = hi;
        for (;;) {
            do ++i;
            while (value(i) < pivot);
            do --j;
            while (value(j) > pivot);
            if (j <= i) break;
            std::swap(value(i), value(j));
        }
        std::swap(value(i), value(hi));

        if (i <= floorRank) lo = i;
        if (i >= ceilRank) hi = i;
    }
    if (hi > lo && value(lo) > value(hi)) std::swap(value(lo), value(hi));

    const double fraction = rank - floorRank;
    if (fraction <= 0.0) return value(floorRank);
    return float(value(floorRank) * (1.0 - fraction) + value(floorRank + 1) * fraction);
}

}

float zan_selection(float* values, int n, double rank)
{
    return select([=](int i) -> float& { return values[i]; }, n, rank);
}

float zan_selection_stride(float* values, int stride, int n, double rank)
{
    return select([=](int i) -> float& { return values[std::ptrdiff_t(i) * stride]; }, n, rank);
}

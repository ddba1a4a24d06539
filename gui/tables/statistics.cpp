// Computes statistics fast: the values go to several tallies in turn, which are joined at the end. So no step
// has to wait for the one before it, and the compiler can do several steps side by side.

#include "gui/tables/statistics.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>

namespace {

constexpr int numTallies = 8;
constexpr float largest = std::numeric_limits<float>::max();

template <typename T>
using Tallies = std::array<T, numTallies>;

/** Calls `take(tally, value)` for every value, and returns the number of values. */
template <typename Take>
int64_t forEachValue(const FrameData& frames, FrameRange range, int element, Take take)
{
    if (!frames.values || element < everyElement || element >= frames.stride()) return 0;
    int64_t total = 0;
    frames.forEachRun(range, [&](FrameRange run) {
        const float* values = frames.frame(run.first) + std::max(element, 0);
        const int64_t step = element == everyElement ? 1 : frames.stride();
        const int64_t count = int64_t(run.count) * frames.stride() / step;
        int64_t i = 0;
        for (; step == 1 && i + numTallies <= count; i += numTallies)
            for (int tally = 0; tally < numTallies; ++tally) take(tally, values[i + tally]);
        for (; i < count; ++i) take(0, values[i * step]);
        total += count;
    });
    return total;
}

/** The least value above the lower limit and the greatest below the upper one. */
ValueRange findRangeInside(const FrameData& frames, FrameRange range, int element, Interval<float> limits)
{
    Tallies<float> least, greatest;
    least.fill(largest);
    greatest.fill(-largest);
    forEachValue(frames, range, element, [&](int tally, float x) {
        const float high = x > limits.lower ? x : largest, low = x < limits.upper ? x : -largest;
        least[tally] = high < least[tally] ? high : least[tally];
        greatest[tally] = low > greatest[tally] ? low : greatest[tally];
    });
    return {std::ranges::min(least), std::ranges::max(greatest)};
}

}

ValueRange itavo_findRange(const FrameData& frames, FrameRange range, int element)
{
    return findRangeInside(frames, range, element, {-INFINITY, INFINITY});
}

ValueExtrema itavo_findExtrema(const FrameData& frames, FrameRange range, int element)
{
    const ValueRange outer = itavo_findRange(frames, range, element);
    if (outer == noValues) return {};
    return {outer, findRangeInside(frames, range, element, {float(outer.lower), float(outer.upper)})};
}

ValueDeviation itavo_findDeviation(const FrameData& frames, FrameRange range, int element)
{
    Tallies<double> sums{}, squares{};
    const int64_t count = forEachValue(frames, range, element, [&](int tally, float x) {
        const double counted = std::abs(x) <= largest ? x : 0;
        sums[tally] += counted;
        squares[tally] += counted * counted;
    });
    if (count == 0) return {};
    const double mean = std::reduce(sums.begin(), sums.end()) / double(count);
    const double meanSquare = std::reduce(squares.begin(), squares.end()) / double(count);
    return {mean, std::sqrt(std::max(meanSquare - mean * mean, 0.0))};
}

// Resampling and rank selection, on lists short enough to calculate by hand or to sort.

#include "core/support/resample.h"

#include "core/support/decimate.h"
#include "core/support/rankSelection.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>
#include <random>
#include <vector>

namespace {

// The output buffer has room for maxOutput frames and is then cut to the frame count that came
// back, so the size of the result also shows how many frames were made.
std::vector<float> resample(const std::vector<float>& input, double factor, int maxOutput = 100,
                            int channels = 1)
{
    std::vector<float> output(size_t(maxOutput * channels));
    const int n = tavoResample_frames(output.data(), input.data(), int(input.size()) / channels, maxOutput,
                                      channels, factor);
    output.resize(size_t(n * channels));
    return output;
}

using Floats = std::vector<float>;

// The sizes are asserted first because the loop indexes both lists. A failed assertion leaves only
// this helper, not the test that called it.
void expectNear(const Floats& actual, const Floats& expected)
{
    ASSERT_EQ(actual.size(), expected.size());
    for (size_t i = 0; i < actual.size(); ++i) EXPECT_NEAR(actual[i], expected[i], 1e-5) << i;
}

}

// The inputs are squares, so the kind of interpolation shows: position 1.5 gives 2.25 from four
// points, where a straight line between 1 and 4 would give 2.5.
TEST(Resample, readsEveryFactorThFrame)
{
    const Floats nine = {0, 1, 4, 9, 16, 25, 36, 49, 64};
    expectNear(resample(nine, 2.0), {0, 4, 16, 36, 64});
    expectNear(resample(nine, 1.0), nine);
    expectNear(resample(nine, 1.0, 3), {0, 1, 4});
    expectNear(resample(nine, 2.0, 2), {0, 4});
    // The second position would lie far beyond the range of an int, so only the frame at position
    // 0 comes out.
    expectNear(resample(nine, 1e12), {0});
    // The first and last interval are linear, the one between has four points around it.
    expectNear(resample({0, 1, 4, 9}, 0.5), {0, 0.5f, 1, 2.25f, 4, 6.5f, 9});
    // Two interleaved channels of four frames: each is interpolated with its own neighbours, never
    // with the value next to it.
    expectNear(resample({0, 5, 1, 6, 2, 7, 3, 8}, 0.5, 100, 2),
               {0, 5, 0.5f, 5.5f, 1, 6, 1.5f, 6.5f, 2, 7, 2.5f, 7.5f, 3, 8});
    // Three frames give no output here, not even the one at position 0. A factor of 0 would never
    // advance, and gives nothing either.
    EXPECT_TRUE(resample({0, 1, 2}, 2.0).empty());
    EXPECT_TRUE(resample(nine, 0.0).empty());
}

// The fraction of such a factor rounds to a whole frame.
TEST(Resample, takesFactorsJustBelowWholeNumbers)
{
    // The last position lies a hair below 8, so its whole part is 7 and its fraction becomes 1.
    // The last frame must still come out as 8.
    expectNear(resample({0, 1, 2, 3, 4, 5, 6, 7, 8}, std::nextafter(2.0, 0.0)), {0, 2, 4, 6, 8});
    expectNear(resample({0, 1, 2, 3, 4}, std::nextafter(1.0, 0.0)), {0, 1, 2, 3, 4});
}

TEST(Resample, decimates)
{
    const Floats input = {1, 2, 3, 4, 5, 6, 7};
    Floats output(3);
    // Seven values make three whole pairs; the seventh is left out.
    tavoResample_downsampleMean(output.data(), input.data(), 7, 2);
    EXPECT_EQ(output, (Floats{1.5, 3.5, 5.5}));
    // Output and input both have a stride of 2, so the picks come from input 0 and 4 and go to
    // output 0 and 2. The 3.5 between them is left from the means.
    tavoResample_downsamplePickStrided(output.data(), 2, input.data(), 2, 4, 2);
    EXPECT_EQ(output, (Floats{1, 3.5, 5}));
    std::vector<float> many(30, 2.f);
    tavoResample_downsampleMean(output.data(), many.data(), 30, 10);
    EXPECT_EQ(output, (Floats{2, 2, 2}));
}

TEST(RankSelection, findsValuesBetweenRanks)
{
    // Ranks count from 0 in sorted order, so 1.5 lies halfway between the values 2 and 3.
    const Floats values = {5, 1, 4, 2, 3};
    for (const auto& [rank, expected] :
         {std::pair{2.0, 3.f}, {1.5, 2.5f}, {0.25, 1.25f}, {0.0, 1.f}, {4.0, 5.f}}) {
        // Selection gets a writable list, so each rank starts from a fresh copy and can't profit
        // from an order left by the one before.
        Floats copy = values;
        EXPECT_FLOAT_EQ(zan_selection(copy.data(), 5, rank), expected) << rank;
    }
    Floats two = {4, 2};
    EXPECT_EQ(zan_selection(two.data(), 2, 0.5), 3.f);
}

TEST(RankSelection, agreesWithSorting)
{
    // The fixed seed makes a failing round repeatable.
    std::mt19937 random(1);
    for (int round = 0; round < 2000; ++round) {
        const int n = 1 + int(random() % 40);
        const int stride = 1 + int(random() % 3);
        // The gaps between strided values hold -1, less than any real value, so reading one by
        // mistake would shift the result.
        Floats values(size_t(n * stride), -1.f);
        Floats sorted;
        for (int i = 0; i < n; ++i) sorted.push_back(values[size_t(i * stride)] = float(random() % 10));
        std::sort(sorted.begin(), sorted.end());
        const double rank = (n - 1) * double(random() % 101) / 100.0;
        // The expected value lies between two sorted neighbours: rank 2.25 takes a quarter of the
        // way from the third to the fourth. At the last rank there is no neighbour above, hence
        // the limit.
        const auto below = size_t(rank);
        const double above = sorted[std::min(below + 1, sorted.size() - 1)];
        const double expected = sorted[below] + (above - sorted[below]) * (rank - double(below));
        ASSERT_NEAR(zan_selection_stride(values.data(), stride, n, rank), expected, 1e-5);
    }
    Floats nothing(100, NAN); // ends, whatever it answers
    // NaN compares false with everything, so a loop that waits for a comparison to turn true might
    // not stop.
    zan_selection(nothing.data(), 100, 49.5);
}

// Recorded curves have shapes that a choice of pivots may fall for; a long one would then take minutes.
TEST(RankSelection, takesNoLongerForCurvesThanForNoise)
{
    constexpr int n = 1'000'000;
    // Only the selection of the median is timed, not the filling, and in processor time, so that
    // other programs disturb it little.
    const auto timeFor = [](auto valueAt) {
        Floats values(n);
        for (int i = 0; i < n; ++i) values[size_t(i)] = float(valueAt(i));
        const std::clock_t start = std::clock();
        zan_selection(values.data(), n, (n - 1) * 0.5);
        return double(std::clock() - start);
    };
    std::mt19937 random(1);
    // Noise of the same length is the yardstick, which keeps the limits independent of the
    // machine's speed.
    const double noise = timeFor([&](int) { return random() % n; });
    EXPECT_LT(timeFor([](int i) { return std::min(i, n - i); }), 20 * noise) << "up and down";
    EXPECT_LT(timeFor([](int i) { return std::max(i, n - i); }), 20 * noise) << "down and up";
    EXPECT_LT(timeFor([](int i) { return i; }), 20 * noise) << "up";
    EXPECT_LT(timeFor([](int) { return 1; }), 20 * noise) << "level";
}

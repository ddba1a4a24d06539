// Taking a span of time out of a track: its start goes, its end stays.

#include "container/messages/timeSpans.h"

#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

TEST(TimeSpans, AreClosedInTaggedTracks)
{
    const struct
    {
        std::vector<double> tags;
        TavoSpan span;
        std::vector<double> left;
    } cases[] = {
        {{0, 10, 15, 20, 30}, {10, 20}, {0, 10, 20}},
        {{0, 10, 15, 20, 30}, {11, 13}, {0, 10, 13, 18, 28}},
        {{0, 10}, {1000, 2000}, {0, 10}},
        {{0, 10, 10, 10}, {10, 10}, {0, 10, 10, 10}},
        {{0, 10, 10, 10}, {5, 55}, {0}},
        {{20, 30}, {5, 15}, {10, 20}},
    };
    for (const auto& c : cases) {
        const TestTrack track = makeTagged(c.tags);
        EXPECT_EQ(tavoTrack_removeSpan(track.get(), c.span), c.left != c.tags) << c.span.start;
        EXPECT_EQ(tagsOf(track), c.left);
    }
}

TEST(TimeSpans, AreRoundedToTheFramesOfOtherTracks)
{
    const std::pair<TavoSpan, std::vector<float>> cases[] = {
        {{5, 6}, {1, 2, 3, 4}}, {{6, 8}, {0, 3, 4}},       {{6, 6.1}, {0, 1, 2, 3, 4}}, {{7, 1000}, {0, 1}},
        {{0, 7}, {2, 3, 4}},    {{0, 4}, {0, 1, 2, 3, 4}}, {{10, 15}, {0, 1, 2, 3, 4}},
    };
    for (const auto& [span, left] : cases) {
        const TestTrack track = makeUntimed(5, 1000., 5.);
        const bool hasBlankTime = span.start < 5; // before the first frame; it goes too
        EXPECT_EQ(tavoTrack_removeSpan(track.get(), span), hasBlankTime || left.size() < 5) << span.start;
        EXPECT_EQ(valuesOf(track), left) << span.start;
    }
}

// Times and searches on small tracks with and without tags.

#include "core/track/time.h"

#include "core/track/info.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace {

TEST(TrackTime, FindsFramesWithoutTags)
{
    const TestTrack track = makeUntimed(10, 1000., 5.);
    struct
    {
        double t;
        int current, next, nearest, inter;
        double fraction;
    } cases[] = {
        {-100, -1, 0, 0, 0, 0}, {4.9, -1, 0, 0, 0, 0}, {5, 0, 0, 0, 0, 0},     {13.2, 8, 9, 8, 8, .2},
        {13.5, 8, 9, 9, 8, .5}, {14, 9, 9, 9, 9, 0},   {14.7, 9, 10, 9, 9, 0}, {100, 9, 10, 9, 9, 0},
    };
    for (const auto& c : cases) {
        double fraction = -1;
        EXPECT_EQ(tavoTrack_getCurrentIndex(track.get(), c.t, -1), c.current) << c.t;
        EXPECT_EQ(tavoTrack_getNextIndex(track.get(), c.t, -1), c.next) << c.t;
        EXPECT_EQ(tavoTrack_getNearestIndex(track.get(), c.t, -1), c.nearest) << c.t;
        EXPECT_EQ(tavoTrack_getInterIndex(track.get(), c.t, -1, &fraction), c.inter) << c.t;
        EXPECT_NEAR(fraction, c.fraction, 1e-6) << c.t;
    }
}

TEST(TrackTime, FindsFramesWithTags)
{
    const TestTrack track = makeTagged({0, 10, 10, 20});
    struct
    {
        double t;
        int current, next, nearest, inter;
        double fraction;
    } cases[] = {
        {-1, -1, 0, 0, 0, 0}, {0, 0, 0, 0, 0, 0},   {5, 0, 1, 1, 0, .5}, {10, 2, 1, 2, 2, 0},
        {14, 2, 3, 2, 2, .4}, {15, 2, 3, 3, 2, .5}, {20, 3, 3, 3, 3, 0}, {21, 3, 4, 3, 3, 0},
    };
    for (const auto& c : cases)
        for (int hint = -1; hint < 5; ++hint) {
            double fraction = -1;
            EXPECT_EQ(tavoTrack_getCurrentIndex(track.get(), c.t, hint), c.current) << c.t;
            EXPECT_EQ(tavoTrack_getNextIndex(track.get(), c.t, hint), c.next) << c.t;
            EXPECT_EQ(tavoTrack_getNearestIndex(track.get(), c.t, hint), c.nearest) << c.t;
            EXPECT_EQ(tavoTrack_getInterIndex(track.get(), c.t, hint, &fraction), c.inter) << c.t;
            EXPECT_NEAR(fraction, c.fraction, 1e-9) << c.t;
        }
}

TEST(TrackTime, FindsTheSameFromAnyHint)
{
    std::mt19937 random(5);
    std::vector<double> tags(1000);
    for (double& tag : tags) tag = double(random() % 700);
    std::ranges::sort(tags);
    const TestTrack track = makeTagged(tags);
    for (int i = 0; i < 20000; ++i) {
        const double t = double(random() % 1420) / 2 - 5;
        const int hint = int(random() % 1002) - 1;
        ASSERT_EQ(tavoTrack_getNextIndex(track.get(), t, hint),
                  std::ranges::lower_bound(tags, t) - tags.begin());
        ASSERT_EQ(tavoTrack_getCurrentIndex(track.get(), t, hint),
                  std::ranges::upper_bound(tags, t) - tags.begin() - 1);
    }
}

// The product of a frame's time with the rate lies a hair beside its number at most rates.
TEST(TrackTime, FindsAFrameAtItsOwnTime)
{
    for (double rate : {1000., 44100., 48000., 100., 31.25, 3.}) {
        for (double offset : {0., 12.7}) {
            const TestTrack track = makeUntimed(200000, rate, offset);
            for (int i = 0; i < track->size; ++i) {
                const double t = tavoTrack_getFrameTime(track.get(), i);
                double fraction;
                ASSERT_EQ(tavoTrack_getCurrentIndex(track.get(), t, -1), i) << rate;
                ASSERT_EQ(tavoTrack_getNextIndex(track.get(), t, -1), i) << rate;
                ASSERT_EQ(tavoTrack_getNearestIndex(track.get(), t, -1), i) << rate;
                ASSERT_EQ(tavoTrack_getInterIndex(track.get(), t, -1, &fraction), i) << rate;
                ASSERT_EQ(fraction, 0.) << rate;
            }
        }
    }
}

TEST(TrackTime, SearchesAWrappedRingByItsOwnTimes)
{
    for (bool tagged : {false, true}) {
        TestTrack track(tavoTrack_newRing(4, 2, 1, 1, 0, tagged, false));
        tavoTrack_setSamplePeriod(track.get(), 10.);
        if (!tagged) tavoTrack_setSampleOffset(track.get(), 3.);
        for (int i = 0; i < 11; ++i) {
            const float value = float(i);
            const double tag = 3. + 10. * i;
            tavoTrack_writeFrames(track.get(), &tag, &value, 1, 1, false);
            tavoTrack_commit(track.get());
        }
        EXPECT_DOUBLE_EQ(tavoTrack_getBeginTime(track.get()), 73.);
        EXPECT_DOUBLE_EQ(tavoTrack_getLastTime(track.get()), 103.);
        EXPECT_DOUBLE_EQ(tavoTrack_getMeanPeriod(track.get()), 10.);
        for (int i = 0; i < 4; ++i) {
            EXPECT_EQ(tavoTrack_getCurrentIndex(track.get(), 73. + 10 * i, -1), i);
            EXPECT_EQ(tavoTrack_getNextIndex(track.get(), 73. + 10 * i, -1), i);
        }
        EXPECT_EQ(tavoTrack_getCurrentIndex(track.get(), 72., -1), -1);
        EXPECT_EQ(tavoTrack_getNextIndex(track.get(), 104., -1), 4);
    }
}

TEST(TrackTime, ClosesSpans)
{
    using Tags = std::vector<double>;
    struct
    {
        Tags tags;
        double t, dt;
        int removed;
        Tags left;
    } tagged[] = {
        {{0, 10, 15, 20, 30}, 10, 10, 3, {0, 20}}, {{0, 10, 15, 20, 30}, 11, 2, 0, {0, 10, 13, 18, 28}},
        {{0, 10}, 1000, 1000, 0, {0, 10}},         {{0, 10, 10, 10}, 10, 0, 3, {0}},
        {{0, 10, 10, 10}, 5, 50, 3, {0}},          {{20, 30}, 5, 10, 0, {10, 20}},
    };
    for (const auto& c : tagged) {
        const TestTrack track = makeTagged(c.tags);
        EXPECT_EQ(tavoTrack_removeTime(track.get(), c.t, c.dt), c.removed);
        EXPECT_EQ(tagsOf(track), c.left);
    }
    struct
    {
        double t, dt;
        std::vector<float> left;
    } untimed[] = {
        {5, 1, {1, 2, 3, 4}},     {6, 2, {0, 3, 4}},
        {6, .1, {0, 2, 3, 4}},    {7, 1000, {0, 1}},
        {0, 7, {2, 3, 4}},        {0, 4, {0, 1, 2, 3, 4}},
        {10, 5, {0, 1, 2, 3, 4}}, {1000, 1000, {0, 1, 2, 3, 4}},
    };
    for (const auto& c : untimed) {
        const TestTrack track = makeUntimed(5, 1000., 5.);
        EXPECT_EQ(tavoTrack_removeTime(track.get(), c.t, c.dt), 5 - int(c.left.size())) << c.t;
        EXPECT_EQ(valuesOf(track), c.left) << c.t;
    }
}

TEST(TrackTime, OpensSpans)
{
    const TestTrack tagged = makeTagged({0, 10, 20});
    tavoTrack_insertTime(tagged.get(), 10, 5);
    tavoTrack_insertTime(tagged.get(), 1000, 5);
    EXPECT_EQ(tagsOf(tagged), (std::vector<double>{0, 15, 25}));

    struct
    {
        double t, dt;
        std::vector<float> left;
    } cases[] = {
        {6, 2, {0, 0, 0, 1, 2}}, {0, 2, {0, 0, 0, 1, 2}}, {6, .2, {0, 1, 2}}, {6, 1000, {0, 0, 0, 0, 1, 2}}};
    for (const auto& c : cases) {
        const TestTrack track = makeUntimed(3, 1000., 5., 7);
        tavoTrack_insertTime(track.get(), c.t, c.dt);
        EXPECT_EQ(valuesOf(track), c.left) << c.t;
    }
}

TEST(TrackTime, KeepsFramesInOrder)
{
    struct
    {
        int frame;
        double t;
        std::vector<double> tags;
        std::vector<float> values;
    } cases[] = {
        {0, 15, {10, 15, 20}, {1, 0, 2}}, {2, 5, {0, 5, 10}, {0, 2, 1}},   {2, -5, {-5, 0, 10}, {2, 0, 1}},
        {0, 99, {10, 20, 99}, {1, 2, 0}}, {1, 12, {0, 12, 20}, {0, 1, 2}}, {0, 20, {10, 20, 20}, {1, 2, 0}},
    };
    for (const auto& c : cases) {
        const TestTrack track = makeTagged({0, 10, 20}, 3); // a full track has no room for a detour
        tavoTrack_setEndTime(track.get(), 50);
        tavoTrack_setTimeSorted(track.get(), c.frame, c.t);
        EXPECT_EQ(tagsOf(track), c.tags);
        EXPECT_EQ(valuesOf(track), c.values);
        EXPECT_EQ(track->offsetOrEndTime, c.t > 50 ? 0 : 50);
    }
    const TestTrack track = makeTagged({0, 10, 20});
    tavoTrack_setTimeClamped(track.get(), 1, 99);
    EXPECT_EQ(tagsOf(track), (std::vector<double>{0, 20, 20}));
}

// To listeners, a frame that moves is opened at one place and then closed at the other.
TEST(TrackTime, TellsWhereAFrameWent)
{
    struct
    {
        int frame;
        double t;
        uint32_t flags;
        int from;
    } cases[] = {
        {0, 15, TavoTrackFramesInserted | TavoTrackFramesRemoved, 0},
        {0, 99, TavoTrackFramesAppended | TavoTrackFramesRemoved, 0},
        {2, 5, TavoTrackFramesInserted | TavoTrackFramesRemoved, 3},
    };
    for (const auto& c : cases) {
        const TestTrack track = makeTagged({0, 10, 20});
        tavoTrack_commit(track.get());
        tavoTrack_setTimeSorted(track.get(), c.frame, c.t);
        EXPECT_EQ(track->changedFlags, c.flags) << c.t;
        EXPECT_EQ(track->changedFrom, c.from) << c.t;
        EXPECT_EQ(track->changedCount, 1) << c.t;
    }
}

TEST(TrackTime, KeepsRateAndPeriodTogether)
{
    const TestTrack track = makeUntimed(10);
    tavoTrack_setSampleRate(track.get(), 0);
    EXPECT_DOUBLE_EQ(track->sampleRate, 1.1574074074e-5);
    EXPECT_DOUBLE_EQ(track->samplePeriod, 1000 / 1.1574074074e-5);
    tavoTrack_setSamplePeriod(track.get(), 0);
    EXPECT_DOUBLE_EQ(track->samplePeriod, 9.31322575e-7);
    tavoTrack_setSamplePeriod(track.get(), 20);
    EXPECT_DOUBLE_EQ(track->sampleRate, 50);
    tavoTrack_setEndTime(track.get(), 7);
    EXPECT_EQ(tavoTrack_getEndTime(track.get(), -1), 200);

    const TestTrack tagged = makeTagged({0, 100});
    tagged->data[1] = 5;
    EXPECT_EQ(tavoTrack_getEndTime(tagged.get(), 0), 105);
    EXPECT_EQ(tavoTrack_getEndTime(tagged.get(), 3), 100);
    tavoTrack_setEndTime(tagged.get(), 200);
    EXPECT_EQ(tavoTrack_getEndTime(tagged.get(), 0), 200);
}

}

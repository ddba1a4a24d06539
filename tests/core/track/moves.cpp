// Copying and moving frames within a track.

#include "core/track/moves.h"

#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

using Tags = std::vector<double>;
using Values = std::vector<float>;

TEST(TrackMoves, copiesFramesOverOthers)
{
    TestTrack track = makeTagged({0, 1, 2, 3, 4});
    EXPECT_EQ(tavoTrack_copyFrames(track.get(), 1, 0, 10, 1.0), 4);
    EXPECT_EQ(valuesOf(track), (Values{0, 0, 1, 2, 3}));
    EXPECT_EQ(tagsOf(track), (Tags{0, 1, 2, 3, 4}));
    EXPECT_EQ(tavoTrack_copyFrames(track.get(), 5, 0, 1, 0.0), 0);
    EXPECT_EQ(tavoTrack_copyFrame(track.get(), 0, 4), 1);
    EXPECT_EQ(valuesOf(track), (Values{3, 0, 1, 2, 3}));
}

TEST(TrackMoves, emptiesThePlacesThatMovedFramesLeave)
{
    TestTrack track = makeTagged({0, 10, 20, 30, 40});
    EXPECT_EQ(tavoTrack_moveFrames(track.get(), 3, 0, 9, 25.), 2);
    EXPECT_EQ(valuesOf(track), (Values{0, 0, 2, 0, 1}));
    EXPECT_EQ(tagsOf(track), (Tags{0, 0, 20, 25, 35}));
    EXPECT_EQ(tavoTrack_moveFrames(track.get(), 1, 2, 3, 0.), 3) << "a range that overlaps its old place";
    EXPECT_EQ(valuesOf(track), (Values{0, 2, 0, 1, 0}));
}

TEST(TrackMoves, copiesFramesThatAreNotShownYet)
{
    TestTrack track = makeTagged({0, 10});
    const double time = 20;
    const float value = 7;
    tavoTrack_writeFrames(track.get(), &time, &value, 1, 1, false);
    EXPECT_EQ(tavoTrack_copyFrame(track.get(), 0, 2), 1);
    tavoTrack_changed(track.get());
    EXPECT_EQ(valuesOf(track), (Values{7, 1, 7}));
}

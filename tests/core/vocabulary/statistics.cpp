// Statistics and the printed description of tracks, as lines from an outlet and the console.

#include "core/vocabulary/statistics.h"
#include "core/vocabulary/print.h"
#include "tests/core/messageFixture.h"

#include <cmath>
#include <limits>

namespace {

std::string answer(TavoStatisticMsg* message, const TestTrack& track, int col = TavoAll)
{
    Outlets& outlets = Outlets::get();
    int capacity = 0;
    t_atom* list = nullptr;
    t_atom prefix;
    atom_setsym(&prefix, gensym("is"));
    message(track.get(), TavoAll, col, 0, nullptr, {outlets.left, &capacity, &list, 1, &prefix});
    sysmem_freeptr(list);
    return outlets.lines.empty() ? "" : outlets.lines[0];
}

}

TEST(TrackStatistics, answersOneNumberAColumn)
{
    const TestTrack track = trackOf("@matrixcols 2", "3 5 1 5 2 5 10 5");
    EXPECT_EQ(answer(tavoTrackMsg_getMean, track), "is 4. 5.");
    EXPECT_EQ(answer(tavoTrackMsg_getMedian, track), "is 2.5 5.");
    EXPECT_EQ(answer(tavoTrackMsg_getMin, track), "is 1. 5.");
    EXPECT_EQ(answer(tavoTrackMsg_getMax, track), "is 10. 5.");
    EXPECT_EQ(answer(tavoTrackMsg_getStddev, track, 1), "is 0.");
    EXPECT_EQ(answer(tavoTrackMsg_getStddev, trackOf("", "2 4 4 4 5 5 7 9")), "is 2.");
    EXPECT_EQ(answer(tavoTrackMsg_getMedian, trackOf("")), "nomedian ");
}

// A missing value has no rank, and a column of them no median.
TEST(TrackStatistics, findsTheMedianOfTheValuesThatAreThere)
{
    const TestTrack track = trackOf("@matrixcols 2", "3 0 6 0 0 0 2 0");
    for (const int i : {1, 3, 4, 5, 7}) track->data[i] = NAN;
    EXPECT_EQ(answer(tavoTrackMsg_getMedian, track), "is 3. nan");
}

// Squares of such values round, and their sum isn't that of the mean.
TEST(TrackStatistics, findsNoDeviationInEqualValues)
{
    const TestTrack single = makeUntimed(99999);
    std::fill_n(single->data, 99999, 1000.1f);
    EXPECT_EQ(answer(tavoTrackMsg_getStddev, single), "is 0.");
    const TestTrack wide = trackOf("@maxsize 1003 @size 1003 @matrixcols 3");
    std::fill_n(wide->data, 3 * 1003, 0.7f);
    EXPECT_EQ(answer(tavoTrackMsg_getStddev, wide), "is 0. 0. 0.");
}

// Long columns are read in lanes, whose number their length doesn't divide.
TEST(TrackStatistics, readsLongColumns)
{
    const TestTrack track = makeUntimed(1003);
    std::swap(track->data[0], track->data[500]);
    EXPECT_EQ(answer(tavoTrackMsg_getMean, track), "is 501.");
    EXPECT_EQ(answer(tavoTrackMsg_getMin, track), "is 0.");
    EXPECT_EQ(answer(tavoTrackMsg_getMax, track), "is 1002.");
    EXPECT_EQ(answer(tavoTrackMsg_getMedian, track), "is 501.");
}

TEST(TrackStatistics, leavesOutFramesThatLeftTheRing)
{
    const TestTrack track = trackOf("@maxsize 3 @ringtail 2", "100 1 2 3");
    EXPECT_EQ(answer(tavoTrackMsg_getMax, track), "is 3.");
    EXPECT_EQ(answer(tavoTrackMsg_getMean, track), "is 2.");
    EXPECT_EQ(answer(tavoTrackMsg_getMedian, track), "is 2.");
}

TEST(TrackStatistics, ignoresWhatIsNoNumberForMinimumAndMaximum)
{
    const TestTrack track = makeUntimed(20);
    for (int i = 0; i < 20; ++i) track->data[i] = i % 3 ? float(i) : NAN;
    EXPECT_EQ(answer(tavoTrackMsg_getMin, track), "is 1.");
    EXPECT_EQ(answer(tavoTrackMsg_getMax, track), "is 19.");
    std::fill_n(track->data, 20, NAN);
    t_atom most;
    atom_setfloat(&most, std::numeric_limits<double>::max());
    EXPECT_EQ(answer(tavoTrackMsg_getMin, track), "is " + host::textOf(1, &most));
}

TEST(TrackStatistics, printsATrack)
{
    Outlets& outlets = Outlets::get();
    const TestTrack track =
        trackOf("@maxsize 1000 @timetagged 1 @endtime 50 @info unit Hz gain 0.5", "0 1 10 2 20 3 30 4");
    tavoTrack_print(outlets.box, track.get());
    const std::vector<std::string> expected = {"Tavo track:",
                                               "  size/maxsize: 4/1000 (< 1 percent)",
                                               "  matrix columns: 1",
                                               "  matrix rows: 1",
                                               "  variable matrix rows: no",
                                               "  time-tagged: yes",
                                               "  sample rate: 1000 Hz",
                                               "  sample period: 1 ms",
                                               "  end time: 50 ms",
                                               "  extra data: none",
                                               "  info table: 2 entries",
                                               "    unit: Hz",
                                               "    gain: 0.5"};
    EXPECT_EQ(outlets.lines, expected);
}

// Copies, conversions and merges of short tracks, also of a full ring that has wrapped.

#include "core/track/copies.h"

#include "core/graph/nodes.h"
#include "core/track/extraTypes.h"
#include "core/track/info.h"
#include "tests/core/containerFixture.h"

#include <algorithm>
#include <limits>
#include <string>

namespace {

// This is the most negative double; min() would be the smallest positive one.
constexpr double fromBegin = std::numeric_limits<double>::lowest();
// Added to fromBegin this gives 0, so a range whose end were simply start plus duration would lose
// all frames after time 0.
constexpr double toEnd = std::numeric_limits<double>::max();

/** A full ring that has advanced: it was written 1 … n, of which it shows the last four. */
TrackPtr wrappedRing(int n, bool tagged, int ringTail)
{
    // A time without a value makes the track time-tagged though it has no frames yet.
    TrackPtr track(makeTrack({}, tagged ? Times{0} : Times{}, ringTail, 4));
    for (int i = 1; i <= n; i++) {
        const float value = float(i);
        const double time = 10.0 * i;
        tavoTrack_writeFrames(track.get(), &time, &value, 1, 1, false);
        // Every frame is made visible on its own, so that the ring advances step by step as in a
        // recording.
        tavoTrack_changed(track.get());
    }
    return track;
}

}

// Copies may be made while a ring records: its storage, head and time line stay.
TEST(TrackCopy, leavesItsSourceAsItIs)
{
    for (const bool tagged : {false, true}) {
        TrackPtr ring = wrappedRing(9, tagged, 2);
        // With a head of 0 the frames would lie in order already, and the test would prove
        // nothing.
        ASSERT_GT(ring->ringHead, 0);
        const int head = ring->ringHead;
        const double offset = ring->ringOffset;
        // Six places are the capacity of 4 and the tail of 2. Comparing the raw storage shows
        // whether a copy straightened the ring in place, which a reader in another thread would
        // notice.
        const Values storage(ring->data, ring->data + 6);
        const Times times = timesOf(ring.get());

        TrackPtr clone(tavoTrack_clone(ring.get()));
        TrackPtr converted(tavoTrack_newConverted(ring.get(), 10, 1, 2, 0, 1, 1, -1));
        TrackPtr empty(tavoTrack_newEmptyCopy(ring.get()));
        TrackPtr like(tavoTrack_newEmptyLike(ring.get()));
        // Starts at the second frame's time, so the 6 is left out.
        TrackPtr range(tavoTrack_newFromTimeRange(ring.get(), times[1], toEnd));

        EXPECT_EQ(ring->ringHead, head);
        EXPECT_EQ(ring->ringOffset, offset);
        EXPECT_EQ(Values(ring->data, ring->data + 6), storage);
        EXPECT_EQ(valuesOf(clone.get()), (Values{6, 7, 8, 9}));
        EXPECT_EQ(timesOf(clone.get()), times);
        // The copy begins at the start of its storage, although the source has wrapped.
        EXPECT_EQ(clone->ringHead, 0);
        EXPECT_EQ(valuesOf(converted.get()), (Values{6, 7, 8, 9}));
        EXPECT_EQ(valuesOf(range.get()), (Values{7, 8, 9}));
        EXPECT_EQ(empty->size + like->size, 0);
        // An empty copy keeps the capacity of its source, while an empty track like it gets the
        // default of 256.
        EXPECT_EQ(empty->capacity, 4);
        EXPECT_EQ(like->capacity, 256);
        EXPECT_EQ(empty->ringTail, ring->ringTail);
    }
}

// Both ends of a range belong to it: from 10 for 10 ms takes the tags 10, 15 and 20. The times of
// the piece count from the start asked for, so these become 0, 5 and 10, unless that start is the
// lowest double, when they stay.
TEST(TrackCopy, timeRanges)
{
    struct Case
    {
        Times tags;
        double start, duration;
        // Empty if the range lies behind the last frame, before the first or between two tags, as
        // 16 to 18 does.
        Values values;
        Times times;
    };
    const Case cases[] = {
        {{0, 10, 15, 20, 30}, 10, 10, {2, 3, 4}, {0, 5, 10}},
        {{0, 10, 15, 20, 30}, fromBegin, toEnd, {1, 2, 3, 4, 5}, {0, 10, 15, 20, 30}},
        {{0, 10, 15, 20, 30}, 31, 100, {}, {}},
        {{0, 10, 15, 20, 30}, 16, 2, {}, {}},
        {{}, 1.5, 2, {3, 4, 5}, {0.5, 1.5, 2.5}},
        {{}, fromBegin, toEnd, {1, 2, 3, 4, 5}, {0, 1, 2, 3, 4}},
        {{}, 5, 100, {}, {}},
        {{}, -10, 5, {}, {}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.start);
        TrackPtr track(makeTrack({1, 2, 3, 4, 5}, test.tags));
        TrackPtr range(tavoTrack_newFromTimeRange(track.get(), test.start, test.duration));
        EXPECT_EQ(valuesOf(range.get()), test.values);
        EXPECT_EQ(timesOf(range.get()), test.times);
        // Nothing is left pending: a new piece is complete without a further call.
        EXPECT_EQ(range->pendingSize, range->size);
    }
}

// A piece cut out by time takes further frames behind its own.
TEST(TrackCopy, piecesCanGrow)
{
    TrackPtr track(makeTrack({1, 2, 3, 4, 5}, {}, -1, 20));
    TrackPtr piece(tavoTrack_newFromTimeRange(track.get(), 1, 2));
    ASSERT_EQ(valuesOf(piece.get()), (Values{2, 3, 4}));
    EXPECT_EQ(tavoTrack_appendFrames(piece.get(), 1), 0);

    // Puts the values 2 and 3 where they stand already, so the track looks the same afterwards.
    tavoTrack_copyFramesFrom(track.get(), 1, piece.get(), 0, 2, 0.0);
    EXPECT_EQ(valuesOf(track.get()), (Values{1, 2, 3, 4, 5}));
    // Begins on the last frame: the 5 is overwritten, and two more frames wait behind the end.
    tavoTrack_copyFramesFrom(track.get(), 4, piece.get(), 0, 3, 0.0);
    // The new frame goes behind those that wait, not behind the visible ones, and holds 0. This
    // gives eight frames in all.
    EXPECT_EQ(tavoTrack_appendFrames(track.get(), 1), 1);
    tavoTrack_changed(track.get());
    EXPECT_EQ(valuesOf(track.get()), (Values{1, 2, 3, 4, 2, 3, 4, 0}));
}

TEST(TrackCopy, conversions)
{
    // Two rows of three columns with labels and a row count for each frame.
    TrackPtr track(tavoTrack_new(8, 2, 3, TavoExtraLabel, false, true));
    tavoTrack_setSampleRate(track.get(), 100);
    tavoTrack_setSampleOffset(track.get(), 50);
    tavoTrack_setSize(track.get(), 3);
    for (int i = 0; i < 3; i++) {
        for (int j = 0; j < 6; j++) tavoTrack_frameValues(track.get(), i)[j] = float(10 * i + j);
        // Frame i uses i of its rows, so the first has no data at all although its values are
        // filled in.
        track->varRows[i] = i;
        // Takes the text from the i-th letter on, so the labels are "abc", "bc" and "c".
        tavoTrack_setLabel(track.get(), i, gensym(&"abc"[i]));
    }
    const t_atom value = tavoAtom_fromLong(1);
    tavoTrack_setInfo(track.get(), gensym("unit"), &value);

    // The capacity of 2 cuts off the third frame. Of the second, only row 0 counts; its 10, 11, 12
    // get a 0 for the added column.
    TrackPtr converted(tavoTrack_newConverted(track.get(), 2, 1, 4, TavoExtraLabel, 1, 1, -1));
    EXPECT_EQ(converted->size, 2);
    EXPECT_EQ(timesOf(converted.get()), (Times{50, 60}));
    EXPECT_EQ(converted->varRows[1], 1);
    EXPECT_EQ(Values(converted->data, converted->data + 8), (Values{0, 0, 0, 0, 10, 11, 12, 0}));
    EXPECT_EQ(tavoTrack_getExtraSym(converted.get(), 1), gensym("bc"));
    int unit = 0;
    EXPECT_EQ(tavoTrack_getInfoLong(converted.get(), gensym("unit"), &unit), 1);

    // Rows that a frame doesn't use are no data.
    TrackPtr fixed(tavoTrack_newConverted(track.get(), 0, 3, 1, 0, 0, 0, -1));
    // Capacity 0 still keeps all three frames. Of column 0, the second frame uses one row (10) and
    // the third two (20, 23). The 13 in the second frame's other row lies outside its row count,
    // so it becomes 0.
    EXPECT_EQ(Values(fixed->data, fixed->data + 9), (Values{0, 0, 0, 10, 0, 0, 20, 23, 0}));
    // In a track without time tags this field holds the sample offset.
    EXPECT_EQ(fixed->offsetOrEndTime, 50);
    EXPECT_EQ(fixed->sampleRate, 100);
}

TEST(TrackCopy, framesKeepAllTheirLabels)
{
    const auto label = [](int i) { return gensym(std::to_string(i).c_str()); };
    // The bits from 16 up hold the number of labels a frame has, here 3, so two frames have six
    // places.
    TrackPtr track(tavoTrack_new(4, 1, 1, TavoExtraLabel | 3 << 16, true, false));
    tavoTrack_setSize(track.get(), 2);
    for (int i = 0; i < 6; i++) track->extra[i] = label(i);
    for (TavoTrack* made :
         {tavoTrack_clone(track.get()), tavoTrack_newFromTimeRange(track.get(), fromBegin, toEnd),
          tavoTrack_newConverted(track.get(), 9, 2, 1, TavoExtraLabel, 0, 0, -1)}) {
        TrackPtr copy(made);
        ASSERT_EQ(copy->extraPerFrame, 3);
        for (int i = 0; i < 6; i++) EXPECT_EQ(copy->extra[i], label(i));
    }
}

// The end time of 1000 lies far behind the only frame at 5, so it can't be found again from the
// frames and has to be copied itself.
TEST(TrackCopy, anExplicitEndGoesWithTheTrack)
{
    TrackPtr track(makeTrack({1}, {5}));
    tavoTrack_setEndTime(track.get(), 1000);
    TrackPtr clone(tavoTrack_clone(track.get()));
    TrackPtr larger(tavoTrack_newConverted(track.get(), 100, 1, 1, 0, 1, 0, -1));
    EXPECT_EQ(tavoTrack_getEndTime(clone.get(), -1), 1000);
    EXPECT_EQ(tavoTrack_getEndTime(larger.get(), -1), 1000);
}

TEST(TrackCopy, segmentsLineUpInTime)
{
    TrackPtr source(makeTrack(Values(30, 7.f)));
    tavoTrack_setSampleOffset(source.get(), 20);
    TrackPtr track(makeTrack(Values(60, 1.f)));
    // The source covers 20 to 50 of the 55 frames asked for, and the answer is these 30. The
    // frames before and behind it are set to 0; the last five lie outside the segment and keep
    // their 1.
    EXPECT_EQ(tavoTrack_copySegmentFrom(track.get(), 0, 55, 0.0, source.get()), 30);
    Values expected(20, 0.f);
    expected.resize(50, 7.f);
    expected.resize(55, 0.f);
    expected.resize(60, 1.f);
    EXPECT_EQ(valuesOf(track.get()), expected);

    TrackPtr other(makeTrack({1}, {0}));
    EXPECT_EQ(tavoTrack_copySegmentFrom(track.get(), 0, 55, 0.0, other.get()), 55);
    EXPECT_EQ(valuesOf(track.get()), expected);
}

// Where times are equal, the further track's frames go before those of the first: its two at 10
// (12 and 13) stand before the 2.
TEST(TrackCopy, mergesByTime)
{
    struct Case
    {
        Times first, further;
        Values values; // frames of the first track count from 1, of the further one from 11
    };
    const Case cases[] = {
        {{0, 10, 20}, {5, 10, 10, 30}, {1, 11, 12, 13, 2, 3, 14}},
        {{0, 10, 20}, {0, 1}, {11, 1, 12, 2, 3}},
        {{5}, {1, 2, 3}, {11, 12, 13, 1}},
        {{5}, {6, 7}, {1, 11, 12}},
        {{1, 2, 3, 4}, {}, {1, 2, 3, 4}},
    };
    for (const Case& test : cases) {
        TrackPtr track(tavoTrack_new(20, 1, 1, TavoExtraLabel, true, false));
        TrackPtr further(tavoTrack_new(20, 1, 1, TavoExtraLabel, true, false));
        // Value and label are the same number, so that a label which didn't move along with its
        // frame shows at the end.
        const auto fill = [](TavoTrack* filled, const Times& times, int number) {
            for (const double& time : times) {
                const float value = float(number++);
                tavoTrack_writeFrames(filled, &time, &value, 1, 1, false);
                // The frame is written but not visible yet, so its place follows from the pending
                // size. The number has already been raised, hence the minus 1.
                tavoTrack_setLabel(filled, filled->pendingSize - 1,
                                   gensym(std::to_string(number - 1).c_str()));
            }
            tavoTrack_changed(filled);
        };
        fill(track.get(), test.first, 1);
        fill(further.get(), test.further, 11);
        EXPECT_EQ(tavoTrack_mergeByTime(track.get(), further.get()), int(test.further.size()));
        EXPECT_EQ(valuesOf(track.get()), test.values);
        const Times times = timesOf(track.get());
        EXPECT_TRUE(std::is_sorted(times.begin(), times.end()));
        for (int i = 0; i < track->size; i++)
            EXPECT_EQ(tavoTrack_getExtraSym(track.get(), i),
                      gensym(std::to_string(int(test.values[i])).c_str()));
    }
}

// Elements of a registered type belong to one track each, whatever is copied or merged.
TEST(TrackCopy, nodesAreMadeAnew)
{
    // Must come before the type's id is looked up by its name.
    tavoGraph_registerTypes();
    const auto makeNodes = [](int n) {
        // These tracks have no matrix values, only one element a frame. The five spare places let
        // the first one take in the frames of the other.
        TrackPtr track(tavoTrack_new(n + 5, 0, 0, tavoType_getId(gensym("node")), true, false));
        tavoTrack_setSize(track.get(), n);
        for (int i = 0; i < n; i++) tavoTrack_setExtraFromAtom(track.get(), i, gensym(&"abcd"[i]));
        return track;
    };
    TrackPtr track = makeNodes(3);
    TrackPtr further = makeNodes(2);
    // The other track's frames come before the 0, 10 and 20 given here, so the labels of both are
    // easy to tell apart in the result.
    for (int i = 0; i < 3; i++) track->timeTags[i] = 10 * i;
    EXPECT_EQ(tavoTrack_mergeByTime(track.get(), further.get()), 2);
    TrackPtr clone(tavoTrack_clone(track.get()));
    // A capacity of 20 leaves room for the frames copied in next.
    TrackPtr larger(tavoTrack_newConverted(track.get(), 20, 0, 0, track->extraType, 1, 0, -1));
    tavoTrack_copyFramesFrom(larger.get(), 3, track.get(), 0, 4, 0.0);
    // Goes before the merged elements are read: one that still belonged to this track would be
    // gone now. The track itself is freed for the same reason before its copies are used.
    further.reset();

    const char* const labels[] = {"abcd ", "bcd ", "abcd ", "bcd ", "cd "};
    for (int i = 0; i < 5; i++) EXPECT_STREQ(tavoTrack_getExtraSym(track.get(), i)->s_name, labels[i]);
    track.reset();
    // Four frames copied to place 3 of five overwrite two and add two.
    EXPECT_EQ(larger->size, 7);
    // A list of initialisers would have to copy the pointers, which a unique_ptr forbids, so it
    // holds references.
    for (const TrackPtr& copy : {std::ref(clone), std::ref(larger)})
        for (int i = 0; i < copy->size; i++)
            EXPECT_TRUE(tavoTrack_setExtraFromAtom(copy.get(), i, gensym("x")) == 0);
}

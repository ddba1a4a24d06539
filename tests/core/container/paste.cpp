// Copy and paste by time: tables of what a short track holds afterwards.

#include "core/container/paste.h"

#include "core/container/buffers.h"
#include "core/container/tracks.h"
#include "tests/core/containerFixture.h"

#include <numeric>

namespace {

/** A container of one buffer with one track. */
ContainerPtr withTrack(TavoTrack* track, t_symbol* name = nullptr)
{
    // The container takes over the track, so callers pass a new one and don't free it.
    ContainerPtr container = makeContainer();
    tavoContainer_addTrack(container.get(), 0, track, name);
    return container;
}

// n values that go up by one: counting(1, 6) is 1 to 6.
Values counting(int from, int n)
{
    Values values(n);
    std::iota(values.begin(), values.end(), float(from));
    return values;
}

}

TEST(ContainerPaste, gaps)
{
    struct Case
    {
        Times tags;
        // A gap of d milliseconds at time t.
        double t, d;
        Times times;
        Values values;
    };
    // An untagged track has a frame each millisecond, so a gap of 2 at 2 puts in two zeros. In a
    // tagged one no frame is added; those at t or later move by d. At 10 the frame standing there
    // moves too, to 15, while at 11 it stays.
    const Case cases[] = {
        {{}, 2, 2, {0, 1, 2, 3, 4, 5}, {1, 2, 0, 0, 3, 4}},
        {{0, 10, 20, 30}, 10, 5, {0, 15, 25, 35}, {1, 2, 3, 4}},
        {{0, 10, 20, 30}, 11, 5, {0, 10, 25, 35}, {1, 2, 3, 4}},
        {{0, 10, 20, 30}, 31, 5, {0, 10, 20, 30}, {1, 2, 3, 4}}, // nothing stands there
    };
    for (const Case& test : cases) {
        // A capacity of exactly four frames, so the untagged case has to grow, and the capacity
        // checked below is six.
        ContainerPtr container = withTrack(makeTrack({1, 2, 3, 4}, test.tags, -1, 4));
        const TavoTrack* track = tavoContainer_insertTrackGap(container.get(), 0, 0, test.t, test.d);
        EXPECT_EQ(track, tavoContainer_getTrack(container.get(), 0, 0));
        EXPECT_EQ(valuesOf(track), test.values);
        EXPECT_EQ(timesOf(track), test.times);
        EXPECT_EQ(track->capacity, int(test.values.size()));
    }
    ContainerPtr container = withTrack(makeTrack(Values(20), {}));
    // There is no track 1, and the answer is null rather than the nearest track.
    EXPECT_EQ(tavoContainer_insertTrackGap(container.get(), 0, 1, 0, 5), nullptr);
}

TEST(ContainerPaste, untaggedTracks)
{
    struct Case
    {
        const char* what;
        // The target: d milliseconds from t on are replaced, and with a d of 0 nothing is taken
        // away.
        double t, d;
        Values source;
        double sourceOffset, sourceTime;
        Values values;
        // Where the track begins after the paste. It stays at 10 unless something is put in front,
        // as with t = 7, or the whole track is replaced.
        double offset;
    };
    // The track holds 1 to 6 from 10 ms on, a frame a millisecond.
    const Case cases[] = {
        {"inserted", 12, 0, {7, 8}, 0, 0, {1, 2, 7, 8, 3, 4, 5, 6}, 10},
        {"shorter than what it replaces", 12, 3, {7, 8}, 0, 0, {1, 2, 7, 8, 6}, 10},
        {"longer than what it replaces", 12, 1, {7, 8, 9}, 0, 0, {1, 2, 7, 8, 9, 4, 5, 6}, 10},
        {"over the end", 14, 50, {7}, 0, 0, {1, 2, 3, 4, 7}, 10},
        {"behind the end", 18, 0, {7}, 0, 0, {1, 2, 3, 4, 5, 6, 0, 0, 7}, 10},
        {"before the begin, in free time", 7, 3, {7}, 0, 0, {7, 1, 2, 3, 4, 5, 6}, 7},
        {"instead of everything", 0, 100, {7, 8}, 0, 0, {7, 8}, 0},
        {"with blank time before", 12, 0, {7, 8}, 1, 0, {1, 2, 0, 7, 8, 3, 4, 5, 6}, 10},
        {"a piece out of the middle", 12, 0, {7, 8}, 1, 500, {1, 2, 7, 8, 3, 4, 5, 6}, 10},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.what);
        // Exactly full with six frames, so a result of more than six values means the track had to
        // grow, which is what grown is compared with.
        ContainerPtr container = withTrack(makeTrack(counting(1, 6), {}, -1, 6));
        tavoTrack_setSampleOffset(tavoContainer_getTrack(container.get(), 0, 0), 10);
        TrackPtr source(makeTrack(test.source));
        tavoTrack_setSampleOffset(source.get(), test.sourceOffset);
        // Begins as false, as cases that fit into the six frames expect it to be false afterwards.
        bool grown = false;
        EXPECT_GT(tavoContainer_pasteTrack(container.get(), {0, 0, test.t, test.d},
                                           {source.get(), test.sourceTime, 2, true}, &grown),
                  0.0);
        const TavoTrack* track = tavoContainer_getTrack(container.get(), 0, 0);
        EXPECT_EQ(valuesOf(track), test.values);
        // For an untagged track this field holds the offset, the time of its first frame.
        EXPECT_EQ(track->offsetOrEndTime, test.offset);
        EXPECT_EQ(grown, test.values.size() > 6);
        // A paste that changes the size must leave both sizes equal, with no frames pending.
        EXPECT_EQ(track->pendingSize, track->size);
    }
}

TEST(ContainerPaste, taggedTracks)
{
    struct Case
    {
        double t, d;
        Times source;
        double sourceDuration;
        Times times;
        TavoPasteAmong among = TavoPasteAmong::before;
    };
    // The track stands at 0, 10, 20, 30.
    const Case cases[] = {
        {10, 5, {0, 4}, 15, {0, 10, 14, 30, 40}},    // two for one, later ones move
        {10, 15, {0}, 5, {0, 10, 20}},               // one for two
        {10, 5, {1}, 5, {0, 11, 20, 30}},            // one for one
        {10, 5, {1}, 9, {0, 11, 24, 34}},            // the same, but longer
        {12, 0, {0, 1}, 2, {0, 10, 12, 13, 22, 32}}, // between two
        {10, 0, {0, 1}, 2, {0, 10, 11, 12, 22, 32}}, // in front of the frame that stands there
        {10, 0, {0, 1}, 2, {0, 10, 10, 11, 22, 32}, TavoPasteAmong::behind},
        {100, 0, {0, 1}, 2, {0, 10, 20, 30, 100, 101}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.t);
        ContainerPtr container = withTrack(makeTrack({1, 2, 3, 4}, {0, 10, 20, 30}, -1, 4));
        TrackPtr source(makeTrack(Values(test.source.size(), 9.f), test.source));
        // Answers with the pasted duration, which is that of the source piece and not the number
        // of frames or the time replaced.
        EXPECT_EQ(tavoContainer_pasteTrack(container.get(), {0, 0, test.t, test.d, test.among},
                                           {source.get(), 0, test.sourceDuration, true}),
                  test.sourceDuration);
        EXPECT_EQ(timesOf(tavoContainer_getTrack(container.get(), 0, 0)), test.times);
    }
}

// The frames of a ring that has moved on don't lie in order.
TEST(ContainerPaste, intoATaggedRing)
{
    // Six frames go into a ring of four, so 3 to 6 are left, with 5 and 6 stored in front of 3 and
    // 4. The paste replaces the frame at 40 and, being as long as what it replaces, moves none of
    // the others.
    ContainerPtr container = withTrack(makeTrack({1, 2, 3, 4, 5, 6}, {10, 20, 30, 40, 50, 60}, 1, 4));
    TrackPtr source(makeTrack({9}, {0}));
    tavoContainer_pasteTrack(container.get(), {0, 0, 40, 5}, {source.get(), 0, 5, true});
    const TavoTrack* track = tavoContainer_getTrack(container.get(), 0, 0);
    EXPECT_EQ(valuesOf(track), (Values{3, 9, 5, 6}));
    EXPECT_EQ(timesOf(track), (Times{30, 40, 50, 60}));
}

TEST(ContainerPaste, onlyTracksOfOneKind)
{
    ContainerPtr container = withTrack(makeTrack({1, 2}));
    TrackPtr tagged(makeTrack({1}, {0}));
    // The two failures differ: -1 for a track of the other kind, 0 for no source at all. Neither
    // touches the track.
    EXPECT_EQ(tavoContainer_pasteTrack(container.get(), {0, 0, 0}, {tagged.get(), 0, 1, true}), -1.0);
    EXPECT_EQ(tavoContainer_pasteTrack(container.get(), {0, 0, 0}, {nullptr, 0, 1, true}), 0.0);
    EXPECT_EQ(valuesOf(tavoContainer_getTrack(container.get(), 0, 0)), (Values{1, 2}));
}

// What is copied by time and pasted at the same time is what was there.
TEST(ContainerPaste, copyAndPasteOfABuffer)
{
    ContainerPtr container = withTrack(makeTrack(counting(1, 10)), gensym("a"));
    tavoContainer_addTrack(container.get(), 0, makeTrack(counting(1, 4), {0, 3, 5, 9}), gensym("b"));
    t_symbol* column = gensym("x");
    tavoContainer_setTrackMxColNames(container.get(), 1, &column, 1);

    ContainerPtr clipboard = makeContainer();
    // Buffer 1 doesn't exist, so no track is copied.
    EXPECT_EQ(tavoContainer_copyBufferTimeRange(clipboard.get(), container.get(), 1, 3, 2), 0);
    EXPECT_EQ(tavoContainer_copyBufferTimeRange(clipboard.get(), container.get(), 0, 3, 2), 2);
    EXPECT_EQ(tavoContainer_getTrackIndex(clipboard.get(), gensym("b")), 1);
    // The end of the range is included: 3, 4 and 5 ms give three frames of a, and b has frames at
    // 3 and 5.
    EXPECT_EQ(valuesOf(tavoContainer_getTrack(clipboard.get(), 0, 0)), (Values{4, 5, 6}));
    EXPECT_EQ(valuesOf(tavoContainer_getTrack(clipboard.get(), 0, 1)), (Values{2, 3}));
    expectWhole(clipboard.get());

    // Track -1 means all tracks. The copy spans 3 to 5 with the end included, so it replaces 3 ms;
    // as many are pasted, and the frame at 9 doesn't move.
    EXPECT_EQ(tavoContainer_pasteBuffer(container.get(), {0, -1, 3, 3}, clipboard.get(), 0, 3, 3), 2);
    EXPECT_EQ(valuesOf(tavoContainer_getTrack(container.get(), 0, 0)), counting(1, 10));
    EXPECT_EQ(timesOf(tavoContainer_getTrack(container.get(), 0, 1)), (Times{0, 3, 5, 9}));

    // Nothing lies at 100, but the copy still counts as done. It replaces the two tracks from
    // before with one empty track that has its column name.
    EXPECT_EQ(tavoContainer_copyTrackTimeRange(clipboard.get(), container.get(), 0, 1, 100, 5), 1);
    EXPECT_EQ(tavoContainer_getTrackMxColName(clipboard.get(), 0, 0), column);
    EXPECT_TRUE(tavoContainer_isEmpty(clipboard.get()));
    EXPECT_EQ(tavoContainer_pasteBuffer(container.get(), {0, -1, 0}, clipboard.get(), 0, 0, 0), 0);
    expectWhole(container.get());
}

// Room for what is pasted must be had before anything is said to be done.
TEST(ContainerPaste, whatMemoryRefusesIsNotPasted)
{
    if (!canLimitMemory) GTEST_SKIP();
    const auto make = [](int frames) {
        TavoTrack* track = tavoTrack_new(frames, 1, 1, 0, false, false);
        tavoTrack_setSize(track, frames);
        return withTrack(track);
    };
    ContainerPtr container = make(32 << 20);
    ContainerPtr clipboard = make(10);
    // Set once both containers have their memory, so that growing the big track is what fails.
    MemoryLimit limit(16);
    // The answer counts the tracks that were pasted, so a refused one gives 0 and the size stays
    // as it was.
    EXPECT_EQ(tavoContainer_pasteBuffer(container.get(), {0, -1, 5}, clipboard.get(), 0, 0, 10), 0);
    EXPECT_EQ(tavoContainer_getTrack(container.get(), 0, 0)->size, 32 << 20);
}

TEST(ContainerPaste, wholeTracksKeepTheirNames)
{
    const ContainerPtr from = withTrack(makeTrack({1}), gensym("a")), to = makeContainer();
    t_symbol* column = gensym("pitch");
    tavoContainer_addTrack(from.get(), 0, makeTrack({1, 2, 3}), gensym("b"));
    tavoContainer_setTrackMxColNames(from.get(), 1, &column, 1);
    // Asks for five tracks from 1 on, but there is just one, and it becomes track 0 of the target.
    EXPECT_EQ(tavoContainer_copyTracksFrom(to.get(), from.get(), 0, 1, 5), 1);
    EXPECT_EQ(tavoContainer_getTrackName(to.get(), 0), gensym("b"));
    EXPECT_EQ(tavoContainer_getTrackMxColName(to.get(), 0, 0), column);
    EXPECT_EQ(tavoContainer_getTrack(to.get(), 0, 0)->size, 3);
    // The search goes by the kind of track, not by name: track 0 fits already, though the copy
    // came from track 1.
    EXPECT_EQ(tavoContainer_getTrackIndexOfCompatible(from.get(), tavoContainer_getTrack(to.get(), 0, 0)), 0);
}

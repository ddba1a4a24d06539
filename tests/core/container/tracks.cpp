// Track indices and new layouts, in containers whose every slot must be whole afterwards.

#include "core/container/tracks.h"

#include "core/container/buffers.h"
#include "tests/core/containerFixture.h"

namespace {

// Each test gets a fixture of its own, so it starts with a new container, which the smart pointer
// frees when the test ends.
struct ContainerTracks : testing::Test
{
    TavoContainer* c() const { return container.get(); }
    TavoTrack* track(int buffer, int index) const { return tavoContainer_getTrack(c(), buffer, index); }

    ContainerPtr container = makeContainer();
};

}

TEST_F(ContainerTracks, buffersFillATrackByName)
{
    t_symbol* alpha = gensym("alpha");
    tavoContainer_setNumBuffers(c(), 3);
    // The result is the index of the track. The name "alpha" makes index 0 in every buffer, so the
    // next call finds that index by name and fills buffer 2 there.
    EXPECT_EQ(tavoContainer_addTrack(c(), 1, makeTrack({1}), alpha), 0);
    EXPECT_EQ(tavoContainer_addTrack(c(), 2, makeTrack({2}), alpha), 0);
    // Without a name a new index is made. Buffer 9 lies behind the last one and becomes buffer 2;
    // -1 below becomes buffer 0.
    EXPECT_EQ(tavoContainer_addTrack(c(), 9, makeTrack({3}), nullptr), 1);
    EXPECT_EQ(tavoContainer_addTrack(c(), -1, makeTrack({4}), nullptr), 2);
    // Nothing was added to buffer 0 under this name, yet its slot holds an empty track.
    EXPECT_EQ(valuesOf(track(0, 0)), Values{});
    EXPECT_EQ(valuesOf(track(1, 0)), Values{1});
    EXPECT_EQ(valuesOf(track(2, 0)), Values{2});
    EXPECT_EQ(valuesOf(track(2, 1)), Values{3});
    EXPECT_EQ(valuesOf(track(0, 2)), Values{4});
    expectWhole(c());
}

TEST_F(ContainerTracks, aTakenNameIsNotInsertedTwice)
{
    tavoContainer_addTrack(c(), 0, makeTrack({1}), gensym("x"));
    // The track goes in at 0, but without the name, which stays with the older track, now at 1.
    EXPECT_EQ(tavoContainer_insertTrack(c(), 0, 0, makeTrack({2}), gensym("x")), 0);
    EXPECT_EQ(tavoContainer_getTrackName(c(), 0), nullptr);
    EXPECT_EQ(tavoContainer_getTrackIndex(c(), gensym("x")), 1);
}

TEST_F(ContainerTracks, replacementsOfAnotherKind)
{
    tavoContainer_setNumBuffers(c(), 2);
    tavoContainer_addTrack(c(), 0, makeTrack({1}), nullptr);
    TavoTrack* old = track(0, 0);
    t_atom key = tavoAtom_fromLong(1), value;
    tavoHash_put(&old->auxTable, key, key);

    // The times give this track time tags, which the old one lacks.
    TavoTrack* tagged = makeTrack({1, 2}, {0, 7});
    // After a refusal the old track stays in its slot and the new one still belongs to the caller,
    // who offers it again below.
    EXPECT_EQ(tavoContainer_replaceTrack(c(), 0, 0, tagged, TavoReplaceCompatible), -1);
    EXPECT_EQ(track(0, 0), old);
    EXPECT_EQ(tavoContainer_replaceTrack(c(), 0, 0, tagged, TavoReplaceConvertOthers), 0);
    // The slot in the other buffer was converted to match, and the entry in the old track's table
    // is now found in the new one's.
    EXPECT_TRUE(track(1, 0)->timeTags);
    EXPECT_TRUE(tavoHash_get(&tagged->auxTable, key, &value));
    // There is no index 1, so even this mode refuses.
    EXPECT_EQ(tavoContainer_replaceTrack(c(), 0, 1, tagged, TavoReplaceAlways), -1);
    expectWhole(c());
}

TEST_F(ContainerTracks, newLayouts)
{
    tavoContainer_setNumBuffers(c(), 2);
    tavoContainer_addTrack(c(), 0, makeTrack({1, 2, 3}), nullptr);
    TavoTrack* before = track(0, 0);
    // An unchanged size gives back the same track, while a missing index gives null.
    EXPECT_EQ(tavoContainer_setTrackMaxSize(c(), 0, 0, before->capacity), before);
    EXPECT_EQ(tavoContainer_setTrackMaxSize(c(), 0, 1, 10), nullptr);

    EXPECT_EQ(tavoContainer_setTrackMaxSize(c(), 0, 0, 2)->capacity, 2);
    EXPECT_EQ(valuesOf(track(0, 0)), (Values{1, 2}));
    // The -1 leaves the number of rows as it is.
    EXPECT_EQ(tavoContainer_setTrackMxDims(c(), 0, 0, -1, 3)->cols, 3);
    EXPECT_EQ(track(0, 0)->rows, 1);
    EXPECT_EQ(valuesOf(track(0, 0)), (Values{1, 2}));
    // Time tags spread to the same index in the other buffer; the variable rows set below don't.
    EXPECT_TRUE(tavoContainer_setTrackTimeTagged(c(), 0, 0, 1)->timeTags);
    EXPECT_TRUE(track(1, 0)->timeTags);
    EXPECT_TRUE(tavoContainer_setTrackVarRows(c(), 0, 0, 1)->varRows);
    EXPECT_FALSE(track(1, 0)->varRows);
    EXPECT_EQ(tavoContainer_setTrackRingTail(c(), 0, 0, 4)->ringTail, 4);
    EXPECT_EQ(tavoContainer_redefineTrack(c(), 0, 0, 20, 2, 3, TavoExtraLabel, 0, 0, -1)->extraType,
              TavoExtraLabel);
    EXPECT_EQ(track(1, 0)->extraType, TavoExtraLabel);
    EXPECT_FALSE(track(1, 0)->timeTags);
    EXPECT_EQ(valuesOf(track(0, 0)), (Values{1, 2}));
    expectWhole(c());
}

TEST_F(ContainerTracks, cropLeavesRoomByFactor)
{
    tavoContainer_setNumBuffers(c(), 2);
    for (int b = 0; b < 2; b++)
        tavoContainer_addTrack(c(), b, makeTrack(Values(10), {}, -1, 100), gensym("a"));
    // Only buffer 1 is cropped, with all its tracks: 10 frames times 1.5 make room for 15.
    EXPECT_EQ(tavoContainer_cropTracks(c(), 1, -1, 1.5), 0);
    EXPECT_EQ(track(0, 0)->capacity, 100);
    EXPECT_EQ(track(1, 0)->capacity, 15);
    // Ten billion frames would be more than an int can count.
    EXPECT_EQ(tavoContainer_cropTracks(c(), -1, -1, 1e9), -2);
    EXPECT_EQ(tavoContainer_cropTracks(c(), -1, -1, 1.0), 0);
    EXPECT_EQ(track(0, 0)->capacity, 10);
    expectWhole(c());
}

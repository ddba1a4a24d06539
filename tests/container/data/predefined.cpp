// Predefined tracks whose attribute sets belong to another object, such as a box.

#include "container/data/predefined.h"
#include "container/client/interface.h"
#include "core/track/attrs.h"
#include "tests/container/runningData.h"

#include <max/audio.h>

namespace {

// Predefines a track from an attribute set that the fixture owns, then changes the set, the track
// or the buffers and checks what remains. declare() hands the set over by address and settles, so
// that the track exists when it returns. The set must outlive its entry in the container, which is
// why the destructor undefines it before releasing its contents.
class Predefined : public RunningBoxes
{
protected:
    Predefined()
    {
        tavoTrackAttrs_init(&set);
        set.name = gensym("x");
    }
    ~Predefined() override
    {
        // Some tests have already undefined the set, so a repeated call has to be harmless.
        maxTavo_undefTrack(data, &set);
        tavoTrackAttrs_deinit(&set);
    }

    void declare()
    {
        maxTavo_predefTrack(data, &set);
        host::settle();
    }
    TavoTrack* track(int buffer) { return tavoContainer_getTrackByName(&data->container, buffer, set.name); }

    t_object* box = host::makeBox("", "tavo c");
    MaxTavo* data = reinterpret_cast<TavoObj*>(box)->data;
    TavoTrackAttrs set;
};

TEST_F(Predefined, StayTheirOwnersWhenAClientUndefinesThem)
{
    tavoTrackAttrs_addColName(&set, gensym("column"));
    declare();
    // The client removes the track by name but must leave the set intact: declared again, it still
    // has its column name.
    EXPECT_EQ(xUnDefTrack(data, -1, set.name), 0);
    EXPECT_EQ(data->container.numTracks, 0);
    declare();
    EXPECT_EQ(tavoContainer_getTrackMxColName(&data->container, 0, 0), gensym("column"));
}

TEST_F(Predefined, EndAlsoAfterTheirTrackWasRenamed)
{
    declare();
    // Track and set are both renamed after the entry was made under `x`, so a search for that
    // entry by the new name would miss it.
    tavoContainer_setTrackName(&data->container, 0, gensym("y"));
    set.name = gensym("y");
    maxTavo_undefTrack(data, &set);
    EXPECT_EQ(data->container.numTracks, 0);
    EXPECT_TRUE(data->predefined.entries.empty());
}

TEST_F(Predefined, TakeNoOtherTrackWithThem)
{
    set.index = 0;
    declare();
    send(box, "addtrack mine");
    // Removes the predefined track, so `mine` moves up to index 0, the index given in the set.
    // Undefining must not remove what stands there now.
    xRemoveTrack(data, 0);
    maxTavo_undefTrack(data, &set);
    EXPECT_EQ(data->container.numTracks, 1);
}

TEST_F(Predefined, HaveTheirFormInEveryBuffer)
{
    send(box, "addbuffer");
    set.maxSize = 1000;
    set.size = 10;
    set.ring = set.ringTail = 1;
    set.sampleRate = 44100;
    tavoHash_put(&set.info, tavoAtom_fromSym(gensym("gui")), tavoAtom_fromSym(gensym("wave")));
    declare();
    // The ring tail of 1 that was asked for is raised to the host's block size.
    EXPECT_EQ(track(1)->ringTail, sys_getblksize());
    EXPECT_EQ(maxTavo_getPredefTrackGui(data, 0, set.name), gensym("wave"));

    send(box, "addbuffer");
    // Now there are four buffers; the first and the last came after the declaration and still got
    // the track.
    send(box, "insertbuffer 1");
    EXPECT_EQ(track(0)->size, 10);
    EXPECT_EQ(track(3)->size, 10);

    set.sampleRate = 48000;
    const TavoTrack* before = track(1);
    EXPECT_EQ(maxTavo_applyPredefTrack(data, &set), 0);
    // A change of the rate alone is applied in place, so the same track object stays.
    EXPECT_EQ(track(1), before);
    EXPECT_EQ(before->sampleRate, 48000);
}

}

// Messages may be of any length: more tracks, times, columns and letters than anybody planned for.

#include "container/messages/bodies.h"
#include "core/support/atomValues.h"
#include "core/support/hash.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "tests/container/runningData.h"

#include <numeric>

namespace {

constexpr int many = 3000;

class LongMessages : public RunningData
{
protected:
    LongMessages() : data(maxTavo_create(gensym("long"))) { maxTavo_retain(data); }
    ~LongMessages() override { maxTavo_release(data); }

    /** Sends a message with the numbers from the first to the last behind a buffer and a track. */
    void send(TavoMessageBody* body, int first, int last, std::vector<const char*> options = {})
    {
        std::vector<t_atom> atoms = {tavoAtom_fromLong(1), tavoAtom_fromLong(1)};
        for (int i = first; i <= last; i++) atoms.push_back(tavoAtom_fromLong(i));
        for (const char* word : options) atoms.push_back(tavoAtom_fromSym(gensym(word)));
        body({.data = data, .warn = &data->object}, gensym("long"), long(atoms.size()), atoms.data());
    }

    std::vector<float> valuesOf(int trackIndex) const
    {
        const TavoTrack* track = tavoContainer_getTrack(&data->container, 0, trackIndex);
        return {track->data, track->data + track->size * tavoTrack_frameSize(track)};
    }

    MaxTavo* data;
};

}

TEST_F(LongMessages, manyTimesAndTracks)
{
    TavoTrack* track = tavoTrack_new(many, 1, 1, 0, false, false);
    tavoTrack_appendFrames(track, many);
    tavoTrack_commit(track);
    std::iota(track->data, track->data + many, 0.f);
    const std::vector<float> all(track->data, track->data + many);
    tavoContainer_addTrack(&data->container, 0, track, gensym("all"));

    send(maxTavo_splitTrack, 1, many - 1, {"@keep", "no"});
    EXPECT_EQ(data->container.numTracks, many);
    for (int t = 0; t < many; t++) {
        t_symbol* name = gensym(("column" + std::to_string(t)).c_str());
        tavoContainer_setTrackMxColNames(&data->container, t, &name, 1);
    }

    send(maxTavo_merge, 2, many, {"@mode", "mxcols"});
    EXPECT_EQ(valuesOf(many), all);
    EXPECT_EQ(tavoContainer_getTrackMxColName(&data->container, many, many - 1),
              gensym(("column" + std::to_string(many - 1)).c_str()));

    send(maxTavo_join, 2, many, {"@keep", "no"});
    EXPECT_EQ(data->container.numTracks, 2);
    EXPECT_EQ(valuesOf(0), all);
    EXPECT_EQ(takeConsole(), std::vector<std::string>());
}

TEST_F(LongMessages, longWords)
{
    const std::string word(5000, 'x');
    const t_atom atoms[] = {tavoAtom_fromLong(1), tavoAtom_fromSym(gensym(word.c_str()))};
    maxTavo_removeTrack({.data = data, .warn = &data->object}, gensym("removetrack"), 2, atoms);
    EXPECT_EQ(takeConsole(), std::vector{"invalid track name '" + word + "' in removetrack message"});
}

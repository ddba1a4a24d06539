// A container with one track, and the tables that a view would get for it.
#pragma once

#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "gui/tables/access.h"
#include "gui/tables/registry.h"

// Gives tests a track that can be recorded without a box, and the registered tables to read it
// with. tableNamed() casts without a check, so the name must be registered and belong to a table
// of the type asked for. SampledTrack puts its track into a container of its own, and data joins
// the two for calls to the tables.
template <typename Table>
const Table& tableNamed(const char* name)
{
    return static_cast<const Table&>(*itavo_findGuiInterface(gensym(name)));
}

struct SampledTrack
{
    explicit SampledTrack(TavoTrack* made) : track(made)
    {
        // The container exists by now, as members are built in the order of their declaration.
        // From here on the track goes with it: the destructor frees the container alone.
        tavoContainer_addTrack(container, 0, track, nullptr);
    }
    SampledTrack(int capacity, int channels, int ringTail = -1)
        : SampledTrack(tavoTrack_newRing(capacity, ringTail, 1, channels, TavoExtraNone, false, false))
    {}
    ~SampledTrack() { tavoContainer_free(container); }

    void record(const std::vector<float>& samples)
    {
        // The samples are interleaved, so 45000 values in 3 channels make 15000 frames.
        tavoTrack_writeFrames(track, nullptr, samples.data(), -1, int(samples.size()) / track->cols, false);
        tavoTrack_changed(track);
    }

    std::vector<float> samples() const
    {
        // Collects size times cols values, frame by frame, through the accessor for frames rather
        // than from the raw memory.
        std::vector<float> all;
        for (int i = 0; i < track->size; ++i)
            all.insert(all.end(), tavoTrack_frameValues(track, i),
                       tavoTrack_frameValues(track, i) + track->cols);
        return all;
    }

    TavoContainer* const container = tavoContainer_new();
    TavoTrack* const track;
    // Declared last because it is built from the two pointers above.
    const WexaData data{track, container};
};

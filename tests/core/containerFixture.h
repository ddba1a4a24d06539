// Helpers for the tests of containers and track copies: making tracks, and reading them as vectors.
#pragma once

#include "core/container/record.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/record.h"
#include "core/track/time.h"
#include "tests/core/testTrack.h"

#include <gtest/gtest.h>

#include <sys/resource.h>

#include <fstream>
#include <memory>
#include <vector>

using Values = std::vector<float>;
using Times = std::vector<double>;

struct FreeContainer
{
    void operator()(TavoContainer* container) const { tavoContainer_free(container); }
};
using ContainerPtr = std::unique_ptr<TavoContainer, FreeContainer>;

using TrackPtr = std::unique_ptr<TavoTrack, FreeTrack>;

inline ContainerPtr makeContainer()
{
    return ContainerPtr(tavoContainer_new());
}

/** One column at 1000 Hz, with time tags when there are any, and room for some frames more. */
inline TavoTrack* makeTrack(const Values& values, const Times& times = {}, int ringTail = -1,
                            int capacity = 0)
{
    const int room = capacity > 0 ? capacity : int(values.size()) + 4;
    TavoTrack* track = tavoTrack_newRing(room, ringTail, 1, 1, 0, !times.empty(), false);
    tavoTrack_writeFrames(track, times.empty() ? nullptr : times.data(), values.data(), 1, int(values.size()),
                          false);
    tavoTrack_changed(track);
    return track;
}

/** The first value of every frame that readers see. */
inline Values valuesOf(const TavoTrack* track)
{
    Values values;
    for (int i = 0; i < track->size; i++) values.push_back(tavoTrack_frameValues(track, i)[0]);
    return values;
}

inline Times timesOf(const TavoTrack* track)
{
    Times times;
    for (int i = 0; i < track->size; i++) times.push_back(tavoTrack_getFrameTime(track, i));
    return times;
}

/** Every slot holds a track that knows its place and of which the container has the only reference. */
inline void expectWhole(const TavoContainer* container)
{
    ASSERT_GE(container->numBuffers, 1);
    ASSERT_EQ(container->bufferNames.count, container->numBuffers);
    ASSERT_EQ(container->bufferInfo.count, container->numBuffers);
    ASSERT_EQ(container->trackNames.count, container->numTracks);
    ASSERT_EQ(container->colNames.count, container->numTracks);
    for (int b = 0; b < container->numBuffers; b++) {
        ASSERT_TRUE(container->bufferInfo.items[b]);
        for (int t = 0; t < container->numTracks; t++) {
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            ASSERT_TRUE(track);
            ASSERT_EQ(track->owner, container);
            ASSERT_EQ(track->bufferIndex, b);
            ASSERT_EQ(track->trackIndex, t);
            ASSERT_EQ(track->refCount, 1);
        }
    }
}

// Sanitizers reserve a huge address space, so it can't be limited in their builds.
#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
constexpr bool canLimitMemory = false;
#else
constexpr bool canLimitMemory = true;
#endif

/** Limits the memory of the process to some megabytes more than it has, as long as this object lives. */
class MemoryLimit
{
public:
    explicit MemoryLimit(rlim_t megabytes)
    {
        rlim_t pages = 0;
        std::ifstream("/proc/self/statm") >> pages;
        getrlimit(RLIMIT_AS, &before);
        const rlimit limited = {pages * 4096 + megabytes * 1024 * 1024, before.rlim_max};
        setrlimit(RLIMIT_AS, &limited);
    }
    ~MemoryLimit() { setrlimit(RLIMIT_AS, &before); }

private:
    rlimit before;
};

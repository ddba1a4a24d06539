// Helps fuzzers to read a file to every kind of target: a whole container, a buffer and a track.
#pragma once

#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "formats/target.h"

/** Calls read(target) for a whole container, a buffer and a track, each both replaced and appended to. The
    container has a track with one frame. */
template <typename Read>
void readToEveryTarget(Read read)
{
    for (const auto& [buffer, trackIndex] : {std::pair(-1, -1), {0, -1}, {0, 0}}) {
        for (const bool append : {false, true}) {
            const TavoOwnedContainer container(tavoContainer_new());
            TavoTrack* track = tavoTrack_new(4, 1, 2, TavoExtraLabel, true, false);
            tavoTrack_appendFrames(track, 1);
            tavoTrack_commit(track);
            tavoContainer_addTrack(container.get(), 0, track, gensym("level"));
            TavoFileTarget target{container.get(), buffer, trackIndex, append, append};
            const int status = read(target);
            // It would be refused for every other target, too.
            if (status == TavoFileCannotOpen || status == TavoFileInvalidFormat) return;
        }
    }
}

/** Limits single allocations. Memory that a file asks for but doesn't fill normally costs nothing, but the
    sanitizer keeps notes on all of it. */
extern "C" const char* __asan_default_options()
{
    return "allocator_may_return_null=1:max_allocation_size_mb=64";
}

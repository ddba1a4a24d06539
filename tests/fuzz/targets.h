// What the fuzzers of container readers share: every place that a file can be read to.
#pragma once

#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "formats/target.h"

/** Calls read(target) for a whole container, a buffer and a track, in their place and appended. The container
    has a track with a frame. */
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
            if (status == TavoFileCannotOpen || status == TavoFileInvalidFormat) return; // anywhere
        }
    }
}

/** Room that a file only announces costs nothing, but for the sanitizer's notes on it. So it is refused. */
extern "C" const char* __asan_default_options()
{
    return "allocator_may_return_null=1:max_allocation_size_mb=64";
}

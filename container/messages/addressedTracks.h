// Calling a function for each track that a message addresses. A buffer or track index of -1 means all of
// them.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"

#include <algorithm>

/** Calls act(track, buffer, trackIndex) for each addressed track that exists, buffer by buffer. The container
    isn't locked during the call and the track is kept alive, so `act` may send messages, take any lock and
    change the container: the numbers of buffers and tracks are read again for each step. The caller holds no
    container lock. */
template <typename Act>
void tavoContainer_forEachTrack(TavoContainer* container, int buffer, int trackIndex, Act act)
{
    const auto retained = [container](int b, int t, bool* inside) {
        TavoReadGuard guard(container->lock);
        *inside = b < container->numBuffers && t < container->numTracks;
        TavoTrack* track = *inside ? tavoContainer_getTrack(container, b, t) : nullptr;
        if (track) tavoTrack_retain(track);
        return track;
    };
    const int lastBuffer = buffer < 0 ? INT32_MAX : buffer;
    const int lastTrack = trackIndex < 0 ? INT32_MAX - 1 : std::min(trackIndex, INT32_MAX - 1);
    for (int b = std::max(buffer, 0); b <= lastBuffer; b++) {
        bool inside = true;
        for (int t = std::max(trackIndex, 0); t <= lastTrack && inside; t++) {
            TavoTrack* track = retained(b, t, &inside);
            if (!track) continue;
            act(track, b, t);
            tavoTrack_release(track);
        }
        TavoReadGuard guard(container->lock);
        if (b >= container->numBuffers - 1) return;
    }
}

// The tracks that a message addresses: one, or all (-1) of a buffer, of a track index, or of the container.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"

#include <algorithm>

/**
    Calls act(track, buffer, trackIndex) for each addressed track that exists, buffer by buffer. The container
    is unlocked meanwhile and the track kept alive, so `act` may send messages, take any lock and change the
    container; the shape is looked at again before each step. The caller holds no container lock.
*/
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

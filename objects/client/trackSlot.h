// A track on its way to a real-time thread or a worker: a hand-over (handOver.h) of references to tracks.
//
// The reader keeps its track, alive and whole, until it takes the next one. A listener hears of the track
// that was set last. Whoever sets tracks keeps other setters away.
#pragma once

#include "core/track/listeners.h"
#include "objects/client/handOver.h"
#include "objects/client/trackRef.h"

class TavoTrackSlot
{
public:
    TavoTrackSlot() = default;
    TavoTrackSlot(void* listenerOwner, TavoTrackCallback callback) : owner(listenerOwner), listener(callback)
    {}
    ~TavoTrackSlot() { setTrack(nullptr); }

    /** NULL takes the track away. False when it is the one that was set last. */
    bool setTrack(TavoTrack* track)
    {
        TavoTrack* before = peek();
        if (track == before) return false;
        if (listener && before) tavoTrack_removeListener(before, owner);
        if (listener && track) tavoTrack_addListener(track, owner, listener);
        tracks.publish(TavoTrackRef(track));
        return true;
    }

    /** The track that was set last. For the setting side, as is `collect`. */
    TavoTrack* peek() const { return tracks.latest().get(); }

    /** Releases the track that the reader has handed back. */
    void collect() { tracks.collect(); }

    /** The reader's track from now on; `handedBack` (may be NULL) tells whether it is another one. Real-time
        safe. */
    TavoTrack* swapIn(bool* handedBack = nullptr)
    {
        const bool isNew = tracks.take();
        if (handedBack) *handedBack = isNew;
        return tracks.current().get();
    }

private:
    void* owner = nullptr;
    TavoTrackCallback listener = nullptr;
    TavoHandOver<TavoTrackRef> tracks;
};

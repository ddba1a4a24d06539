// Hands a track to a real-time thread or a worker. It is a TavoHandOver (handOver.h) of references to tracks.
//
// The reader's track stays alive, with all its storage, until the reader takes the next one. A listener is
// attached to the track that was set last. Callers of `setTrack` need a lock among themselves.
#pragma once

#include "core/track/listeners.h"
#include "objects/client/handOver.h"
#include "objects/client/trackRef.h"

class TavoTrackHandOver
{
public:
    TavoTrackHandOver() = default;
    TavoTrackHandOver(void* listenerOwner, TavoTrackCallback callback)
        : owner(listenerOwner), listener(callback)
    {}
    ~TavoTrackHandOver() { setTrack(nullptr); }

    /** Sets the next track; NULL means none. Returns false if this track is set already. */
    bool setTrack(TavoTrack* track)
    {
        TavoTrack* before = peek();
        if (track == before) return false;
        if (listener && before) tavoTrack_removeListener(before, owner);
        if (listener && track) tavoTrack_addListener(track, owner, listener);
        tracks.publish(TavoTrackRef(track));
        return true;
    }

    /** The track that was set last. Only for the side that sets tracks, like `collect`. */
    TavoTrack* peek() const { return tracks.latest().get(); }

    /** Releases the track that the reader has handed back. */
    void collect() { tracks.collect(); }

    /** Takes over the track that was set last and returns it. `handedBack` (may be NULL) tells whether it is
        another track than before. Real-time safe. */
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

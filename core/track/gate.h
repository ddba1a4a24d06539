// The gate of a track: a lock that keeps an audio thread that records apart from threads that edit the track.
//
// A recorder appends frames at the end of the track and fills them. If another thread cleared the track in
// between, the recorder would write outside the frames that it appended. So operations that move the end,
// commit or copy the track hold a TavoGateGuard: any number of them at once, each waiting for one vector of
// the recorder at most. The recorder needs the gate for itself and never waits: if it can't have it, it keeps
// its samples and tries again with the next vector.
//
// Players don't use the gate. They read the size once a vector, and what lies below it is always storage.
#pragma once

#include "core/track/record.h"

#include <thread>

/** Keeps recorders out as long as it lives. Guards may nest, and the recorder's own thread may make them,
    too. */
class TavoGateGuard
{
public:
    explicit TavoGateGuard(const TavoTrack* guarded) : track(isOwnTurn(guarded) ? nullptr : guarded)
    {
        while (track && track->gate.fetch_add(1, std::memory_order_acquire) < 0) {
            track->gate.fetch_sub(1, std::memory_order_relaxed);
            std::this_thread::yield();
        }
    }
    ~TavoGateGuard()
    {
        if (track) track->gate.fetch_sub(1, std::memory_order_release);
    }
    TavoGateGuard(const TavoGateGuard&) = delete;
    TavoGateGuard& operator=(const TavoGateGuard&) = delete;

    /** Whether this is the recorder's own thread, so that no other thread is in the gate. */
    bool isAlone() const { return !track; }

private:
    static bool isOwnTurn(const TavoTrack* track)
    {
        return pthread_equal(track->recorder.load(std::memory_order_relaxed), pthread_self());
    }

    const TavoTrack* track; // NULL inside the recorder's turn
};

/** Holds the gate for a recorder as long as it lives; false when the gate wasn't free. Real-time safe. */
class TavoRecorderTurn
{
public:
    explicit TavoRecorderTurn(TavoTrack* recorded) : track(recorded)
    {
        int32_t nobody = 0;
        granted = track->gate.compare_exchange_strong(nobody, closed, std::memory_order_acquire);
        if (granted) track->recorder.store(pthread_self(), std::memory_order_relaxed);
    }
    ~TavoRecorderTurn()
    {
        if (!granted) return;
        track->recorder.store({}, std::memory_order_relaxed);
        track->gate.fetch_sub(closed, std::memory_order_release);
    }
    TavoRecorderTurn(const TavoRecorderTurn&) = delete;
    TavoRecorderTurn& operator=(const TavoRecorderTurn&) = delete;

    explicit operator bool() const { return granted; }

private:
    static constexpr int32_t closed = -(1 << 30); // stays below 0 however many guards try meanwhile

    TavoTrack* track;
    bool granted;
};

/** Sets the size that readers on other threads see, after the frames before it have been written. */
inline void tavoTrack_showSize(TavoTrack* track, int size)
{
    std::atomic_ref(track->size).store(size, std::memory_order_release);
}

/** The size, for a reader on another thread than the writer's. */
inline int tavoTrack_getShownSize(const TavoTrack* track)
{
    return std::atomic_ref(const_cast<int32_t&>(track->size)).load(std::memory_order_acquire);
}

struct TavoRingPlace
{
    int head;
    int64_t framesGone; // how many frames the ring has dropped since it was made, not counting clears
};

/** Reads the place of a ring's oldest frame. False when the writer was moving the head meanwhile. */
inline bool tavoTrack_readRingPlace(const TavoTrack* track, TavoRingPlace& place)
{
    const int64_t count = track->ringCount.load(std::memory_order_acquire);
    place = {track->ringHead.load(std::memory_order_acquire), count / 2};
    return count % 2 == 0 && count == track->ringCount.load(std::memory_order_relaxed);
}

/** The place of a ring's oldest frame, for a reader on another thread than the writer's. Waits while the
    writer moves the head. */
inline TavoRingPlace tavoTrack_getRingPlace(const TavoTrack* track)
{
    TavoRingPlace place;
    while (!tavoTrack_readRingPlace(track, place)) std::this_thread::yield();
    return place;
}

/** The place of a ring's oldest frame, for players, which can't wait for a writer that was interrupted while
    it moves the head. Until that writer goes on, the place may be off by the frames that it is writing. */
inline TavoRingPlace tavoTrack_peekRingPlace(const TavoTrack* track)
{
    constexpr int mostTries = 100;
    TavoRingPlace place;
    for (int i = 0; !tavoTrack_readRingPlace(track, place) && i < mostTries; i++) {
    }
    return place;
}

/** The storage index of frame i when the ring's oldest frame was at that place. */
inline int64_t tavoTrack_storageIndex(const TavoTrack* track, const TavoRingPlace& place, int64_t i)
{
    const int64_t frames = tavoTrack_storageFrames(track);
    return place.head + i < frames ? place.head + i : place.head + i - frames;
}

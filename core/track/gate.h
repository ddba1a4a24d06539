// The gate of a track: it keeps an audio thread that records apart from others who move the track's end.
//
// A recorder finds the end of the track, opens frames there and fills them. If the track were cleared in
// between, it would write beside the frames that it opened. So the operations that move the end, commit or
// copy the track go through the gate, any number of them at once, and wait there for one vector at most. The
// recorder needs the gate alone and never waits: it keeps its samples and comes again with the next vector.
//
// Players don't use the gate. They read the size once a vector, and what lies below it is always storage.
#pragma once

#include "core/track/record.h"

#include <thread>

/** Keeps the recorder out as long as it lives. Guards nest, also inside the recorder's own turn. */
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

    /** Inside the recorder's turn nobody else is in the gate. */
    bool isAlone() const { return !track; }

private:
    static bool isOwnTurn(const TavoTrack* track)
    {
        return pthread_equal(track->recorder.load(std::memory_order_relaxed), pthread_self());
    }

    const TavoTrack* track; // NULL inside the recorder's turn
};

/** The recorder's turn; false when somebody is inside. Real-time safe. */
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
    static constexpr int32_t closed = -(1 << 30); // stays below 0 with all who try meanwhile

    TavoTrack* track;
    bool granted;
};

/** Shows readers a new end, and with it the frames before it. */
inline void tavoTrack_showSize(TavoTrack* track, int size)
{
    std::atomic_ref(track->size).store(size, std::memory_order_release);
}

/** The size for a reader on another thread than the writer's. */
inline int tavoTrack_getShownSize(const TavoTrack* track)
{
    return std::atomic_ref(const_cast<int32_t&>(track->size)).load(std::memory_order_acquire);
}

struct TavoRingPlace
{
    int head;
    int64_t framesGone; // ever; clearing the track doesn't count
};

/** False when the writer was moving the head meanwhile. */
inline bool tavoTrack_readRingPlace(const TavoTrack* track, TavoRingPlace& place)
{
    const int64_t count = track->ringCount.load(std::memory_order_acquire);
    place = {track->ringHead.load(std::memory_order_acquire), count / 2};
    return count % 2 == 0 && count == track->ringCount.load(std::memory_order_relaxed);
}

/** Both of the same moment, for a reader that follows a ring on another thread than the writer's. */
inline TavoRingPlace tavoTrack_getRingPlace(const TavoTrack* track)
{
    TavoRingPlace place;
    while (!tavoTrack_readRingPlace(track, place)) std::this_thread::yield();
    return place;
}

/** The same for players, who can't wait for a writer that was interrupted while it moves the head. Until that one
    goes on, the place may be off by the frames that it is writing. */
inline TavoRingPlace tavoTrack_peekRingPlace(const TavoTrack* track)
{
    constexpr int mostTries = 100;
    TavoRingPlace place;
    for (int i = 0; !tavoTrack_readRingPlace(track, place) && i < mostTries; i++) {
    }
    return place;
}

/** Where frame i lived in storage when the ring stood at that place. */
inline int64_t tavoTrack_storageIndex(const TavoTrack* track, const TavoRingPlace& place, int64_t i)
{
    const int64_t frames = tavoTrack_storageFrames(track);
    return place.head + i < frames ? place.head + i : place.head + i - frames;
}

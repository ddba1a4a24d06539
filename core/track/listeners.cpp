// A commit first shows the frames and then calls. Every listener gets the flags as they were before the first
// call, and reads the range and the info key from the track, so these are forgotten only after the last one.
//
// The list of listeners changes only inside the gate, so a recorder in its turn walks it without the lock.

#include "core/track/listeners.h"

#include "core/support/nodePool.h"
#include "core/track/gate.h"

#include <algorithm>

namespace {

TavoNodePool<TavoTrackListener> pool;

void publish(TavoTrack* track)
{
    track->pendingSize = std::max(track->size, track->pendingSize);
    tavoTrack_showSize(track, track->pendingSize);
}

void forgetChanges(TavoTrack* track)
{
    track->changedFlags = 0;
    track->changedInfoKey = nullptr;
    track->changedFrom = 0;
    track->changedCount = 0;
}

/** A recorder comes with every vector, and in its turn needs no atomic addition. */
void countCommit(TavoTrack* track, const TavoGateGuard& gate)
{
    if (gate.isAlone())
        track->commits.store(track->commits + 1, std::memory_order_relaxed);
    else
        track->commits.fetch_add(1, std::memory_order_relaxed);
}

void callListeners(TavoTrack* track)
{
    if (!track->listeners) return;
    const uint32_t flags = track->changedFlags;
    for (const TavoTrackListener* listener = track->listeners; listener; listener = listener->next)
        listener->callback(listener->owner, track, track->bufferIndex, track->trackIndex, flags);
    forgetChanges(track);
}

}

void tavoTrack_setChangedFlags(TavoTrack* track, uint32_t flags)
{
    track->changedFlags |= flags;
}

void tavoTrack_clearChangedFlags(TavoTrack* track)
{
    track->changedFlags = 0;
}

void tavoTrack_noteChange(TavoTrack* track, uint32_t flags, int from, int count)
{
    track->changedFlags |= flags;
    track->changedFrom = from;
    track->changedCount = count;
}

void tavoTrack_changed(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    publish(track);
    countCommit(track, gate);
    if (track->silent || track->bufferIndex < 0 || track->trackIndex < 0) return;
    if (gate.isAlone()) return callListeners(track);
    TavoReadGuard guard(track->listenerLock);
    callListeners(track);
}

void tavoTrack_changedWithFlags(TavoTrack* track, uint32_t flags)
{
    const TavoGateGuard gate(track);
    tavoTrack_setChangedFlags(track, flags);
    tavoTrack_changed(track);
}

void tavoTrack_changedRange(TavoTrack* track, int from, int count)
{
    const TavoGateGuard gate(track);
    publish(track);
    const int size = track->size;
    from = from > size ? std::max(size - 1, 0) : std::max(from, 0);
    tavoTrack_noteChange(track, TavoTrackDataChanged, from, std::clamp(count, 0, size - from));
    tavoTrack_changed(track);
}

void tavoTrack_commit(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    publish(track);
    forgetChanges(track);
}

void tavoTrack_setSilent(TavoTrack* track, bool on)
{
    track->silent = on;
    if (on) return;
    // Of the many frames that may have been overwritten meanwhile, only the latest were noted.
    if (track->changedFlags == TavoTrackDataChanged) tavoTrack_noteChange(track, 0, 0, track->size);
    tavoTrack_changed(track);
    forgetChanges(track);
}

t_symbol* tavoTrack_getChangedInfoKey(const TavoTrack* track)
{
    return track->changedInfoKey;
}

void tavoTrack_addListener(TavoTrack* track, void* owner, TavoTrackCallback callback)
{
    const TavoGateGuard gate(track);
    TavoTrackListener* listener = pool.take();
    if (!listener) return;
    TavoWriteGuard guard(track->listenerLock);
    *listener = {owner, callback, track->listeners};
    track->listeners = listener;
}

void tavoTrack_removeListener(TavoTrack* track, void* owner)
{
    const TavoGateGuard gate(track);
    TavoWriteGuard guard(track->listenerLock);
    pool.giveBackIf(&track->listeners, [=](const TavoTrackListener& l) { return l.owner == owner; });
}

bool tavoTrack_hasListener(TavoTrack* track, void* owner, TavoTrackCallback callback)
{
    TavoReadGuard guard(track->listenerLock);
    for (const TavoTrackListener* listener = track->listeners; listener; listener = listener->next)
        if (listener->owner == owner && listener->callback == callback) return true;
    return false;
}

void tavoTrack_removeAllListeners(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    TavoWriteGuard guard(track->listenerLock);
    pool.giveBackIf(&track->listeners, [](const TavoTrackListener&) { return true; });
}

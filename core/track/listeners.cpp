// A commit first shows the new frames to readers and then calls the listeners. Every listener gets the flags
// as they were before the first call. Listeners read the changed range and info key from the track, so these
// are reset only after the last call.
//
// The list of listeners changes only under a TavoGateGuard (gate.h). So a recorder, which holds the gate for
// itself, walks the list without taking the listener lock.

#include "core/track/listeners.h"

#include "core/support/nodePool.h"
#include "core/track/gate.h"

#include <algorithm>
#include <cstdlib>

namespace {

TavoNodePool<TavoTrackListener> pool;

constexpr uint32_t shiftFlags = TavoTrackFramesInserted | TavoTrackFramesRemoved;
constexpr size_t mostNotes = 4096; // of one kind: a silent track would collect them for ever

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
    track->shifts = 0;
    track->moves.clear();
    track->timeShifts.clear();
}

/** A recorder commits with every vector. It is alone in the gate, so a plain addition is enough, which is
    faster. */
void countCommit(TavoTrack* track, const TavoGateGuard& gate)
{
    if (gate.isAlone())
        track->commits.store(track->commits + 1, std::memory_order_relaxed);
    else
        track->commits.fetch_add(1, std::memory_order_relaxed);
}

void callListeners(TavoTrack* track)
{
    const uint32_t flags = track->changedFlags;
    for (const TavoTrackListener* listener = track->listeners; listener; listener = listener->next)
        listener->callback(listener->owner, track, track->bufferIndex, track->trackIndex, flags);
    forgetChanges(track);
}

TavoFrameOrder orderAfter(const TavoTrack* track, uint32_t flags)
{
    using enum TavoFrameOrder;
    if (flags & TavoTrackOutputSwapped) return exchanged;
    if (flags & TavoTrackRecordingRestarted) return recorded;
    if (flags & TavoTrackCleared) return cleared;
    if ((flags & shiftFlags) == 0) return kept;
    if (track->shifts > 0 && size_t(track->shifts) == track->moves.size()) return moved;
    if (track->shifts != 1 || track->shiftCount == 0) return unclear;
    return track->shiftCount > 0 ? inserted : removed;
}

}

void tavoTrack_setChangedFlags(TavoTrack* track, uint32_t flags)
{
    track->changedFlags |= flags;
}

void tavoTrack_noteChange(TavoTrack* track, uint32_t flags, int from, int count)
{
    track->changedFlags |= flags;
    track->changedFrom = from;
    track->changedCount = count;
    if ((flags & shiftFlags) == 0) return;
    track->shifts++;
    track->shiftFrom = from;
    track->shiftCount = flags & TavoTrackFramesRemoved ? -count : count;
}

void tavoTrack_noteMove(TavoTrack* track, TavoTrackMove move)
{
    // To listeners that only know flags, a move is a frame inserted at one place and then one removed at the other.
    const bool isToEnd = move.to == track->size - 1;
    tavoTrack_setChangedFlags(track, isToEnd ? TavoTrackFramesAppended : TavoTrackFramesInserted);
    tavoTrack_noteChange(track, TavoTrackFramesRemoved, move.from + (move.to < move.from), 1);
    if (track->moves.size() < mostNotes) track->moves.push_back(move);
}

void tavoTrack_noteTimeShift(TavoTrack* track, TavoTimeShift shift)
{
    const TavoGateGuard gate(track);
    tavoTrack_setChangedFlags(track, TavoTrackTimeShifted);
    if (track->timeShifts.size() < mostNotes) track->timeShifts.push_back(shift);
}

void tavoTrack_forgetTimeShifts(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    track->timeShifts.clear();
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
    // Only the latest overwritten range was noted, so the whole track is reported as changed.
    if (track->changedFlags == TavoTrackDataChanged) tavoTrack_noteChange(track, 0, 0, track->size);
    tavoTrack_changed(track);
    forgetChanges(track);
}

TavoFrameNews tavoTrack_getFrameNews(const TavoTrack* track, uint32_t flags)
{
    TavoFrameNews news;
    news.order = orderAfter(track, flags);
    news.shiftedFrom = track->shiftFrom;
    news.shiftedCount = std::abs(track->shiftCount);
    if (news.order == TavoFrameOrder::moved) news.moves = track->moves;
    news.timeShifts = track->timeShifts;
    news.haveAppended = flags & TavoTrackFramesAppended && news.order != TavoFrameOrder::moved;
    news.hasRingAdvanced = flags & TavoTrackRingAdvanced;
    news.isTrimmed = flags & TavoTrackTrimmed;
    news.areOverwritten = flags == 0 || flags & (TavoTrackDataChanged | TavoTrackTimingChanged);
    news.from = track->changedFrom;
    news.count = track->changedCount;
    return news;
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

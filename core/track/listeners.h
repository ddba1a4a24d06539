// Commits of changes to a track, and the listeners that they call.
//
// Operations on a track note what they changed. When a caller has finished its changes, it commits them: that
// shows appended frames to readers and calls each listener once, the latest first, on the committing thread.
// A commit also removes the notes, even if the track has no listeners. Only a silent track, or one in no
// container, keeps them. Listeners run under the listener lock: they must not add or remove listeners of the
// same track, nor take a lock that a committing thread may hold.
#pragma once

#include "core/track/record.h"

#include <span>

using TavoTrackCallback = void (*)(void* owner, TavoTrack* track, int bufferIndex, int trackIndex,
                                   uint32_t flags);

struct TavoTrackListener
{
    void* owner = nullptr;
    TavoTrackCallback callback = nullptr;
    TavoTrackListener* next = nullptr;
};

void tavoTrack_setChangedFlags(TavoTrack* track, uint32_t flags);
/** Notes flags and the range of frames that they concern. Flags add up, but only the latest range is kept. */
void tavoTrack_noteChange(TavoTrack* track, uint32_t flags, int from, int count);

/** Notes that a frame has another index, because it got a new time. */
void tavoTrack_noteMove(TavoTrack* track, TavoTrackMove move);
/** Notes an edit of time, for listeners that stand somewhere in time without having a frame there, as
    recorders do. */
void tavoTrack_noteTimeShift(TavoTrack* track, TavoTimeShift shift);
/** Forgets the edits of time that a silent track has kept for its next commit. */
void tavoTrack_forgetTimeShifts(TavoTrack* track);

/** Commits what was noted. */
void tavoTrack_changed(TavoTrack* track);
/** Notes flags and commits. */
void tavoTrack_changedWithFlags(TavoTrack* track, uint32_t flags);
/** Commits a change of data in a range of frames. */
void tavoTrack_changedRange(TavoTrack* track, int from, int count);
/** Shows appended frames to readers and forgets what was noted, without calling listeners. */
void tavoTrack_commit(TavoTrack* track);

/** Commits of a silent track call no listener. Switching silence off commits all changes since then. */
void tavoTrack_setSilent(TavoTrack* track, bool on);
t_symbol* tavoTrack_getChangedInfoKey(const TavoTrack* track);

/** Adds a listener. An owner and callback that are added twice are called twice. */
void tavoTrack_addListener(TavoTrack* track, void* owner, TavoTrackCallback callback);
void tavoTrack_removeListener(TavoTrack* track, void* owner);
bool tavoTrack_hasListener(TavoTrack* track, void* owner, TavoTrackCallback callback);
/** Removes every listener, for a track that is being freed. */
void tavoTrack_removeAllListeners(TavoTrack* track);

// What a commit means, for the listeners

/** How a listener finds the frames again that it knew before a commit. */
enum class TavoFrameOrder
{
    kept,     // by the same indices, unless a ring has moved on
    inserted, // `shiftedCount` frames were inserted at `shiftedFrom`, and all behind them have moved up
    removed,  // `shiftedCount` frames were removed at `shiftedFrom`, and all behind them have moved down
    moved,    // by taking the `moves`, one after the other
    unclear,  // not by indices: frames were inserted, removed or moved several times
    cleared,  // not at all: the track was emptied
    recorded, // not at all: a new take has begun
    exchanged // not at all: new results have taken their place
};

struct TavoFrameNews
{
    TavoFrameOrder order = TavoFrameOrder::kept;
    int shiftedFrom = 0, shiftedCount = 0;
    std::span<const TavoTrackMove> moves;
    std::span<const TavoTimeShift> timeShifts; // one after the other

    bool haveAppended = false;
    bool hasRingAdvanced = false;
    bool isTrimmed = false;      // removed since they were older than the ring that a box has for its master
    bool areOverwritten = false; // values or times; also when nothing was noted before the commit
    int from = 0, count = 0;     // the frames of the latest change; a count of 0 when it wasn't told

    /** Whether none of the earlier frames is left. */
    bool isReplaced() const { return order >= TavoFrameOrder::cleared; }
};

/** What the commit that is calling a listener with these flags has done to the track's frames. Real-time safe. */
TavoFrameNews tavoTrack_getFrameNews(const TavoTrack* track, uint32_t flags);

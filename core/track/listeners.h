// Commits, and who hears of them.
//
// Operations on a track note what they changed; whoever finished a batch commits it. The commit shows
// appended frames to readers and calls the listeners once, the latest first, on the committing thread. What
// was noted stays until a commit reaches a listener. A listener runs under the listener lock: it adds and
// removes no listener of the same track, and takes no lock that a committing thread may hold.
#pragma once

#include "core/track/record.h"

using TavoTrackCallback = void (*)(void* owner, TavoTrack* track, int bufferIndex, int trackIndex,
                                   uint32_t flags);

struct TavoTrackListener
{
    void* owner = nullptr;
    TavoTrackCallback callback = nullptr;
    TavoTrackListener* next = nullptr;
};

void tavoTrack_setChangedFlags(TavoTrack* track, uint32_t flags);
void tavoTrack_clearChangedFlags(TavoTrack* track);
/** Notes flags and the frames they concern; only the latest range is kept. */
void tavoTrack_noteChange(TavoTrack* track, uint32_t flags, int from, int count);

/** The commit. */
void tavoTrack_changed(TavoTrack* track);
void tavoTrack_changedWithFlags(TavoTrack* track, uint32_t flags);
/** Commits a change of data in a range of frames. */
void tavoTrack_changedRange(TavoTrack* track, int from, int count);
/** Shows appended frames and forgets what was noted, without calling anyone. */
void tavoTrack_commit(TavoTrack* track);

/** While silent, commits call nobody; switching it off commits all that came together. */
void tavoTrack_setSilent(TavoTrack* track, bool on);
t_symbol* tavoTrack_getChangedInfoKey(const TavoTrack* track);

/** The same pair added twice is called twice. */
void tavoTrack_addListener(TavoTrack* track, void* owner, TavoTrackCallback callback);
void tavoTrack_removeListener(TavoTrack* track, void* owner);
bool tavoTrack_hasListener(TavoTrack* track, void* owner, TavoTrackCallback callback);
/** Drops every listener, for a track that is being freed. */
void tavoTrack_removeAllListeners(TavoTrack* track);

// Reads and writes the notes about a track's room. Their values are floats: when a buffer is copied, a whole number
// that equals the track's `arrival` is taken for a mark, and changed (core/container/buffers.cpp).

#include "core/track/room.h"

#include "core/support/atomValues.h"

#include <algorithm>

namespace {

constexpr double told = -1.0; // stands for the number of left-out frames once that was reported

t_atom roomKey()
{
    static t_symbol* const key = gensym("room");
    return tavoAtom_fromSym(key);
}

t_atom leftOutKey()
{
    static t_symbol* const key = gensym("leftout");
    return tavoAtom_fromSym(key);
}

/** 0 without such a note. */
double getNote(const TavoTrack* track, const t_atom& key)
{
    t_atom note;
    const TavoReadGuard guard(track->auxTableLock);
    return tavoHash_get(&track->auxTable, key, &note) ? tavoAtom_getNumber(note) : 0.0;
}

void setNote(TavoTrack* track, const t_atom& key, double value)
{
    if (getNote(track, key) == value) return;
    const TavoWriteGuard guard(track->auxTableLock);
    if (value == 0.0)
        tavoHash_remove(&track->auxTable, key);
    else
        tavoHash_put(&track->auxTable, key, tavoAtom_fromFloat(value));
}

}

int tavoTrack_getRoom(const TavoTrack* track)
{
    return track->capacity > 0 ? track->capacity : int(getNote(track, roomKey()));
}

void tavoTrack_keepRoom(TavoTrack* track, int capacity)
{
    setNote(track, roomKey(), track->capacity > 0 ? 0.0 : std::max(capacity, 0));
}

void tavoTrack_noteLeftOut(TavoTrack* track, int64_t frames)
{
    if (track->ringTail > 0) return; // a ring drops its oldest frames instead
    const int64_t room = int64_t(track->capacity) - track->pendingSize;
    const double before = room > 0 ? 0.0 : getNote(track, leftOutKey());
    if (before != told) setNote(track, leftOutKey(), before + double(std::max(frames - room, int64_t(0))));
}

int tavoTrack_takeLeftOut(TavoTrack* track)
{
    const double frames = getNote(track, leftOutKey());
    if (frames <= 0.0) return 0;
    setNote(track, leftOutKey(), told);
    return tavoInt_fromNumber(frames);
}

// Starting and stopping a recorder, where its time begins, and what it reports.

#include "objects/record/recorder.h"

#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"

#include <max/max.h>

namespace {

/** The recording time is this one now. The caller has the time lock. */
void tavorecord_resetTime(TavoRecord* x, double time)
{
    x->time = {.offset = time, .base = systimer_gettime(), .reached = time};
    x->progressTime = time;
    x->signal.restartTime = time;
    x->signal.restart = true;
}

/** The track may be NULL. */
void tavorecord_start(TavoRecord* x, const TavoTrack* track)
{
    const double last = x->append && track && track->size > 0 ? tavoTrack_getLastTime(track) : 0.0;
    std::lock_guard lock(x->timeLock);
    tavorecord_resetTime(x, !x->append && x->overdub != TavoOverdubOff ? x->time.offset : last);
    x->intervals = {};
    x->full = false;
}

/** A take that replaces the last one. False when there can't be one. */
bool beginNewTake(TavoRecord* x)
{
    if (x->signal.channels > 0 && !tavorecord_followRate(x, sys_getsr())) return false;
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return true;
    tavoTrack_clear(track.get());
    tavoTrack_commit(track.get());
    tavoTrack_changedWithFlags(track.get(), TavoTrackRecordingRestarted);
    return true;
}

}

void tavorecord_setRecord(TavoRecord* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for record");
    const bool on = tavoAtom_getInt(atoms[0]) != 0;
    if (on == bool(x->record)) return;
    if (on && x->overdub == TavoOverdubOff && !x->append && !beginNewTake(x)) return;
    if (x->defer > 0.0)
        clock_fdelay(x->recordClock, x->defer);
    else
        tavorecord_recordTask(x);
}

void tavorecord_recordTask(TavoRecord* x)
{
    const bool starts = !x->record;
    if (starts) tavorecord_start(x, tavoTrackClient_getTrack(&x->client).get());
    x->record = starts;
    object_attr_touch(x, gensym("record"));
}

void tavorecord_clear(TavoRecord* x)
{
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return;
    const TavoGateGuard gate(track.get()); // no vector comes between the clearing and the new time
    tavoTrack_clear(track.get());
    tavoTrack_changed(track.get());
    tavorecord_start(x, track.get());
}

void tavorecord_setTime(TavoRecord* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms)) return;
    const double time = tavoAtoms_getNumber(atoms, 0, 0.0);
    std::lock_guard lock(x->timeLock);
    if (x->overdub != TavoOverdubOff)
        tavorecord_resetTime(x, time);
    else
        x->time.pending = time;
}

void tavorecord_trackChanged(void* x, TavoTrack* track, int, int, uint32_t flags)
{
    if (flags & (TavoTrackFramesRemoved | TavoTrackCleared) && track->size == 0)
        tavorecord_start(static_cast<TavoRecord*>(x), track);
}

void tavorecord_outputProgress(TavoRecord* x, TavoTrack* track)
{
    const int size = tavoTrack_getShownSize(track);
    switch (x->progressMode) {
    case TavoProgressTime: outlet_float(x->progressOutlet, x->progressTime); break;
    case TavoProgressIndex: outlet_int(x->progressOutlet, size - 1); break;
    case TavoProgressFill: outlet_float(x->progressOutlet, double(size) / track->capacity); break;
    }
}

void tavorecord_outputFull(TavoRecord* x)
{
    x->record = 0;
    object_attr_touch(x, gensym("record"));
    outlet_bang(x->infoOutlet);
}

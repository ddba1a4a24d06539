// Starts and stops a recorder, sets its time, and reports its progress.

#include "objects/record/recorder.h"

#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"

#include <max/max.h>

#include <string>

namespace {

/** Makes `time` the recording time of this moment. The caller must hold the time lock. */
void tavorecord_resetTime(TavoRecord* x, double time)
{
    x->time = {.offset = time, .base = systimer_gettime(), .reached = time};
    x->progressTime = time;
    x->signal.restartTime = time;
    x->signal.restart = true;
}

/** Resets the state of a recorder for a new take. The track may be NULL. */
void tavorecord_start(TavoRecord* x, const TavoTrack* track)
{
    const double last = x->append && track && track->size > 0 ? tavoTrack_getLastTime(track) : 0.0;
    std::lock_guard lock(x->timeLock);
    tavorecord_resetTime(x, !x->append && x->overdub != TavoOverdubOff ? x->time.offset : last);
    x->intervals = {};
    x->full = false;
}

bool replacesLastTake(const TavoRecord* x)
{
    return x->overdub == TavoOverdubOff && !x->append;
}

void removeLastTake(TavoRecord* x)
{
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return;
    tavoTrack_clear(track.get());
    tavoTrack_commit(track.get());
}

/** The rate that the track should have: the audio engine's for signals; for messages the declared rate, if
    there is one. */
double wantedRate(const TavoRecord* x)
{
    if (x->signal.channels > 0) return sys_getsr();
    std::lock_guard lock(x->client.lock);
    return x->client.attrs.sampleRate;
}

/** Prepares the track for a new take. Returns false if the take can't begin. */
bool prepareTake(TavoRecord* x)
{
    const bool replaces = replacesLastTake(x);
    const double rate = wantedRate(x);
    if (rate > 0.0 && !tavorecord_followRate(x, rate, replaces)) return false; // the last take is kept
    if (replaces) removeLastTake(x);
    if (replaces && rate > 0.0 && !tavorecord_followRate(x, rate)) return false;
    // Read again: a new rate may have replaced the track.
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    if (replaces && track) tavoTrack_changedWithFlags(track.get(), TavoTrackRecordingRestarted);
    return true;
}

void switchRecord(TavoRecord* x, bool on)
{
    if (!on && !x->record) return;
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    // The last take may have continued while this request was waiting.
    if (on && track && track->size > 0 && replacesLastTake(x) && !prepareTake(x)) return;
    if (on) {
        tavorecord_start(x, track.get());
        x->toldOfCut = false;
        if (track) tavorecord_warnOfCut(x, track.get(), x->signal.channels);
    }
    x->record = on;
    object_attr_touch(x, gensym("record"));
}

}

void tavorecord_setRecord(TavoRecord* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for record");
    const bool on = tavoAtom_getInt(atoms[0]) != 0;
    if (on == x->recordSwitch.getAsked(x->record) || (on && !prepareTake(x))) return;
    if (x->recordSwitch.ask(on, x->defer)) switchRecord(x, on);
}

void tavorecord_recordTask(TavoRecord* x)
{
    if (bool on; x->recordSwitch.takeNext(&on)) switchRecord(x, on);
}

void tavorecord_clear(TavoRecord* x)
{
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return;
    const TavoGateGuard gate(track.get()); // keeps the audio thread from writing before the time is reset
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

void tavorecord_warnOfCut(TavoRecord* x, const TavoTrack* track, int64_t values)
{
    const int64_t width = tavoTrack_frameSize(track);
    if (width < 1 || values <= width || x->toldOfCut.exchange(true)) return;
    std::unique_lock lock(x->client.lock);
    const std::string name =
        x->client.trackName ? x->client.trackName->s_name : std::to_string(x->client.resolvedIndex + 1);
    lock.unlock();
    object_warn(&x->client.object, "track %s records only the first %ld of %ld values: give it more columns",
                name.c_str(), long(width), long(values));
}

// Starts and stops a recorder, sets its time, and reports its progress.

#include "objects/record/recorder.h"

#include "container/data/predefined.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"
#include "objects/client/predefinition.h"

#include <max/max.h>

#include <string>

namespace {

// The callers of the next three functions must hold the time lock.

void restartSignals(TavoRecord* x, double time)
{
    x->progressTime = time;
    x->signal.restartTime = time;
    x->signal.restart = true;
}

/** Makes `time` the recording time of this moment. */
void tavorecord_resetTime(TavoRecord* x, double time)
{
    x->time = {.offset = time, .base = systimer_gettime(), .reached = time};
    restartSignals(x, time);
}

/** Makes `time` the recording time of the next message, and of the next sample. */
void setNextTime(TavoRecord* x, double time)
{
    x->time.pending = time;
    restartSignals(x, time);
}

/** Resets the state of a recorder for a new take. The track may be NULL. */
void tavorecord_start(TavoRecord* x, const TavoTrack* track)
{
    const double last = x->append && track && track->size > 0 ? tavoTrack_getLastTime(track) : 0.0;
    const bool isOverdub = x->overdub != TavoOverdubOff;
    std::lock_guard lock(x->timeLock);
    // A time that was set before the take is that of its first frame.
    const bool isTimeSet = x->time.pending && !x->record && !isOverdub;
    const double first = x->time.pending.value_or(0.0);
    x->signal.dropsWaiting = true;
    tavorecord_resetTime(x, !x->append && isOverdub ? x->time.offset : last);
    if (isTimeSet) setNextTime(x, first);
    x->intervals = {};
    x->full = false;
}

bool replacesLastTake(const TavoRecord* x)
{
    return x->overdub == TavoOverdubOff && !x->append;
}

/** The rate that the track should have: the audio engine's for signals; for messages the declared rate, if
    there is one. */
double wantedRate(const TavoRecord* x)
{
    if (x->signal.channels > 0) return sys_getsr();
    std::lock_guard lock(x->client.lock);
    return x->client.attrs.sampleRate;
}

bool reportNoMemory(TavoRecord* x)
{
    object_error(&x->client.object, "cannot create track (out of memory)");
    return false;
}

/** Whether there is memory for a track with the attributes of the box. */
bool haveMemoryForTrack(TavoRecord* x)
{
    std::lock_guard lock(x->client.lock);
    const TavoClientAttrsGuard guard(&x->client);
    TavoTrack* probe = tavoTrack_newFromAttrs(&x->client.attrs);
    if (probe) tavoTrack_free(probe);
    return probe;
}

/** Prepares the track for a new take. Returns false if the take can't begin, and then the last one is
    kept. */
bool prepareTake(TavoRecord* x)
{
    const bool replaces = replacesLastTake(x);
    const double rate = wantedRate(x);
    if (rate > 0.0 && !tavorecord_followRate(x, rate, replaces)) return false;
    const bool isRedeclared = x->client.predef && x->hasNewAttributes;
    if (isRedeclared && !haveMemoryForTrack(x)) return reportNoMemory(x);

    const bool isMadeLater = x->recordsFromStart && x->client.predef; // the declared track comes in a moment
    const TavoTrackRef last =
        isMadeLater ? tavoTrackClient_getTrack(&x->client) : tavoTrackClient_requireTrack(&x->client);
    if (replaces && last) {
        tavoTrack_clear(last.get());
        tavoTrack_commit(last.get());
        if (rate > 0.0 && !tavorecord_followRate(x, rate)) return false;
    }
    // Only once: later takes keep the room that a message has given to the track since.
    if (isRedeclared && x->hasNewAttributes.exchange(false) && !tavorecord_applyDeclaration(x)) return false;
    // Read again: the declaration may have replaced the track.
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    if (replaces && track) tavoTrack_changedWithFlags(track.get(), TavoTrackRecordingRestarted);
    return true;
}

void warnOfOtherRate(TavoRecord* x, const TavoTrack* track)
{
    const double rate = sys_getsr();
    if (x->signal.channels > 0 && !x->append && x->overdub != TavoOverdubOff &&
        !tavorecord_fitsOverdub(track, 1000.0 / rate))
        object_warn(&x->client.object, "track %s has %g Hz: signals of %g Hz can't be overdubbed there",
                    tavoTrackClient_nameTrack(&x->client).c_str(), track->sampleRate, rate);
}

/** Warns if a take is about to change the frames of another buffer because its own is missing. */
void warnOfOtherBuffer(TavoRecord* x)
{
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    const TavoClientContainer container(&x->client);
    if (track && track->size > 0 && track->bufferIndex != container.bufferIndex)
        object_warn(&x->client.object, "there is no buffer %d: the take %s buffer %d",
                    container.bufferIndex + 1, replacesLastTake(x) ? "replaces the frames of" : "goes into",
                    track->bufferIndex + 1);
}

/** Returns false if nothing has changed. */
bool switchRecord(TavoRecord* x, bool on)
{
    if (!on && !x->record) return false;
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    // The last take may have continued while this request was waiting.
    if (on && track && track->size > 0 && replacesLastTake(x) && !prepareTake(x)) return false;
    if (on) {
        tavorecord_start(x, track.get());
        x->signal.isOnTrack = false;
        x->toldOfCut = false;
        if (track) tavorecord_warnOfCut(x, track.get(), x->signal.channels);
        if (track) warnOfOtherRate(x, track.get());
    } else {
        std::lock_guard lock(x->timeLock);
        x->time.pending.reset();
    }
    x->record = on;
    return true;
}

}

bool tavorecord_hasTake(const TavoRecord* x)
{
    return x->record || x->isSwitching || x->recordSwitch.isWaiting();
}

bool tavorecord_applyDeclaration(TavoRecord* x)
{
    const TavoClientContainer container(&x->client);
    if (!container || !x->client.predef) return true;
    constexpr int outOfMemory = -2;
    return maxTavo_applyPredefTrack(container.data, &x->client.attrs) != outOfMemory || reportNoMemory(x);
}

void tavorecord_setRecord(TavoRecord* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for record");
    const bool on = tavoAtom_getInt(atoms[0]) != 0;
    if (x->client.initialising) {
        x->recordsFromStart = on;
        return;
    }
    if (on == x->recordSwitch.getAsked(x->record)) return;
    if (on && !tavorecord_hasTake(x)) {
        // The last take has stayed on its track, which may have another number now.
        std::lock_guard lock(x->client.lock);
        tavoTrackClient_resolveTrack(&x->client);
    }
    if (on) warnOfOtherBuffer(x);
    if (on && !prepareTake(x)) return;
    if (x->recordSwitch.ask(on, x->defer) && switchRecord(x, on)) object_attr_touch(x, gensym("record"));
}

void tavorecord_recordTask(TavoRecord* x)
{
    bool on;
    x->isSwitching = true; // so that a take that has waited stays on its track
    const bool isSwitched = x->recordSwitch.takeNext(&on) && switchRecord(x, on);
    x->isSwitching = false;
    if (isSwitched) object_attr_touch(x, gensym("record"));
}

void tavorecord_joinTrack(TavoRecord* x, const TavoTrack* track)
{
    const bool appendsMessages = x->signal.channels == 0 && x->overdub == TavoOverdubOff;
    if (!x->record || !appendsMessages || track->size < 1) return;
    const double last = tavoTrack_getLastTime(track);
    std::lock_guard lock(x->timeLock);
    if (!x->time.pending && x->time.at(systimer_gettime()) < last) tavorecord_resetTime(x, last);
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
        setNextTime(x, time);
}

/** A track that somebody has emptied begins anew. One whose frames have only become too old goes on in time. */
void tavorecord_trackChanged(void* x, TavoTrack* track, int, int, uint32_t flags)
{
    const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
    const bool isEmptied = news.order != TavoFrameOrder::kept && news.order != TavoFrameOrder::recorded;
    if (isEmptied && !news.isTrimmed && track->size == 0)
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

void tavorecord_stop(TavoRecord* x)
{
    if (switchRecord(x, false)) object_attr_touch(x, gensym("record"));
}

void tavorecord_outputFull(TavoRecord* x)
{
    tavorecord_stop(x);
    outlet_bang(x->infoOutlet);
}

void tavorecord_warnOfCut(TavoRecord* x, const TavoTrack* track, int64_t values)
{
    const int64_t width = tavoTrack_frameSize(track);
    if (width < 1 || values <= width || x->toldOfCut.exchange(true)) return;
    object_warn(&x->client.object, "track %s records only the first %ld of %ld values: give it more columns",
                tavoTrackClient_nameTrack(&x->client).c_str(), long(width), long(values));
}

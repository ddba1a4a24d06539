// Starts and stops a recorder, sets its time, and reports its progress.

#include "objects/record/recorder.h"

#include "container/data/predefined.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"
#include "objects/client/predefinition.h"

#include <max/max.h>

#include <string>
#include <utility>

namespace {

// The callers of the next three functions must hold the time lock.

/** Makes `time` the recording time of this moment. An overdub also replaces frames of just that time. */
void resetTime(TavoRecord* x, double time)
{
    x->time = {.offset = time, .base = systimer_gettime(), .reached = time - TavoSpanTolerance};
    x->progressTime = time;
    x->signal.shift = 0.0;
    x->signal.restartTime = time;
    x->signal.restart = true;
}

/** Goes on at a time that the user has set. Without an overdub, the next message has that time. */
void jumpTo(TavoRecord* x, double time)
{
    resetTime(x, time);
    if (tavorecord_overdubs(x))
        x->overdubStart = time;
    else
        x->time.pending = time;
}

/** Begins the time anew: at the start of an overdub, or else at the last frame of the track, which may be
    NULL. */
void restartTime(TavoRecord* x, const TavoTrack* track)
{
    const double last = track && tavoTrack_getShownSize(track) > 0 ? tavoTrack_getLastTime(track) : 0.0;
    x->signal.dropsWaiting = true;
    resetTime(x, tavorecord_overdubs(x) ? x->overdubStart : last);
}

/** Resets the state of a recorder for a new take, or an emptied track. The track may be NULL. */
void restart(TavoRecord* x, const TavoTrack* track)
{
    std::lock_guard lock(x->timeLock);
    restartTime(x, track);
    x->intervals = {};
    x->full = false;
}

/** Moves the recording together with the frames behind an edit. */
void moveTime(TavoRecord* x, std::span<const TavoTimeShift> shifts)
{
    const auto move = [=](double time) {
        for (const TavoTimeShift& shift : shifts) time = shift.move(time);
        return time;
    };
    std::lock_guard lock(x->timeLock);
    const double now = x->time.at(systimer_gettime()), moved = move(now) - now;
    x->time.offset += moved;
    x->time.reached = move(x->time.reached);
    if (x->time.pending) x->time.pending = move(*x->time.pending);
    x->progressTime = x->progressTime + moved;
    x->signal.shift += moved;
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

/** Prepares the track for a new take. Returns false if the take can't begin, and then the last one is kept.
    With `isAwaited`, a missing track is no error, since it may be made in a moment. */
bool prepareTake(TavoRecord* x, bool replaces, bool isAwaited)
{
    const double rate = wantedRate(x);
    if (rate > 0.0 && !tavorecord_followRate(x, rate, replaces)) return false;
    const bool isRedeclared = x->client.predef && x->hasNewAttributes;
    if (isRedeclared && !haveMemoryForTrack(x)) return reportNoMemory(x);

    const TavoTrackRef last =
        isAwaited ? tavoTrackClient_getTrack(&x->client) : tavoTrackClient_requireTrack(&x->client);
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

/** Whether a new take removes the frames that are there. With `isFromStart`, an argument of the box has asked
    for the take, and it doesn't: an opened patch may have brought its last take along. */
bool replacesFrames(const TavoRecord* x, bool isFromStart)
{
    return x->overdub == TavoOverdubOff && !x->append && !isFromStart;
}

/** Warns if a take will change the frames of another buffer because its own is missing. This is asked with
    the message, since a take that waits stays on its track, whatever buffers come or go. */
void warnOfOtherBuffer(TavoRecord* x, bool replaces)
{
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    const TavoClientContainer container(&x->client);
    if (track && tavoTrack_getShownSize(track.get()) > 0 && track->bufferIndex != container.bufferIndex)
        object_warn(&x->client.object, "there is no buffer %d: the take %s buffer %d",
                    container.bufferIndex + 1, replaces ? "replaces the frames of" : "goes into",
                    track->bufferIndex + 1);
}

/** Returns false if the take can't begin. */
bool beginTake(TavoRecord* x, bool isFromStart)
{
    const bool replaces = replacesFrames(x, isFromStart);
    if (!prepareTake(x, replaces, isFromStart)) return false;
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    if (track) tavoTrack_forgetTimeShifts(track.get()); // earlier edits must not move the take
    restart(x, track.get());
    {
        std::lock_guard lock(x->timeLock);
        if (const auto time = std::exchange(x->nextStart, {})) jumpTo(x, *time);
    }
    x->signal.isOnTrack = false;
    x->toldOfCut = false;
    if (!track) return true;
    tavorecord_warnOfCut(x, track.get(), x->signal.channels);
    tavorecord_warnOfOtherRate(x, track.get(), sys_getsr());
    return true;
}

/** Returns false if nothing has changed. */
bool switchRecord(TavoRecord* x, bool on)
{
    const bool isFromStart = x->recordsFromStart.exchange(false);
    if (on == bool(x->record) || (on && !beginTake(x, isFromStart))) return false;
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
        {
            // The last take has stayed on its track, which may have another number now.
            std::lock_guard lock(x->client.lock);
            tavoTrackClient_resolveTrack(&x->client);
        }
        warnOfOtherBuffer(x, replacesFrames(x, x->recordsFromStart));
    }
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
    if (!x->record || tavorecord_overdubs(x)) return;
    std::lock_guard lock(x->timeLock);
    // A time that was just set also holds for the new track. Signals take it from `restartTime`, not from
    // `pending`.
    const bool isTimeSet = x->time.pending && (x->signal.channels == 0 || x->signal.restart);
    if (!isTimeSet) restartTime(x, track);
}

void tavorecord_changeMode(TavoRecord* x, std::atomic<int>& mode, int value)
{
    const bool didOverdub = tavorecord_overdubs(x);
    mode = value;
    if (tavorecord_overdubs(x) == didOverdub || !x->record) return;
    if (didOverdub) return tavorecord_joinTrack(x, tavoTrackClient_getTrack(&x->client).get());
    std::lock_guard lock(x->timeLock);
    x->time.reached = x->time.at(systimer_gettime()) - TavoSpanTolerance;
    x->time.pending.reset();
}

void tavorecord_clear(TavoRecord* x, TavoAtoms atoms)
{
    if (!atoms.empty()) return object_error(&x->client.object, "invalid arguments for clear");
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return;
    const TavoGateGuard gate(track.get()); // keeps the audio thread from writing before the time is reset
    tavoTrack_clear(track.get());
    tavoTrack_changed(track.get());
    restart(x, track.get());
}

double tavorecord_readTime(TavoAtoms atoms)
{
    return tavoAtoms_getSymbol(atoms, 1) ? NAN : tavoAtoms_getTime(atoms, 0, NAN);
}

void tavorecord_setTime(TavoRecord* x, TavoAtoms atoms)
{
    const double time = tavorecord_readTime(atoms);
    if (std::isnan(time)) return object_error(&x->client.object, "missing or invalid arguments for settime");
    std::lock_guard lock(x->timeLock);
    if (x->record)
        jumpTo(x, time);
    else
        x->nextStart = time;
}

void tavorecord_warnOfOtherRate(TavoRecord* x, const TavoTrack* track, double rate)
{
    if (x->signal.channels < 1 || tavoTrack_getShownSize(track) < 1 ||
        tavorecord_fitsOverdub(track, 1000.0 / rate))
        return;
    object_warn(&x->client.object, "track %s has %g Hz: signals of %g Hz %s there",
                tavoTrackClient_nameTrack(&x->client).c_str(), track->sampleRate, rate,
                tavorecord_overdubs(x) ? "can't be overdubbed" : "play at another speed");
}

/** Lets the recording time follow edits of the track: it moves when time was cut out or inserted, and begins
    anew when the track was emptied. Frames that are removed because they are too old change nothing. */
void tavorecord_trackChanged(void* box, TavoTrack* track, int, int, uint32_t flags)
{
    auto* x = static_cast<TavoRecord*>(box);
    const TavoFrameNews news = tavoTrack_getFrameNews(track, flags);
    if (!news.timeShifts.empty()) return moveTime(x, news.timeShifts);
    const bool isEmptied = news.order != TavoFrameOrder::kept && news.order != TavoFrameOrder::recorded;
    if (isEmptied && !news.isTrimmed && track->size == 0) restart(x, track);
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

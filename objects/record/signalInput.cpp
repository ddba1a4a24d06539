// Records signals. The perform routine and what it calls run on the audio thread: they allocate nothing, wait
// for no other thread, and send messages only through a clock.
//
// The audio thread gets its track through a slot, and writes to it while it holds the track's gate. While
// another thread holds the gate, the samples wait in a backlog: an edit that takes less time than its 8192
// frames loses no sound.

#include "objects/record/recorder.h"

#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/time.h"
#include "core/vocabulary/recording.h"
#include "objects/client/trackAttributes.h"

#include <max/max.h>

#include <algorithm>

namespace {

int recordMode(const TavoRecord* x)
{
    if (!tavorecord_overdubs(x)) return TavoRecordAppend;
    return x->overdub == TavoOverdubMix ? TavoRecordAdd : TavoRecordOverwrite;
}

/** Writes frames to the track. Returns false if the track is full. */
bool write(TavoRecord* x, TavoTrack* track, double time, double* const* channels, int frames)
{
    const int mode = recordMode(x);
    const bool isLeftOut = mode != TavoRecordAppend && !tavorecord_fitsOverdub(track, x->signal.period);
    return frames < 1 || isLeftOut ||
           tavoTrack_recordSignal(track, time, x->signal.period, channels, x->signal.channels, x->label,
                                  frames, mode) > 0;
}

void putAside(TavoSignalInput& signal, double* const* channels, int frames)
{
    if (signal.waiting == 0) signal.waitingSince = signal.time;
    frames = std::min(frames, signal.backlogFrames - signal.waiting);
    for (int c = 0; c < signal.channels; c++)
        std::copy_n(channels[c], frames, signal.backlog[c] + signal.waiting);
    signal.waiting += frames;
}

/** Takes over a recording time that was set, and then how far edits have moved it. */
void takeNewTime(TavoSignalInput& signal)
{
    if (signal.restart && signal.restart.exchange(false)) {
        signal.time = signal.restartTime;
        if (signal.dropsWaiting.exchange(false)) signal.waiting = 0;
    }
    if (signal.shift == 0.0) return;
    const double shift = signal.shift.exchange(0.0);
    signal.time += shift;
    signal.waitingSince += shift;
}

/** Whether an overdub begins so far behind the end of its track that filling the time up to there would hold
    up the audio thread. Then the clock's task does it, while the samples wait. */
bool awaitsFrames(TavoRecord* x, const TavoTrack* track)
{
    constexpr int mostAtOnce = 1 << 16;
    TavoSignalInput& signal = x->signal;
    const double time = signal.waiting > 0 ? signal.waitingSince : signal.time;
    if (!tavorecord_overdubs(x) || tavoTrack_countMissing(track, time) <= mostAtOnce) return false;
    signal.fillUntil = time;
    clock_delay(signal.clock, 0);
    return true;
}

void fillTime(TavoTrack* track, double until)
{
    const TavoGateGuard gate(track);
    tavoTrack_appendFrames(track, tavoTrack_countMissing(track, until));
    tavoTrack_changed(track);
}

/** If the audio engine was off during a take, moves the recording on by that time, as happens to messages.
    Signals that are appended get silence for it, if there is room. */
void passTimeOff(TavoRecord* x, TavoTrack* track)
{
    constexpr double unheard = 50.0; // ms: switching the engine takes a moment, and drivers take whole blocks
    const double now = systimer_gettime(), passed = now - x->signal.lastVector.exchange(now);
    if (passed < unheard || x->signal.restart) return; // the take has no vector yet
    x->signal.shift += passed;
    if (!tavorecord_overdubs(x)) fillTime(track, tavoTrack_getEndTime(track, -1) + passed);
}

/** Writes the backlog and these frames, or adds the frames to the backlog if the gate is taken. Returns false
    if the track is full. */
bool recordVector(TavoRecord* x, TavoTrack* track, double* const* channels, int frames)
{
    TavoSignalInput& signal = x->signal;
    const TavoRecorderTurn turn(track);
    takeNewTime(signal); // not before the turn: the thread that held the gate may have cleared the track
    if (!turn || (frames + signal.waiting > 0 && awaitsFrames(x, track))) {
        putAside(signal, channels, frames);
        return true;
    }
    return write(x, track, signal.waitingSince, signal.backlog.data(), std::exchange(signal.waiting, 0)) &&
           write(x, track, signal.time, channels, frames);
}

void noteProgress(TavoRecord* x)
{
    if (x->signal.time <= x->progressTime) return;
    x->progressTime.store(x->signal.time, std::memory_order_release);
    if (x->progressMode != TavoProgressOff) clock_delay(x->signal.clock, 0);
}

void tavorecord_signalTask(TavoRecord* x)
{
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    if (const double until = x->signal.fillUntil.exchange(0.0); until > 0.0 && track)
        fillTime(track.get(), until);
    if (!x->record) return;
    if (x->signal.hasLostTrack.exchange(false))
        tavoTrackClient_requireTrack(&x->client); // reports the reason
    if (x->full)
        tavorecord_outputFull(x);
    else if (track)
        tavorecord_outputProgress(x, track.get());
}

void collect(TavoRecord* x)
{
    std::lock_guard lock(x->client.lock);
    x->signal.track.collect();
}

void storeNumber(TavoRecord* x, int id, double value)
{
    const t_atom atom = tavoAtom_fromFloat(value);
    tavoTrackClient_storeTrackAttr(&x->client, id, {&atom, 1});
}

}

void tavorecord_initSignal(TavoRecord* x, int channels)
{
    TavoSignalInput& signal = x->signal;
    z_dsp_setup(&x->client.object, channels);
    signal.channels = channels;
    signal.period = 1000.0 / sys_getsr();
    signal.clock = clock_new(x, asMethod(&tavorecord_signalTask));
    signal.collectQueue = qelem_new(x, asMethod(&collect));
    signal.samples.resize(size_t(channels) * signal.backlogFrames);
    for (int c = 0; c < channels; c++)
        signal.backlog.push_back(&signal.samples[size_t(c) * signal.backlogFrames]);

    storeNumber(x, TavoAttrMatrixRows, 1);
    storeNumber(x, TavoAttrMatrixCols, channels);
    storeNumber(x, TavoAttrSampleRate, sys_getsr());
}

bool tavorecord_fitsOverdub(const TavoTrack* track, double samplePeriod)
{
    return track->timeTags || track->ringTail > 0 || float(track->samplePeriod) == float(samplePeriod);
}

bool tavorecord_followRate(TavoRecord* x, double rate, bool willBeEmptied)
{
    {
        std::lock_guard lock(x->client.lock);
        const TavoTrack* track = x->client.track.get(); // a file may have set another rate
        const bool keepsRate =
            !track || track->sampleRate == rate || (!willBeEmptied && tavoTrack_getShownSize(track) > 0);
        if (x->client.attrs.sampleRate == rate && keepsRate) return true;
    }
    storeNumber(x, TavoAttrSampleRate, rate);
    return tavorecord_applyDeclaration(x);
}

void tavorecord_dsp64(TavoRecord* x, t_object* chain, short*, double rate, long, long)
{
    const double period = 1000.0 / rate;
    const bool isNewRate = x->signal.period.exchange(period) != period;
    if (x->record && tavoTrackClient_requireTrack(&x->client)) {
        if (!tavorecord_followRate(x, rate)) tavorecord_stop(x);
        const TavoTrackRef track = tavoTrackClient_getTrack(&x->client); // which may have been replaced
        if (x->record && track && isNewRate) tavorecord_warnOfOtherRate(x, track.get(), rate);
        if (x->record && track) passTimeOff(x, track.get());
    }
    dsp_add64(chain, &x->client.object, tavorecord_perform64, 0, nullptr);
}

void tavorecord_perform64(t_object* object, t_object*, double** ins, long, double**, long, long frames, long,
                          void*)
{
    auto* x = reinterpret_cast<TavoRecord*>(object);
    TavoSignalInput& signal = x->signal;
    const bool records = x->record; // read first: the track and the time are set before recording starts
    bool handedBack;
    TavoTrack* track = signal.track.swapIn(&handedBack);
    if (handedBack) qelem_set(signal.collectQueue);
    if (signal.isOnTrack.exchange(records && track) && records && !track) {
        signal.hasLostTrack = true;
        clock_delay(signal.clock, 0);
    }
    if (!track || (!records && signal.waiting == 0)) return;

    const bool takes = records && (!tavorecord_overdubs(x) || x->punchedIn);
    if (!recordVector(x, track, ins, takes ? int(frames) : 0)) {
        if (!x->full.exchange(true)) clock_delay(signal.clock, 0);
        return;
    }
    signal.lastVector = systimer_gettime();
    if (takes) noteProgress(x);
    signal.time += double(frames) * signal.period;
}

// Records messages: each becomes a frame at the scheduler's time.
//
// A new frame goes behind the frames that have the same time. An overdub also replaces the old frames since
// its last message, or since its start. It remembers a time and no frame index, because the track may be
// edited or exchanged between two messages. In a track without time tags no frame is removed: all later
// frames would move to earlier times, and the recording would pass them too soon.

#include "objects/record/recorder.h"

#include "core/track/frames.h"
#include "core/track/time.h"
#include "core/vocabulary/recording.h"
#include "maxhelpers/liveObjects.h"

#include <max/max.h>

#include <algorithm>

namespace {

void addInterval(TavoRecordIntervals& intervals, double length)
{
    intervals.minimum = std::min(intervals.minimum, length);
    intervals.maximum = std::max(intervals.maximum, length);
    intervals.sum += length;
    intervals.squares += length * length;
    intervals.count++;
}

/** Notes that a message has come, and returns the state of the recording before it. */
TavoRecordTime noteInput(TavoRecord* x, double now)
{
    std::lock_guard lock(x->timeLock);
    TavoRecordTime& time = x->time;
    if (time.pending) time = {.offset = *time.pending, .base = now, .reached = *time.pending};
    if (time.lastInput) addInterval(x->intervals, now - *time.lastInput);
    const TavoRecordTime before = time;
    time.lastInput = now;
    time.reached = time.at(now);
    return before;
}

struct Place
{
    int mode = TavoRecordAppend;
    int frame = -1;
};

/** Makes room for a frame of an overdub at time t. Of the old frames between `reached` and t, the first is
    overwritten, and the others are removed. With time tags, the new frame keeps no value of the old one,
    which had another time: a message may have fewer values than the track has columns. */
Place overdubPlace(TavoTrack* track, double reached, double t, bool mixes)
{
    const int kept = tavoTrack_getCurrentIndex(track, reached, -1);
    const int current = tavoTrack_getCurrentIndex(track, t + TavoSpanTolerance, kept);
    if (!track->timeTags) {
        if (tavoTrack_getNextIndex(track, t, -1) >= track->size) return {};
        return {mixes ? TavoRecordAdd : TavoRecordOverwrite, std::max(current, 0)};
    }
    if (const int passed = current - kept; passed >= 1) {
        tavoTrack_removeFrames(track, kept + 2, passed - 1, 0.0);
        std::fill_n(tavoTrack_frameValues(track, kept + 1), tavoTrack_frameSize(track), 0.f);
        return {TavoRecordOverwrite, kept + 1};
    }
    return {TavoRecordInsert};
}

/** Where a frame of time t goes. */
Place findPlace(const TavoRecord* x, TavoTrack* track, double reached, double t)
{
    if (track->ringTail > 0) return {}; // every frame is appended
    if (tavorecord_overdubs(x)) return overdubPlace(track, reached, t, x->overdub == TavoOverdubMix);
    return {track->timeTags ? TavoRecordInsert : TavoRecordAppend};
}

/** Ends a punch-in at time t: removes the old frames between the last recorded one and t, because they lie in
    the time that was punched in. */
void punchOut(TavoRecord* x, TavoTrack* track, double reached, double t)
{
    const int kept = tavoTrack_getCurrentIndex(track, reached, -1);
    const int next = tavoTrack_getNextIndex(track, t - TavoSpanTolerance, -1);
    if (x->record && track->timeTags) tavoTrack_removeFrames(track, kept + 1, next - kept - 1, 0.0);
    tavoTrack_changed(track);
}

void switchPunch(TavoRecord* x, bool punchesIn)
{
    if (x->punchedIn.exchange(punchesIn) == punchesIn) return;
    const TavoTrackRef track = tavoTrackClient_getTrack(&x->client);
    if (!tavorecord_overdubs(x) || !track) return;

    std::unique_lock lock(x->timeLock);
    TavoRecordTime& time = x->time;
    const double t = time.at(systimer_gettime());
    if (punchesIn) {
        time.reached = t - TavoSpanTolerance;
        return;
    }
    const double reached = time.reached;
    // A signal has already overwritten the old frames. What is there now is the new take.
    if (x->signal.channels > 0 && !time.lastInput) return;
    lock.unlock();
    punchOut(x, track.get(), reached, t);
}

}

void tavorecord_list(TavoRecord* x, TavoAtoms values)
{
    if (!x->record || (tavorecord_overdubs(x) && !x->punchedIn)) return;
    const TavoTrackRef track = tavoTrackClient_requireTrack(&x->client);
    if (!track) return;

    const double now = systimer_gettime();
    const TavoRecordTime time = noteInput(x, now);
    const double t = time.at(now);
    Place place = findPlace(x, track.get(), time.reached, t);
    if (!tavoTrack_recordFrame(track.get(), t, int(values.size()), values.data(), x->label, place.mode,
                               &place.frame)) {
        if (!x->full.exchange(true)) tavorecord_outputFull(x);
        return;
    }
    x->progressTime = t;
    tavorecord_warnOfCut(x, track.get(), std::ssize(values));
    tavorecord_outputProgress(x, track.get());
}

void tavorecord_punch(TavoRecord* x, TavoAtoms atoms)
{
    if (!tavoAtoms_beginWithNumber(atoms))
        return object_error(&x->client.object, "missing or invalid arguments for punch");
    const bool punchesIn = tavoAtom_getNumber(atoms[0]) != 0.0;
    if (punchesIn == x->punchSwitch.getAsked(x->punchedIn)) return;
    if (x->punchSwitch.ask(punchesIn, x->defer)) switchPunch(x, punchesIn);
}

void tavorecord_punchTask(TavoRecord* x)
{
    if (bool punchesIn; x->punchSwitch.takeNext(&punchesIn)) switchPunch(x, punchesIn);
}

void tavorecord_getTimeStats(TavoRecord* x, TavoAtoms atoms)
{
    if (!atoms.empty()) return object_error(&x->client.object, "invalid arguments for gettimestats");
    std::unique_lock lock(x->timeLock);
    const TavoRecordIntervals intervals = x->intervals;
    lock.unlock();
    if (intervals.count < 1) return;

    const double mean = intervals.sum / double(intervals.count);
    const double variance = intervals.squares / double(intervals.count) - mean * mean;
    const t_atom range[] = {tavoAtom_fromFloat(intervals.minimum), tavoAtom_fromFloat(intervals.maximum)};
    const t_atom spread[] = {tavoAtom_fromFloat(mean),
                             tavoAtom_fromFloat(std::sqrt(std::max(variance, 0.0)))};
    const TavoWeakObject box(x);
    outlet_anything(x->infoOutlet, gensym("minmax"), 2, range);
    if (box) outlet_anything(x->infoOutlet, gensym("meanstddev"), 2, spread);
}

// The times of frames, and finding frames by time. Without time tags indices are calculated, with them they
// are searched. `offsetOrEndTime` is the time of frame 0 in one case, and in the other an end behind the last
// frame.

#include "core/track/time.h"

#include "core/support/atomValues.h"
#include "core/track/alignment.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/storage.h"

#include <algorithm>
#include <cmath>

namespace {

/**
    A time as a number of frames since the origin. A frame's own time comes out a hair beside the whole number
    at most rates, and would belong to its neighbour after rounding up or down.
*/
double framesSince(const TavoTrack* track, double t, double origin)
{
    const double frames = (t - origin) * 0.001 * track->sampleRate;
    const double whole = std::nearbyint(frames);
    return std::abs(frames - whole) < 1e-6 ? whole : frames;
}

/** When frame 0 of an untimed track stands. */
double originOf(const TavoTrack* track)
{
    return track->offsetOrEndTime + (track->ringTail > 0 ? track->ringOffset : 0.0);
}

int roundedFrame(const TavoTrack* track, double t)
{
    return tavoInt_fromNumber(std::floor(framesSince(track, t, originOf(track)) + 0.5));
}

/**
    The first frame whose tag is not `before`, which holds for all tags up to some frame. The search spreads
    out from the hint in growing steps, so a caller that walks along pays a step, and any other a binary
    search.
*/
template <typename Predicate>
int firstNot(const TavoTrack* track, int hint, Predicate before)
{
    const auto isBefore = [&](int i) { return before(tavoTrack_getTimeTag(track, i)); };
    int low = 0;
    int high = track->size;
    if (hint >= 0 && hint < high) {
        int64_t step = 1;
        if (isBefore(hint)) {
            low = hint + 1;
            for (int64_t i = low; i < high; i += step, step *= 2) {
                if (!isBefore(int(i)))
                    high = int(i);
                else
                    low = int(i) + 1;
            }
        } else {
            high = hint;
            for (int64_t i = int64_t(high) - 1; i >= low; i -= step, step *= 2) {
                if (isBefore(int(i)))
                    low = int(i) + 1;
                else
                    high = int(i);
            }
        }
    }
    while (low < high) {
        const int middle = low + (high - low) / 2;
        if (isBefore(middle))
            low = middle + 1;
        else
            high = middle;
    }
    return low;
}

double firstTag(const TavoTrack* track)
{
    return tavoTrack_getTimeTag(track, 0);
}

double lastTag(const TavoTrack* track)
{
    return tavoTrack_getTimeTag(track, track->size - 1);
}

int lastTaggedAtOrBefore(const TavoTrack* track, double t, int hint)
{
    return firstNot(track, hint, [t](double tag) { return tag <= t; }) - 1;
}

/** The explicit end of a time-tagged track counts when it lies behind the last frame. */
bool endsExplicitly(const TavoTrack* track)
{
    return track->size < 1 || track->offsetOrEndTime > lastTag(track);
}

void dropPassedEndTime(TavoTrack* track, double t)
{
    if (t > track->offsetOrEndTime) track->offsetOrEndTime = 0.0;
}

void shiftTags(TavoTrack* track, int from, double dt)
{
    for (int i = std::max(from, 0); i < track->size; ++i) track->timeTags[i] += dt;
}

/** Takes a frame out and puts it back at another place; those between move by one. */
void moveFrame(TavoTrack* track, int from, int to)
{
    tavoTrack_eachArray(track, [=](auto* items, int64_t perFrame) {
        auto* first = items + std::min(from, to) * perFrame;
        auto* last = items + (std::max(from, to) + 1) * perFrame;
        std::rotate(first, from < to ? first + perFrame : last - perFrame, last);
    });
    tavoTrack_noteMove(track, {from, to});
}

}

void tavoTrack_setSampleRate(TavoTrack* track, double rate)
{
    rate = std::max(TavoMinSampleRate, rate);
    if (rate != track->sampleRate) { // a player may be reading it
        track->sampleRate = rate;
        track->samplePeriod = 1000.0 / rate;
    }
    tavoTrack_setChangedFlags(track, TavoTrackTimingChanged);
}

void tavoTrack_setSamplePeriod(TavoTrack* track, double period)
{
    track->samplePeriod = std::max(TavoMinSamplePeriod, period);
    track->sampleRate = 1000.0 / track->samplePeriod;
    tavoTrack_setChangedFlags(track, TavoTrackTimingChanged);
}

void tavoTrack_setSampleOffset(TavoTrack* track, double ms)
{
    if (track->timeTags) return;
    track->offsetOrEndTime = ms;
    tavoTrack_setChangedFlags(track, TavoTrackTimingChanged);
}

void tavoTrack_setEndTime(TavoTrack* track, double ms)
{
    if (!track->timeTags) return;
    track->offsetOrEndTime = ms;
    tavoTrack_setChangedFlags(track, TavoTrackTimingChanged);
}

double tavoTrack_getSampleRate(const TavoTrack* track)
{
    return track->sampleRate;
}

double tavoTrack_getSamplePeriod(const TavoTrack* track)
{
    return track->samplePeriod;
}

double tavoTrack_getSampleOffset(const TavoTrack* track)
{
    return track->timeTags ? 0.0 : track->offsetOrEndTime;
}

double tavoTrack_getTimeTag(const TavoTrack* track, int i)
{
    return track->timeTags[tavoTrack_ringIndex(track, i)];
}

double tavoTrack_getFrameTime(const TavoTrack* track, int i)
{
    if (track->timeTags) return tavoTrack_getTimeTag(track, i);
    return i * track->samplePeriod + track->offsetOrEndTime + track->ringOffset;
}

double tavoTrack_getBeginTime(const TavoTrack* track)
{
    if (!track->timeTags) return originOf(track);
    return track->size > 0 ? firstTag(track) : 0.0;
}

double tavoTrack_getLastTime(const TavoTrack* track)
{
    if (!track->timeTags) return (track->size - 1) * track->samplePeriod + originOf(track);
    return endsExplicitly(track) ? track->offsetOrEndTime : lastTag(track);
}

double tavoTrack_getEndTime(const TavoTrack* track, int durationColumn)
{
    if (!track->timeTags) return track->size * track->samplePeriod + track->offsetOrEndTime;
    if (endsExplicitly(track)) return track->offsetOrEndTime;
    const bool hasDurations = track->data && durationColumn >= 0 && durationColumn < track->cols;
    return lastTag(track) +
           (hasDurations ? tavoTrack_frameValues(track, track->size - 1)[durationColumn] : 0.0);
}

double tavoTrack_getMeanPeriod(const TavoTrack* track)
{
    if (!track->timeTags) return track->samplePeriod;
    return track->size < 2 ? 0.0 : (lastTag(track) - firstTag(track)) / (track->size - 1);
}

bool tavoTrack_hasOwnEnd(const TavoTrack* track)
{
    return track->timeTags && track->offsetOrEndTime > 0;
}

void tavoTrack_moveOwnEnd(TavoTrack* track, double t, double closed, double opened)
{
    if (!tavoTrack_hasOwnEnd(track) || track->offsetOrEndTime < t) return;
    tavoTrack_setEndTime(track, TavoTimeShift{t, closed, opened}.move(track->offsetOrEndTime));
}

void tavoTrack_takeOwnEnd(TavoTrack* piece, const TavoTrack* track, double start, double stop)
{
    if (tavoTrack_hasOwnEnd(track))
        tavoTrack_setEndTime(piece, std::max(std::min(track->offsetOrEndTime, stop) - start, 0.0));
}

void tavoTrack_keepTagsInOrder(TavoTrack* track, int from)
{
    if (!track->timeTags) return;
    for (int i = std::max(from, 1); i < track->pendingSize; i++) {
        double& tag = track->timeTags[tavoTrack_ringIndex(track, i)];
        tag = std::max(tag, tavoTrack_getTimeTag(track, i - 1));
    }
}

void tavoTrack_setTimeClamped(TavoTrack* track, int i, double t)
{
    if (!track->timeTags) return;
    if (i > 0) t = std::max(t, tavoTrack_getTimeTag(track, i - 1));
    if (i < track->size - 1) t = std::min(t, tavoTrack_getTimeTag(track, i + 1));
    track->timeTags[tavoTrack_ringIndex(track, i)] = t;
    dropPassedEndTime(track, t);
}

void tavoTrack_setTimeSorted(TavoTrack* track, int i, double t)
{
    if (!track->timeTags || i < 0 || i >= track->size) return;
    const bool fits = (i == 0 || t >= tavoTrack_getTimeTag(track, i - 1)) &&
                      (i >= track->size - 1 || t <= tavoTrack_getTimeTag(track, i + 1));
    if (!fits) {
        tavoTrack_unwrapRing(track);
        int to = tavoTrack_getCurrentIndex(track, t, i);
        if (to < i) ++to;
        if (to != i) moveFrame(track, i, to);
        i = to;
    }
    track->timeTags[tavoTrack_ringIndex(track, i)] = t;
    dropPassedEndTime(track, t);
}

int tavoTrack_getCurrentIndex(const TavoTrack* track, double t, int hint)
{
    if (track->timeTags) return lastTaggedAtOrBefore(track, t, hint);
    const double frames = framesSince(track, t, originOf(track));
    return frames < 0.0 ? -1 : std::min(tavoInt_fromNumber(frames), track->size - 1);
}

int tavoTrack_getNextIndex(const TavoTrack* track, double t, int hint)
{
    if (track->timeTags) return firstNot(track, hint, [t](double tag) { return tag < t; });
    return std::clamp(tavoInt_fromNumber(std::ceil(framesSince(track, t, originOf(track)))), 0, track->size);
}

int tavoTrack_getNearestIndex(const TavoTrack* track, double t, int hint)
{
    const int last = track->size - 1;
    if (last < 0) return hint;
    if (!track->timeTags) {
        const double nearest = std::floor(framesSince(track, t, originOf(track)) + 0.5);
        return std::clamp(tavoInt_fromNumber(nearest), 0, last);
    }
    if (t <= firstTag(track)) return 0;
    if (t >= lastTag(track)) return last;
    const int i = lastTaggedAtOrBefore(track, t, hint);
    return t - tavoTrack_getTimeTag(track, i) >= tavoTrack_getTimeTag(track, i + 1) - t ? i + 1 : i;
}

int tavoTrack_getInterIndex(const TavoTrack* track, double t, int hint, double* fraction)
{
    const int last = track->size - 1;
    if (!track->timeTags) {
        const double frames = framesSince(track, t, originOf(track));
        const int i = tavoInt_fromNumber(std::floor(frames));
        const bool between = i >= 0 && i < last;
        *fraction = between ? frames - i : 0.0;
        return between ? i : i < 0 ? 0 : last;
    }
    if (last < 0) return hint;
    *fraction = 0.0;
    if (t <= firstTag(track)) return 0;
    if (t >= lastTag(track)) return last;
    const int i = lastTaggedAtOrBefore(track, t, hint);
    const double tag = tavoTrack_getTimeTag(track, i);
    *fraction = (t - tag) / (tavoTrack_getTimeTag(track, i + 1) - tag);
    return i;
}

void tavoTrack_insertTime(TavoTrack* track, double t, double dt)
{
    tavoTrack_moveOwnEnd(track, t, 0.0, dt);
    if (track->size < 1) return;
    tavoTrack_unwrapRing(track);
    if (track->timeTags) {
        shiftTags(track, tavoTrack_getNextIndex(track, t, -1), dt);
        return;
    }
    const TavoGap gap = tavoTrack_findGap(track, t, dt);
    if (gap.begin != originOf(track)) tavoTrack_setBeginTime(track, gap.begin);
    const int end = track->pendingSize;
    int64_t n = gap.frames;
    if (n + end > track->capacity) n = track->capacity - end - 1;
    if (n < 1) return;
    const int at = int(std::clamp<int64_t>(gap.at, 0, end));
    n = tavoTrack_insertFrames(track, at, int(n), 0.0);
    if (at == end) tavoTrack_noteChange(track, TavoTrackFramesInserted, at, int(n)); // not only appended
}

int tavoTrack_removeTime(TavoTrack* track, double t, double dt)
{
    tavoTrack_moveOwnEnd(track, t, dt, 0.0);
    if (track->size < 1) return 0;
    tavoTrack_unwrapRing(track);
    if (track->timeTags) {
        const int first = tavoTrack_getNextIndex(track, t, -1);
        const int last = tavoTrack_getCurrentIndex(track, t + dt + TavoSpanTolerance, first);
        if (last >= first) return tavoTrack_removeFrames(track, first, last - first + 1, -dt);
        shiftTags(track, first, -dt);
        return 0;
    }
    const int end = track->pendingSize;
    const double offset = originOf(track);
    if (framesSince(track, t, offset) >= end || framesSince(track, t + dt, offset) < 0.0) return 0;
    const int first = std::clamp(roundedFrame(track, t), 0, end - 1);
    const int behind = std::clamp(roundedFrame(track, t + dt), 0, end);
    return tavoTrack_removeFrames(track, first, std::max(behind - first, 1), -dt);
}

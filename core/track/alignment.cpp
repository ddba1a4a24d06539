// Keeps tracks together in time when time is removed, opened, copied or joined.
//
// `ringOffset` is the time of the frames that a ring has dropped. This isn't blank time, so a piece of a ring
// keeps it apart from its sample offset.

#include "core/track/alignment.h"

#include "core/support/atomValues.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>

namespace {

/** A share of a period that is only a rounding error. */
constexpr double roundingError = 1e-6;

/** A time as a number of periods; whole numbers come out exactly. */
double periodsIn(const TavoTrack* track, double ms)
{
    const double periods = ms * 0.001 * track->sampleRate, whole = std::nearbyint(periods);
    return std::abs(periods - whole) < roundingError ? whole : periods;
}

/** The time before the first frame of a track that is appended to another one. */
double waitOf(const TavoTrack* track)
{
    return track->size < 1 || track->timeTags ? 0.0 : std::max(tavoTrack_getBeginTime(track), 0.0);
}

}

void tavoTrack_setBeginTime(TavoTrack* track, double ms)
{
    if (track->timeTags) return;
    // A ring keeps its sample offset if it can, for when it is cleared and begins anew.
    const double movedOn = track->ringTail > 0 ? std::max(ms - track->offsetOrEndTime, 0.0) : 0.0;
    std::atomic_ref(track->ringOffset).store(movedOn, std::memory_order_relaxed); // players read it
    tavoTrack_setSampleOffset(track, ms - movedOn);
}

void tavoTrack_takeBegin(TavoTrack* piece, const TavoTrack* track, int first, double start)
{
    if (track->timeTags) return;
    const double begin = tavoTrack_getBeginTime(track);
    double time = begin + first * track->samplePeriod;
    if (std::isfinite(start)) time = std::max(time - start, 0.0);
    const double dropped = begin - std::max(start, track->offsetOrEndTime);
    piece->ringOffset = track->ringOffset > 0.0 ? std::max(dropped, 0.0) : 0.0;
    tavoTrack_setSampleOffset(piece, time - piece->ringOffset);
}

bool tavoTrack_hasFrameBefore(const TavoTrack* track, double t)
{
    return t > tavoTrack_getBeginTime(track) + roundingError * track->samplePeriod;
}

int tavoTrack_findSpanEdge(const TavoTrack* track, double start, double t)
{
    if (!tavoTrack_hasFrameBefore(track, start)) return tavoTrack_getNextIndex(track, t, -1);
    // A time halfway between two frames is always rounded up, whatever its rounding error.
    const double frames = (t - tavoTrack_getBeginTime(track)) / track->samplePeriod;
    return std::clamp(tavoInt_fromNumber(std::floor(frames + 0.5 + roundingError)), 0, track->size);
}

TavoGap tavoTrack_findGap(const TavoTrack* track, double t, double dt)
{
    const double begin = tavoTrack_getBeginTime(track);
    if (!tavoTrack_hasFrameBefore(track, t)) {
        // With nothing in front, the first frame can stand anywhere. A ring spends no frames on the gap.
        const double periods = periodsIn(track, dt), frames = track->ringTail > 0 ? 0.0 : std::floor(periods);
        return {0, tavoInt_fromNumber(frames), begin + (periods - frames) * track->samplePeriod};
    }
    const auto frameAt = [=](double time) {
        return int64_t(tavoInt_fromNumber(std::floor(periodsIn(track, time - begin) + 0.5)));
    };
    const int64_t at = frameAt(t);
    return {at, at > track->pendingSize ? 0 : frameAt(t + dt) - at, begin};
}

int64_t tavoTrack_framesToAppend(const TavoTrack* further, bool isFirst, double samplePeriod)
{
    // The time counts from the last frame in front, as it does with time tags.
    const int wait = isFirst ? 0 : tavoInt_fromNumber(waitOf(further) / samplePeriod + 0.5);
    return int64_t(further->size) + std::max(wait - 1, 0);
}

void tavoTrack_appendTrack(TavoTrack* track, const TavoTrack* further)
{
    const double time = track->timeTags ? tavoTrack_getLastTime(track) : 0.0;
    const int end = track->pendingSize;
    if (end < 1 && waitOf(further) > tavoTrack_getBeginTime(track))
        tavoTrack_setBeginTime(track, waitOf(further));
    const int64_t frames = tavoTrack_framesToAppend(further, end < 1, track->samplePeriod);
    const int blank = tavoTrack_appendFrames(track, int(frames - further->size));
    const int appended = tavoTrack_appendFrames(track, further->size);
    tavoTrack_copyFramesFrom(track, end + blank, further, 0, appended, time);
    tavoTrack_keepTagsInOrder(track, end);
    if (tavoTrack_hasOwnEnd(further))
        tavoTrack_setEndTime(track, time + further->offsetOrEndTime);
    else if (appended > 0)
        tavoTrack_setEndTime(track, 0.0);
    if (blank + appended > 0) tavoTrack_noteChange(track, TavoTrackFramesAppended, end, blank + appended);
}

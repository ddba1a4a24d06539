// Spans of time in a track. The same search finds the start and the end of a span, so that consecutive spans
// fit together. `offsetOrEndTime` of a track means the time of the first frame without time tags, and with
// them an end that was set.

#include "container/messages/timeSpans.h"

#include "core/container/paste.h"
#include "core/track/alignment.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <utility>

namespace {

/** The first frame of a span and how many it has. */
std::pair<int, int> findSpan(const TavoTrack* track, const TavoSpan& span)
{
    if (track->timeTags && tavoTrack_standIn(track, span.first, span.count, span.start, span.end))
        return {span.first, span.count};
    const auto frameAt = [&](double time) {
        return track->timeTags || span.exact ? tavoTrack_getNextIndex(track, time, -1)
                                             : tavoTrack_findSpanEdge(track, span.start, time);
    };
    const int first = frameAt(span.start);
    const bool holdsEnd = track->timeTags && span.inclusive && std::isfinite(span.end);
    const int end = holdsEnd ? tavoTrack_getCurrentIndex(track, span.end, -1) + 1 : frameAt(span.end);
    return {first, std::max(end - first, 0)};
}

/** When a track without time tags begins once the frames of a span are gone. With no frame in front of the
    span, the first one that stays can stand anywhere, but not before the span. */
double beginWithout(const TavoTrack* track, const TavoSpan& span, int first, int count)
{
    const double begin = tavoTrack_getBeginTime(track);
    if (first > 0 || (count < 1 && begin < span.start)) return begin;
    const double next = count < track->size ? begin + count * track->samplePeriod : begin;
    return std::max(next - (span.end - span.start), std::min(span.start, next));
}

}

TavoTrack* tavoTrack_copySpan(const TavoTrack* track, const TavoSpan& span, int capacity)
{
    const auto [first, count] = findSpan(track, span);
    const double start = std::isfinite(span.start) ? span.start : 0;
    TavoTrack* copy =
        tavoTrack_newRing(std::max(capacity, count), track->ringTail, track->rows, track->cols,
                          track->extraType | track->extraPerFrame << 16, track->timeTags, track->varRows);
    if (!copy) return nullptr;
    tavoTrack_copyFramesFrom(copy, 0, track, first, count, -start);
    tavoTrack_copySettings(copy, track);
    // An empty track can stand for a whole sound file, but not for a piece of it.
    const bool isPiece = track->size > 0 ? count < track->size : span.start > 0 || std::isfinite(span.end);
    copy->detachedFromFile |= isPiece;
    tavoTrack_takeBegin(copy, track, first, span.start);
    tavoTrack_takeOwnEnd(copy, track, start, span.end);
    return copy;
}

bool tavoTrack_canGrowBy(const TavoTrack* track, double duration)
{
    return track->timeTags || track->size + duration / track->samplePeriod < INT_MAX;
}

bool tavoTrack_removeSpan(TavoTrack* track, const TavoSpan& span)
{
    const auto [first, count] = findSpan(track, span);
    if (!(span.end > span.start) && count < 1) return false;
    const bool hasFramesBehind = first + count < track->size;
    const double closed = hasFramesBehind ? span.end - span.start : 0;
    const bool movesEnd = tavoTrack_hasOwnEnd(track) && track->offsetOrEndTime > span.start;
    const double end = span.start + std::max(track->offsetOrEndTime - span.end, 0.0);
    const double begin = track->timeTags ? 0 : beginWithout(track, span, first, count);
    const bool movesBegin = !track->timeTags && begin != tavoTrack_getBeginTime(track);
    const bool movesFrames = count > 0 || (track->timeTags && hasFramesBehind);
    tavoTrack_noteTimeShift(track, {span.start, span.end - span.start, 0.0});
    if (count > 0)
        tavoTrack_removeFrames(track, first, count, -closed);
    else if (movesFrames)
        tavoTrack_insertTime(track, span.end, -closed);
    if (movesBegin) tavoTrack_setBeginTime(track, begin);
    // Because of rounding, the frames from the span's end may now be slightly before its start.
    for (int i = first; track->timeTags && i < track->size && tavoTrack_getTimeTag(track, i) < span.start;
         i++)
        track->timeTags[tavoTrack_ringIndex(track, i)] = span.start;
    if (movesEnd) tavoTrack_setEndTime(track, end);
    tavoTrack_changed(track); // even if no frame has moved: a recorder behind the span has to
    return movesFrames || movesEnd || movesBegin;
}

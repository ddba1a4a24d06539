// Copying and pasting by time, between containers. A paste first inserts or removes frames until the replaced
// span is as long as what is pasted, and then copies. On time-tagged tracks the span is found by its tags. On
// other tracks it is planned in milliseconds and rounded to frames only in the end, so that errors don't add
// up. A track that is too small is replaced by a larger one on the way: the old pointer is invalid after
// growSlot.

#include "core/container/paste.h"

#include "core/container/buffers.h"
#include "core/container/slots.h"
#include "core/container/together.h"
#include "core/container/tracks.h"
#include "core/support/atomValues.h"
#include "core/track/alignment.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/layout.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <climits>
#include <cmath>
#include <limits>
#include <optional>
#include <vector>

namespace {

// Copies.

/** Adds a copied track (NULL: it could not be made) to a buffer under a name. Answers its index, or -1. */
int addCopy(TavoContainer* container, int buffer, TavoTrack* copy, t_symbol* name)
{
    if (!copy) return -1;
    const int index = tavoContainer_addTrack(container, buffer, copy, name);
    if (index < 0) tavoTrack_free(copy);
    return index;
}

/** Replaces all tracks by copies of the other container's track indices [first, last), made by `copy`. */
template <typename Copy>
int copyTracks(TavoContainer* container, const TavoContainer* other, int otherBuffer, int first, int last,
               Copy copy)
{
    tavoContainer_removeAllTracks(container);
    int copied = 0;
    for (int t = first; t < last; t++) {
        const TavoTrack* track = tavoContainer_slot(other, otherBuffer, t);
        if (track && addCopy(container, 0, copy(track), tavoContainer_getTrackName(other, t)) >= 0) copied++;
    }
    return copied;
}

// Paste.

int roundedFrames(const TavoTrack* track, double ms)
{
    const double frames = std::floor(ms * 0.001 * track->sampleRate + 0.5);
    return std::isnan(frames) ? 0 : int(std::clamp(frames, double(-INT_MAX), double(INT_MAX)));
}

/** Makes room for a number of frames; NULL when out of memory. */
TavoTrack* growSlot(TavoContainer* container, TavoTrack* track, int64_t frames, bool* hasGrown)
{
    if (frames <= track->capacity) return track;
    if (frames >= INT_MAX) return nullptr;
    TavoTrack* larger =
        tavoContainer_setTrackMaxSize(container, track->bufferIndex, track->trackIndex, int(frames));
    if (larger && hasGrown) *hasGrown = true;
    return larger;
}

/** Replaces `removed` frames by `opened` blank ones. The time tags behind them get the shift added. */
void replaceFrames(TavoTrack* track, int at, int removed, int opened, double timeShift)
{
    const int more = opened - removed;
    if (more > 0) tavoTrack_insertFrames(track, at + removed, more, timeShift);
    if (more < 0) tavoTrack_removeFrames(track, at, -more, timeShift);
    if (more != 0 || timeShift == 0.0) return;
    for (int i = at + removed; i < track->size; i++)
        track->timeTags[tavoTrack_ringIndex(track, i)] += timeShift;
}

/** The blank time before the first frame of an untagged source that begins after the time asked for. */
double leadOf(const TavoPasteSource& source)
{
    return std::max(tavoTrack_getBeginTime(source.track) - source.time, 0.0);
}

/** How much of the source's blank time is pasted. Of a source without frames it is at most the copied duration, since
    its blank time has no end. */
double blankOf(const TavoPasteSource& source)
{
    return source.track->size > 0 ? leadOf(source) : std::min(leadOf(source), source.duration);
}

/** Whether the source has neither frames nor blank time. Such a paste must be refused, or it would only
    remove the span that it replaces. */
bool isNothing(const TavoPasteSource& source)
{
    if (source.track->size > 0) return false;
    const bool lastsAsAsked = source.track->timeTags || (source.lastsAsAsked && !source.isWhole);
    return lastsAsAsked ? source.duration <= std::numeric_limits<double>::min() : blankOf(source) == 0.0;
}

struct FrameSpan
{
    int first, count;
};

/** Whether a time-tagged source has a frame at its very end, as copies have and cuts have not. */
bool holdsEnd(const TavoPasteSource& source)
{
    const int size = source.track->size;
    return size > 0 &&
           tavoTrack_getTimeTag(source.track, size - 1) >= source.time + source.duration - TavoSpanTolerance;
}

/** The frames of a time-tagged track that a source replaces: those in [t, t + d), and the one at the end when
    the source brings another one for it. */
FrameSpan findTagged(const TavoTrack* track, const TavoPastePlace& place, const TavoPasteSource& source)
{
    const double t = place.time, d = place.duration;
    const int at = place.among == TavoPasteAmong::behind ? tavoTrack_getCurrentIndex(track, t, -1) + 1
                                                         : tavoTrack_getNextIndex(track, t, -1);
    if (d <= 0.0) return {at, 0};
    const int end = holdsEnd(source) ? tavoTrack_getCurrentIndex(track, t + d + TavoSpanTolerance, at) + 1
                                     : tavoTrack_getNextIndex(track, t + d - TavoSpanTolerance, at);
    return {at, std::max(end - at, 0)};
}

/** Answers the pasted duration, or nothing when memory ran out. */
std::optional<double> pasteTagged(TavoContainer* container, TavoTrack* track, double t, double d,
                                  FrameSpan frames, const TavoPasteSource& source, bool* hasGrown)
{
    tavoTrack_unwrapRing(track);
    const auto [at, replaced] = frames;
    const int from = source.isWhole ? 0 : tavoTrack_getNextIndex(source.track, source.time, -1);
    const double sourceEnd = source.time + source.duration + TavoSpanTolerance;
    const int end =
        source.isWhole ? source.track->size : tavoTrack_getCurrentIndex(source.track, sourceEnd, -1) + 1;
    const int n = std::max(end - from, 0);

    track = growSlot(container, track, int64_t(track->size) + n - replaced, hasGrown);
    if (!track) return std::nullopt;
    // A single point has no duration. Callers then give the smallest positive number.
    const double opened = source.duration > std::numeric_limits<double>::min() ? source.duration : 0.0;
    replaceFrames(track, at, replaced, n, opened - d);
    const double shift = source.isWhole ? t : t - source.time;
    tavoTrack_copyFramesFrom(track, at, source.track, from, n, shift);
    // A whole track that is pasted behind all frames also extends the track to its own end time.
    const bool bringsEnd = source.isWhole && tavoTrack_hasOwnEnd(source.track) && at + n == track->size;
    const bool isAtEnd = track->offsetOrEndTime <= t + d;
    tavoTrack_noteTimeShift(track, {t, d, source.duration});
    tavoTrack_moveOwnEnd(track, t, d, bringsEnd && isAtEnd ? 0.0 : source.duration);
    if (bringsEnd)
        tavoTrack_setEndTime(track, std::max(track->offsetOrEndTime, source.track->offsetOrEndTime + shift));
    tavoTrack_changedRange(track, at, n);
    return source.duration;
}

/** A paste into a track without time tags, in frames. What is pasted may have blank frames around its own. */
struct UntaggedPaste
{
    int64_t at;              // the first frame that is replaced
    int64_t removed, opened; // how many frames are removed there, and how many are put in
    int64_t blank;           // how many blank frames are put in before those of the source
    double begin;            // the new time of the track's first frame
};

/** Finds the place of a paste that is `duration` ms long, with `lead` ms before its first frame. Frames that
    follow move by the whole duration, as they do on all other tracks; a track that ends there stays without
    blank frames. */
UntaggedPaste planPaste(const TavoTrack* track, double t, double d, double duration, double lead, int frames)
{
    const double period = track->samplePeriod, begin = tavoTrack_getBeginTime(track);
    const int64_t size = track->size;
    // A time halfway between two frames is always rounded up, whatever its rounding error.
    const auto frameAt = [=](double time) { return roundedFrames(track, time - begin + 1e-6 * period); };
    const int64_t kept = tavoTrack_findSpanEdge(track, t, t + d); // the first frame behind the span
    const double start = t + lead;                                // of the first pasted frame

    if (!tavoTrack_hasFrameBefore(track, t)) {
        // Nothing stands in front, so the first frame can stand anywhere.
        const double next = begin + double(kept) * period - d + duration;
        if (frames < 1) return {0, kept, 0, 0, kept < size ? next : start};
        const int between = kept < size ? roundedFrames(track, next - start) : 0;
        return {0, kept, std::max(frames, between), 0, start};
    }
    if (size < 1) {
        // Blank frames fill the time before the first pasted frame. A ring has no room for them, and begins with
        // the pasted frame.
        const double blank = track->ringTail > 0 ? 0 : std::floor((start - begin) / period + 1e-6);
        if (frames < 1) return {0, 0, 0, 0, begin};
        return {0, 0, tavoInt_fromNumber(blank) + int64_t(frames), tavoInt_fromNumber(blank),
                start - blank * period};
    }
    const int64_t at = std::min<int64_t>(frameAt(t), size);
    const int64_t first = frames < 1 ? at : frameAt(start);
    const int64_t end = std::max<int64_t>(first + frames, kept < size ? frameAt(t + duration) : 0);
    return {at, std::max<int64_t>(kept - at, 0), end - at, first - at, begin};
}

std::optional<double> pasteUntagged(TavoContainer* container, TavoTrack* track, double t, double d,
                                    const TavoPasteSource& source, bool* hasGrown)
{
    // The time of frames that a ring has dropped isn't blank: a paste there goes right before the oldest
    // frame.
    if (track->ringOffset > 0.0) t = std::max(t, tavoTrack_getBeginTime(track) - d);
    // Between two empty tracks only an offset is pasted, and it needs no frames to be shifted.
    const bool isOffset = track->size < 1 && source.track->size < 1 && t <= tavoTrack_getBeginTime(track);
    const double lead = isOffset ? leadOf(source) : blankOf(source);
    const double duration =
        source.lastsAsAsked ? source.duration : lead + source.track->size * track->samplePeriod;
    const UntaggedPaste paste = planPaste(track, t, d, duration, lead, source.track->size);

    const int64_t frames = track->size + paste.opened - paste.removed;
    if (frames > track->capacity)
        track =
            growSlot(container, track,
                     source.isWhole ? std::max<int64_t>(frames, source.track->capacity) : frames, hasGrown);
    if (!track) return std::nullopt;
    const auto at = int(paste.at), opened = int(paste.opened);
    replaceFrames(track, at, int(paste.removed), opened, 0.0);
    const double shift = double(paste.blank) * source.track->samplePeriod - source.track->offsetOrEndTime;
    tavoTrack_copySegmentFrom(track, at, opened, shift, source.track);
    tavoTrack_setBeginTime(track, paste.begin);
    tavoTrack_noteTimeShift(track, {t, d, duration});
    tavoTrack_changedRange(track, at, opened);
    return duration;
}

std::optional<double> pasteAtRate(TavoContainer* container, TavoTrack* track, const TavoPastePlace& place,
                                  const TavoPasteSource& source, bool* hasGrown)
{
    const double t = place.time, d = place.duration;
    if (!track->timeTags) return pasteUntagged(container, track, t, d, source, hasGrown);
    const bool isNamed = tavoTrack_standIn(track, place.first, place.count, t, t + d);
    const FrameSpan frames = isNamed ? FrameSpan{place.first, place.count} : findTagged(track, place, source);
    return pasteTagged(container, track, t, d, frames, source, hasGrown);
}

/** Pastes a source into a track. When no frame of the track stays, it takes the source's rate. */
std::optional<double> paste(TavoContainer* container, TavoTrack* track, TavoPastePlace place,
                            const TavoPasteSource& source, bool* hasGrown)
{
    const auto end = [track] { return tavoTrack_getBeginTime(track) + track->size * track->samplePeriod; };
    const bool hasFrames = track->size > 0;
    const bool replacesAll = !track->timeTags && place.time <= tavoTrack_getBeginTime(track) &&
                             place.time + place.duration >= end();
    if (source.track->size < 1 || (hasFrames && !replacesAll))
        return pasteAtRate(container, track, place, source, hasGrown);

    const double rate = track->sampleRate;
    tavoTrack_setSampleRate(track, source.track->sampleRate);
    if (hasFrames)
        place.duration = std::max(place.duration, end() - place.time); // they last longer at a lower rate
    const auto pasted = pasteAtRate(container, track, place, source, hasGrown);
    if (!pasted) tavoTrack_setSampleRate(track, rate);
    return pasted;
}

/** Adds copies of all tracks of a buffer to a container that has none, from a time on, and answers how many. */
int addClones(TavoContainer* container, const TavoPastePlace& place, const TavoContainer* other,
              int otherBuffer, double sourceTime)
{
    int added = 0;
    for (int t = 0; t < other->numTracks; t++) {
        const TavoTrack* source = tavoContainer_slot(other, otherBuffer, t);
        TavoTrack* copy = tavoTrack_newConverted(source, TavoTrackLayout::withRoom(source));
        if (copy && copy->ringTail > 0 && sourceTime > 0.0) copy->ringOffset += sourceTime;
        const int index = addCopy(container, place.buffer, copy, tavoContainer_getTrackName(other, t));
        if (index < 0) continue;
        tavoContainer_setColNameListAt(&container->colNames, index, &other->colNames, t);
        if (place.time > 0.0) {
            copy = tavoContainer_insertTrackGap(container, place.buffer, index, 0.0, place.time);
            if (!copy) { // no memory for so much blank time
                tavoContainer_removeAllTracks(container);
                return 0;
            }
            tavoTrack_changed(copy);
        }
        added++;
    }
    return added;
}

}

int tavoContainer_copyBufferTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                      double start, double duration)
{
    if (!tavoContainer_hasBuffer(other, otherBuffer)) return 0;
    return copyTracks(container, other, otherBuffer, 0, other->numTracks, [=](const TavoTrack* track) {
        return tavoTrack_newFromTimeRange(track, start, duration);
    });
}

int tavoContainer_copyTrackTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                     int otherTrackIndex, double start, double duration)
{
    if (!tavoContainer_hasBuffer(other, otherBuffer)) return 0;
    const int index = std::max(0, std::min(otherTrackIndex, other->numTracks - 1));
    const int copied = copyTracks(
        container, other, otherBuffer, index, std::min(index + 1, other->numTracks),
        [=](const TavoTrack* track) { return tavoTrack_newFromTimeRange(track, start, duration); });
    if (copied > 0) tavoContainer_setColNameListAt(&container->colNames, 0, &other->colNames, index);
    return copied;
}

int tavoContainer_copyTracksFrom(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                 int first, int count)
{
    if (!tavoContainer_hasBuffer(other, otherBuffer)) return 0;
    first = std::clamp(first, 0, std::max(other->numTracks - 1, 0));
    const int last = first + std::clamp(count, 0, other->numTracks - first);
    const int copied = copyTracks(container, other, otherBuffer, first, last, tavoTrack_clone);
    for (int i = 0; i < copied; i++)
        tavoContainer_setColNameListAt(&container->colNames, i, &other->colNames, first + i);
    return copied;
}

bool tavoContainer_setColNameListAt(TavoSymbolArrayList* lists, int index, const TavoSymbolArrayList* others,
                                    int otherIndex)
{
    if (index < 0 || otherIndex < 0 || otherIndex >= others->count) return false;
    if (index >= lists->count && !tavoSymbolArrayList_resize(lists, index + 1)) return false;
    return tavoSymbolArray_copy(&lists->items[index], &others->items[otherIndex]);
}

TavoTrack* tavoContainer_insertTrackGap(TavoContainer* container, int buffer, int trackIndex, double t,
                                        double d)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return nullptr;
    const int64_t opened =
        track->timeTags || track->size < 1 ? 0 : std::max<int64_t>(tavoTrack_findGap(track, t, d).frames, 0);
    track = growSlot(container, track, track->pendingSize + opened, nullptr);
    if (!track) return nullptr;
    tavoTrack_insertTime(track, t, d);
    tavoTrack_noteTimeShift(track, {t, 0.0, d});
    return track;
}

bool tavoTrack_standIn(const TavoTrack* track, int first, int count, double start, double end)
{
    const int behind = first + count;
    if (first < 0 || count < 0 || behind > track->size) return false;
    const auto time = [&](int i) { return tavoTrack_getTimeTag(track, i); };
    return (first == 0 || time(first - 1) <= start) &&
           (behind == track->size || time(behind) >= end - TavoSpanTolerance) &&
           (count == 0 || (time(first) >= start && time(behind - 1) <= end + TavoSpanTolerance));
}

double tavoContainer_pasteTrack(TavoContainer* container, const TavoPastePlace& place,
                                const TavoPasteSource& source, bool* hasGrown)
{
    TavoTrack* track = tavoContainer_getTrack(container, place.buffer, place.trackIndex);
    if (!track || !source.track) return 0.0;
    if (!tavoTrack_isCompatible(track, source.track)) return -1.0;
    if (isNothing(source)) return 0.0;
    return paste(container, track, place, source, hasGrown).value_or(0.0);
}

std::vector<int> tavoContainer_pairTracks(const TavoContainer* container, const TavoContainer* other)
{
    std::vector<int> pairs(container->numTracks, -1);
    std::vector<bool> taken(other->numTracks);
    for (int t = 0; t < container->numTracks; t++) {
        const int known = tavoContainer_getTrackIndex(other, tavoContainer_getTrackName(container, t));
        if (known < 0 || taken[known]) continue;
        pairs[t] = known;
        taken[known] = true;
    }
    int next = 0;
    for (int& pair : pairs) {
        if (pair >= 0) continue;
        while (next < other->numTracks && taken[next]) next++;
        if (next < other->numTracks) pair = next++;
    }
    return pairs;
}

bool tavoContainer_canPasteBuffer(const TavoContainer* container, int buffer, const TavoContainer* other,
                                  int otherBuffer)
{
    if (container->numTracks != other->numTracks) return false;
    const auto pairs = tavoContainer_pairTracks(container, other);
    for (int t = 0; t < container->numTracks; t++)
        if (!tavoTrack_isCompatible(tavoContainer_getTrack(container, buffer, t),
                                    tavoContainer_getTrack(other, otherBuffer, pairs[t])))
            return false;
    return true;
}

int tavoContainer_insertBufferFor(TavoContainer* container, int index, t_symbol* name, int defaultCapacity,
                                  const TavoContainer* other)
{
    const int added = tavoContainer_insertBuffer(container, index, name, defaultCapacity);
    if (added < 0) return -1;
    int model = added;
    for (int b = 0; b < container->numBuffers && !tavoContainer_canPasteBuffer(container, model, other, 0);
         b++)
        model = b;
    int result = tavoContainer_canPasteBuffer(container, model, other, 0) ? added : -4;
    for (int t = 0; t < container->numTracks && model != added && result >= 0; t++) {
        TavoTrack* track = tavoTrack_newEmptyCopy(tavoContainer_getTrack(container, model, t));
        if (!track || tavoContainer_replaceTrack(container, added, t, track, TavoReplaceAlways) < 0)
            result = -1;
    }
    if (result < 0) tavoContainer_removeBuffer(container, added);
    return result;
}

int tavoContainer_pasteBuffer(TavoContainer* container, const TavoPastePlace& place,
                              const TavoContainer* other, int otherBuffer, double sourceTime,
                              double sourceDuration, bool* hasGrown)
{
    const int buffer = place.buffer, tracks = other->numTracks;
    if (!tavoContainer_hasBuffer(container, buffer) || !tavoContainer_hasBuffer(other, otherBuffer)) return 0;
    if (container->numTracks < 1) return addClones(container, place, other, otherBuffer, sourceTime);
    if (container->numTracks != tracks) return 0;
    if (!tavoContainer_canPasteBuffer(container, buffer, other, otherBuffer)) return -1;
    std::vector<TavoPasteSource> sources;
    for (const int i : tavoContainer_pairTracks(container, other))
        sources.push_back(
            {tavoContainer_slot(other, otherBuffer, i), sourceTime, sourceDuration, true, true});
    if (std::ranges::all_of(sources, isNothing)) return 0;
    const TavoEditedTogether together(container, buffer);
    int pasted = 0;
    for (int i = 0; i < tracks; i++)
        if (paste(container, tavoContainer_slot(container, buffer, i), place, sources[size_t(i)], hasGrown))
            pasted++;
    return pasted;
}

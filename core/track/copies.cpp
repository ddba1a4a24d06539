// Copying and converting tracks. Frames are copied in blocks that are contiguous in the source's storage: one
// block, or two when a ring has wrapped. The destination is written in storage order, so it must not be a
// wrapped ring: it is a new track, or was unwrapped before.

#include "core/track/copies.h"

#include "core/track/alignment.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/labelIndex.h"
#include "core/track/listeners.h"
#include "core/track/room.h"
#include "core/track/storage.h"
#include "core/track/time.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>

namespace {

/** Calls a function with (destination frame, storage frame of the source, count) for each block in which n
    frames lie in the source's storage: one, or two around the end of a ring. */
template <typename Function>
void forBlocks(int at, const TavoTrack* source, int from, int n, Function function)
{
    const int first = tavoTrack_ringIndex(source, from);
    const int count = int(std::min<int64_t>(n, tavoTrack_storageFrames(source) - first));
    function(at, first, count);
    if (count < n) function(at + count, 0, n - count);
}

/** Copies the rows and columns that both tracks have, frame by frame, and sets the others to 0. */
void reshapeValues(float* to, const TavoTrack* destination, const float* from, const TavoTrack* source, int n)
{
    const int rows = std::min(destination->rows, source->rows),
              cols = std::min(destination->cols, source->cols);
    std::fill_n(to, n * tavoTrack_frameSize(destination), 0.f);
    for (int i = 0; i < n; i++) {
        for (int r = 0; r < rows; r++)
            std::copy_n(from + int64_t(r) * source->cols, cols, to + int64_t(r) * destination->cols);
        to += tavoTrack_frameSize(destination);
        from += tavoTrack_frameSize(source);
    }
}

/** Sets the rows that the source's frames don't use to 0: the source may hold any values there. */
void clearUnusedRows(float* to, const TavoTrack* destination, const int32_t* usedRows, int n)
{
    for (int i = 0; i < n; i++, to += tavoTrack_frameSize(destination)) {
        const int64_t used = std::clamp(usedRows[i], 0, destination->rows);
        std::fill(to + used * destination->cols, to + tavoTrack_frameSize(destination), 0.f);
    }
}

void copyValues(TavoTrack* destination, int at, const TavoTrack* source, int from, int n)
{
    if (!destination->data || !source->data) return;
    float* to = destination->data + at * tavoTrack_frameSize(destination);
    const float* values = source->data + from * tavoTrack_frameSize(source);
    if (destination->rows == source->rows && destination->cols == source->cols)
        std::memmove(to, values, size_t(n * tavoTrack_frameSize(source)) * sizeof(float));
    else
        reshapeValues(to, destination, values, source, n);
    if (source->varRows && source != destination) clearUnusedRows(to, destination, source->varRows + from, n);
}

void copyRowCounts(TavoTrack* destination, int at, const TavoTrack* source, int from, int n)
{
    if (!destination->varRows) return;
    int32_t* to = destination->varRows + at;
    if (!source->varRows) {
        std::fill_n(to, n, destination->rows);
        return;
    }
    std::memmove(to, source->varRows + from, size_t(n) * sizeof(int32_t));
    if (source->rows > destination->rows)
        std::for_each_n(to, n, [=](int32_t& rows) { rows = std::min(rows, destination->rows); });
}

void copyTimeTags(TavoTrack* destination, int at, const TavoTrack* source, int from, int n, double shift)
{
    if (!destination->timeTags || !source->timeTags) return;
    double* to = destination->timeTags + at;
    std::memmove(to, source->timeTags + from, size_t(n) * sizeof(double));
    if (shift != 0.0) std::for_each_n(to, n, [=](double& tag) { tag += shift; });
}

/** Copies elements one frame after the other where the frames hold different numbers of them. */
template <typename Copy>
void copyElementsByFrame(const TavoTrack* destination, int at, const TavoTrack* source, int from, int n,
                         Copy copy)
{
    const int toStep = destination->extraPerFrame, fromStep = source->extraPerFrame;
    const int common = std::min(toStep, fromStep);
    for (int i = 0; i < n; i++) {
        const int to = (at + i) * toStep;
        copy(to, (from + i) * fromStep, common);
        if (toStep > common) copy(to + common, -1, toStep - common);
    }
}

void copyElements(TavoTrack* destination, int at, const TavoTrack* source, int from, int n)
{
    // Without a source (index -1) the labels are cleared.
    const auto copyLabels = [=](int to, int first, int count) {
        void** labels = destination->extra + to;
        if (first < 0)
            std::fill_n(labels, count, nullptr);
        else
            std::memmove(labels, source->extra + first, size_t(count) * sizeof(void*));
    };
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(destination->extraType);
    const auto copyRegistered = [=](int to, int first, int count) {
        const bool clear = first < 0;
        type->copyElements(destination->extraUserData, destination->extra + to, to,
                           clear ? nullptr : source->extraUserData, clear ? nullptr : source->extra + first,
                           clear ? 0 : first, count);
    };
    if (!destination->extra || !source->extra || destination->extraType != source->extraType) return;
    const auto copyAll = [=](auto copy) {
        const int perFrame = source->extraPerFrame;
        if (destination->extraPerFrame == perFrame)
            copy(at * perFrame, from * perFrame, n * perFrame);
        else
            copyElementsByFrame(destination, at, source, from, n, copy);
    };
    if (destination->extraType == TavoExtraLabel)
        copyAll(copyLabels);
    else if (type && type->copyElements)
        copyAll(copyRegistered);
}

/** Copies everything but the extra elements, in the destination's storage order. Doesn't check sizes. */
void copyNumbers(TavoTrack* destination, int at, const TavoTrack* source, int from, int n, double timeShift)
{
    copyValues(destination, at, source, from, n);
    copyRowCounts(destination, at, source, from, n);
    copyTimeTags(destination, at, source, from, n, timeShift);
}

void copyWholeFrames(TavoTrack* destination, int index, const TavoTrack* source, int sourceIndex, int n,
                     double timeShift)
{
    forBlocks(index, source, sourceIndex, n, [=](int at, int from, int count) {
        copyNumbers(destination, at, source, from, count, timeShift);
        copyElements(destination, at, source, from, count);
    });
}

/** Gives copied frames the times that they have in an untagged source, for a ring from its oldest frame on. */
void tagFrames(TavoTrack* destination, int at, const TavoTrack* source, int from, int n, double timeShift)
{
    if (!destination->timeTags || source->timeTags) return;
    for (int i = 0; i < n; i++)
        destination->timeTags[at + i] =
            (from + i) * source->samplePeriod + source->offsetOrEndTime + timeShift;
}

bool isRing(const TavoTrack* track)
{
    return track->ringTail > 0;
}

/** The extra type and the number of elements a frame, packed as tavoTrack_setUp takes them. */
int packedExtraType(const TavoTrack* track)
{
    return track->extraType | track->extraPerFrame << 16;
}

/** A track of the source's layout without its settings. */
TavoTrack* newLike(const TavoTrack* source, int capacity, int ringTail)
{
    return tavoTrack_newRing(capacity, ringTail, source->rows, source->cols, packedExtraType(source),
                             source->timeTags, source->varRows);
}

TavoTrack* newEmpty(const TavoTrack* source, int capacity, int ringTail)
{
    TavoTrack* track = newLike(source, capacity, ringTail);
    if (!track) return nullptr;
    tavoTrack_copySettings(track, source);
    // With this entry the new track would later be filled with the frames of the source's sound file.
    tavoTrack_setInfo(track, gensym("ExternalFile"), nullptr);
    return track;
}

/** Gives the frames of a copied track the times that they have in the source. Only one of the two may have
    time tags, and a ring that has dropped frames counts the time of these in its `ringOffset`. */
void keepTimes(TavoTrack* track, const TavoTrack* source)
{
    const double movedOn = isRing(source) ? source->ringOffset : 0.0;
    if (isRing(track)) track->ringOffset += movedOn;
    if (track->timeTags && source->timeTags) {
        track->offsetOrEndTime = source->offsetOrEndTime;
    } else if (track->timeTags) {
        std::for_each_n(track->timeTags, track->size, [=](double& tag) { tag += movedOn; });
    } else if (!source->timeTags) {
        if (!isRing(track)) track->offsetOrEndTime += movedOn;
    } else if (track->size > 0) {
        const int first = isRing(track) ? source->size - track->size : 0;
        track->offsetOrEndTime = tavoTrack_getTimeTag(source, first) - track->ringOffset;
    }
}

/** Fills a new track with the frames, settings and times of its source. */
TavoTrack* fillFrom(TavoTrack* track, const TavoTrack* source)
{
    const TavoGateGuard gate(source);
    if (!track) return nullptr;
    tavoTrack_copyContent(track, source, track->capacity);
    tavoTrack_copySettings(track, source);
    keepTimes(track, source);
    track->detachedFromFile |= track->size < tavoTrack_getShownSize(source);
    return track;
}

/** Copies frames of one track into places that another one has opened for them. Elements of registered types
    go through their text, which keeps more than their copy callbacks do. */
void copyMergedFrames(TavoTrack* track, int at, const TavoTrack* further, int from, int n)
{
    if (!tavoType_getCallbacks(track->extraType)) {
        copyWholeFrames(track, at, further, from, n, 0.0);
        return;
    }
    forBlocks(at, further, from, n,
              [=](int to, int first, int count) { copyNumbers(track, to, further, first, count, 0.0); });
    if (!tavoTrack_hasSymbolicExtra(track)) return;
    for (int i = 0; i < n; i++)
        if (t_symbol* text = tavoTrack_getExtraSym(further, from + i))
            tavoTrack_setExtraFromAtom(track, at + i, text);
}

/** Moves frames up into places that were opened for them. Extra elements of the opened places change places
    with those of the frames, since a registered type made them. */
void moveOverOpened(TavoTrack* track, int at, int end, int by)
{
    const auto move = [=](auto* items, int64_t perFrame) {
        if (items)
            std::copy_backward(items + at * perFrame, items + end * perFrame, items + (end + by) * perFrame);
    };
    move(track->data, tavoTrack_frameSize(track));
    move(track->varRows, 1);
    move(track->timeTags, 1);
    if (!track->extra) return;
    const int64_t perFrame = track->extraPerFrame;
    for (int64_t i = end * perFrame - 1; i >= at * perFrame; i--)
        std::swap(track->extra[i], track->extra[i + by * perFrame]);
}

struct FrameRange
{
    int first, count;
};

/** The frames tagged within [start, stop]. */
FrameRange taggedRange(const TavoTrack* track, double start, double stop)
{
    const int first = tavoTrack_getNextIndex(track, start, -1);
    return {first, tavoTrack_getCurrentIndex(track, stop + TavoSpanTolerance, -1) - first + 1};
}

/** The frames from the first at or after start to the first at or after stop; none when the track lies
    outside. */
FrameRange untaggedRange(const TavoTrack* track, double start, double stop)
{
    const double begin = tavoTrack_getBeginTime(track);
    if (stop < begin || start >= begin + track->size * track->samplePeriod) return {0, 0};
    const int first = tavoTrack_getNextIndex(track, start, -1);
    const int end = std::min(tavoTrack_getNextIndex(track, stop, -1) + 1, track->size);
    return {first, end - first};
}

}

TavoTrack* tavoTrack_clone(const TavoTrack* source)
{
    return fillFrom(newLike(source, tavoTrack_getRoom(source), source->ringTail), source);
}

TavoTrack* tavoTrack_newConverted(const TavoTrack* source, int capacity, int rows, int cols, int extraType,
                                  int timeTagged, int varRows, int ringTail)
{
    if (extraType == source->extraType) extraType = packedExtraType(source);
    return fillFrom(tavoTrack_newRing(capacity, ringTail, rows, cols, extraType, timeTagged, varRows),
                    source);
}

TavoTrack* tavoTrack_newEmptyCopy(const TavoTrack* source)
{
    return newEmpty(source, tavoTrack_getRoom(source), source->ringTail);
}

TavoTrack* tavoTrack_newEmptyLike(const TavoTrack* source)
{
    return newEmpty(source, 0, source->ringTail);
}

TavoTrack* tavoTrack_newFromTimeRange(const TavoTrack* source, double start, double duration)
{
    if (start == std::numeric_limits<double>::lowest()) start = tavoTrack_getBeginTime(source);
    const bool toEnd = duration == std::numeric_limits<double>::max();
    const double stop = toEnd ? tavoTrack_getLastTime(source) : start + duration;
    const FrameRange range =
        source->timeTags ? taggedRange(source, start, stop) : untaggedRange(source, start, stop);

    TavoTrack* track = newLike(source, range.count, source->ringTail);
    if (!track) return nullptr;
    tavoTrack_copyFramesFrom(track, 0, source, range.first, range.count, -start);
    tavoTrack_copySettings(track, source);
    // An empty track can stand for a whole sound file, but not for a piece of it.
    const bool isPiece = source->size > 0 ? range.count < source->size : !toEnd || start > 0;
    track->detachedFromFile |= isPiece;
    tavoTrack_takeBegin(track, source, range.first, start);
    tavoTrack_takeOwnEnd(track, source, start, stop);
    return track;
}

void tavoTrack_copySettings(TavoTrack* destination, const TavoTrack* source)
{
    tavoTrack_setSampleRate(destination, source->sampleRate);
    tavoTrack_setSampleOffset(destination, tavoTrack_getSampleOffset(source));
    tavoTrack_copyInfo(destination, source);
    destination->detachedFromFile = source->detachedFromFile;
    if (source->labelIndex.isOn) tavoTrack_enableLabelIndex(destination, true);
    if (destination->extraType != source->extraType || !source->extraUserData) return;
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(source->extraType);
    if (type && type->copyUserData) type->copyUserData(destination->extraUserData, source->extraUserData);
}

void tavoTrack_copyContent(TavoTrack* destination, const TavoTrack* source, int n)
{
    n = std::max(std::min({n, int(source->size), int(destination->capacity)}), 0);
    const int first = isRing(destination) ? source->size - n : 0;
    if (n > 0) {
        if (destination->extra) tavoTrack_shiftExtra(destination, 0, n, 0);
        copyWholeFrames(destination, 0, source, first, n, 0.0);
        tagFrames(destination, 0, source, first, n, 0.0);
    }
    destination->size = destination->pendingSize = n;
    if (!destination->timeTags) destination->ringOffset = first * source->samplePeriod;
}

void tavoTrack_copyFramesFrom(TavoTrack* destination, int index, const TavoTrack* source, int sourceIndex,
                              int n, double timeShift)
{
    if (index < 0 || sourceIndex < 0) return;
    // Frames of a track that aren't committed yet may be copied within it.
    const int end = source == destination ? source->pendingSize : source->size;
    n = std::min({n, end - sourceIndex, destination->capacity - index});
    if (n < 1) return;
    copyWholeFrames(destination, index, source, sourceIndex, n, timeShift);
    tagFrames(destination, index, source, sourceIndex, n, timeShift);
    tavoTrack_showSize(destination, std::max(destination->size, index + n));
    destination->pendingSize = std::max(destination->pendingSize, index + n);
}

void tavoTrack_copyExtra(TavoTrack* destination, int frame, const TavoTrack* source, int sourceFrame, int n)
{
    if (n < 1) return;
    forBlocks(frame, source, sourceFrame, n,
              [=](int at, int from, int count) { copyElements(destination, at, source, from, count); });
}

int tavoTrack_copySegmentFrom(TavoTrack* destination, int at, int n, double timeShift,
                              const TavoTrack* source)
{
    tavoTrack_unwrapRing(destination);
    if (!source || !tavoTrack_isCompatible(destination, source)) return n;
    if (source->timeTags) {
        const int first = tavoTrack_getNextIndex(source, 0.0, -1);
        n = std::max(std::min(n, source->size - first), 0);
        tavoTrack_copyFramesFrom(destination, at, source, first, n, timeShift);
        return n;
    }

    n = std::min(n, destination->capacity - at);
    if (n < 1) return 0;
    // The source frame that lines up with `at`; frames before the source's first and behind its last are
    // blank.
    const double lined =
        std::floor((-source->offsetOrEndTime - timeShift) * 0.001 * source->sampleRate + 0.5);
    const int before = int(std::clamp(-lined, 0.0, double(n)));
    const int first = int(std::clamp(lined, 0.0, double(source->size)));
    const int copied = std::min(n - before, source->size - first);
    tavoTrack_blankFrames(destination, at, before);
    tavoTrack_blankFrames(destination, at + before + copied, n - before - copied);
    tavoTrack_copyFramesFrom(destination, at + before, source, first, copied, 0.0);
    return copied;
}

int tavoTrack_mergeByTime(TavoTrack* track, const TavoTrack* further)
{
    if (!track->timeTags || !tavoTrack_isCompatible(track, further)) return 0;
    tavoTrack_unwrapRing(track);
    int end = track->pendingSize;
    const int merged = tavoTrack_appendFrames(track, further->size);
    const int newSize = end + merged;

    // From the end, so that every frame moves once: the track's frames that come after the last one still to
    // be merged go up to their final places, then all that belong directly before them go in.
    for (int left = merged; left > 0;) {
        const double* tags = track->timeTags;
        const double time = tavoTrack_getTimeTag(further, left - 1);
        const int at = end > 0 && tags[end - 1] >= time ? tavoTrack_getNextIndex(track, time, end - 1) : end;
        moveOverOpened(track, at, end, left);
        const int first = at > 0 ? tavoTrack_getCurrentIndex(further, tags[at - 1], left - 1) + 1 : 0;
        copyMergedFrames(track, at + first, further, first, left - first);
        left = first;
        end = at;
    }
    if (merged > 0) tavoTrack_noteChange(track, TavoTrackFramesInserted, end, newSize - end);
    if (newSize - end > merged) track->shiftCount = 0; // they stand at several places
    if (newSize > 0 && track->timeTags[newSize - 1] > track->offsetOrEndTime) track->offsetOrEndTime = 0.0;
    tavoTrack_changed(track);
    return merged;
}

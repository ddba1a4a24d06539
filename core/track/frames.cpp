// Editing the frames of a track. Every function takes the same steps: it limits the count, rotates a wrapped
// ring, moves the storage (storage.h) and notes the change. The end of the frames is `pendingSize`, not
// `size`: with `size`, frames that are not committed yet would be left behind.

#include "core/track/frames.h"

#include "core/track/extraTypes.h"
#include "core/track/gate.h"
#include "core/track/listeners.h"
#include "core/track/room.h"
#include "core/track/storage.h"
#include "core/track/time.h"

#include <algorithm>
#include <cstdlib>

namespace {

/** Sets the pending size and the size that readers see. */
void publishSize(TavoTrack* track, int size)
{
    if (size < track->size) track->detachedFromFile = true;
    if (size < track->pendingSize) tavoTrack_forgetLeftOut(track);
    track->pendingSize = size;
    tavoTrack_showSize(track, size);
}

void swapFrames(TavoTrack* track, int a, int b)
{
    tavoTrack_eachArray(track, [=](auto* items, int64_t perFrame) {
        std::swap_ranges(items + a * perFrame, items + (a + 1) * perFrame, items + b * perFrame);
    });
}

}

void tavoTrack_linearizeRing(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    int32_t head = track->ringHead.load();
    const int64_t frames = tavoTrack_storageFrames(track);
    if (head < 1 || frames < 1) return;
    tavoTrack_eachArray(track, [=](auto* items, int64_t perFrame) {
        std::rotate(items, items + head * perFrame, items + frames * perFrame);
    });
    track->ringHead.compare_exchange_strong(head, 0);
}

void tavoTrack_unwrapRing(TavoTrack* track)
{
    tavoTrack_linearizeRing(track);
    if (track->timeTags) track->ringOffset = 0.0;
}

int tavoTrack_getRingHead(const TavoTrack* track)
{
    return track->ringHead;
}

double tavoTrack_getRingOffset(const TavoTrack* track)
{
    return track->ringOffset;
}

int tavoTrack_clampIndex(const TavoTrack* track, int i)
{
    if (track->size < 1) return -1;
    return std::clamp(i < 0 ? i + track->size : i, 0, track->size - 1);
}

int tavoTrack_wrapIndex(const TavoTrack* track, int i)
{
    if (i < 0) i += track->size;
    return i >= 0 && i < track->size ? i : -1;
}

void tavoTrack_growVarRows(TavoTrack* track, int frame, int rows, bool zero)
{
    if (!track->varRows) return;
    int32_t& used = track->varRows[tavoTrack_ringIndex(track, frame)];
    rows = std::min(rows, track->rows);
    if (rows <= used) return;
    if (zero)
        tavoTrack_setVarRows(track, frame, rows);
    else
        used = rows;
}

void tavoTrack_setVarRows(TavoTrack* track, int frame, int rows)
{
    if (!track->varRows) return;
    int32_t& used = track->varRows[tavoTrack_ringIndex(track, frame)];
    rows = std::clamp(rows, 0, track->rows);
    if (float* values = tavoTrack_frameValues(track, frame))
        std::fill(values + int64_t(std::min(used, rows)) * track->cols,
                  values + int64_t(std::max(used, rows)) * track->cols, 0.f);
    used = rows;
}

int tavoTrack_setSize(TavoTrack* track, int n)
{
    const TavoGateGuard gate(track);
    const int before = track->pendingSize;
    n = std::clamp(n, 0, track->capacity);
    if (n != before) { // unwrapping a ring moves its frames, which disturbs threads that read them
        tavoTrack_unwrapRing(track);
        tavoTrack_shiftExtra(track, before, n - before, before);
    }
    publishSize(track, n);
    if (n > before) {
        tavoTrack_keepTagsInOrder(track, before); // frames that come back may be earlier
        tavoTrack_noteChange(track, TavoTrackFramesAppended, before, n - before);
    }
    if (n < before) tavoTrack_noteChange(track, TavoTrackFramesRemoved, n, before - n);
    return n;
}

int tavoTrack_appendFrames(TavoTrack* track, int n)
{
    const TavoGateGuard gate(track);
    const int at = track->pendingSize;
    n = std::min(n, track->capacity - at);
    if (n < 1) return 0;
    tavoTrack_insertFramesRaw(track, at, n, at, 0.0);
    tavoTrack_noteChange(track, TavoTrackFramesAppended, at, n);
    track->pendingSize += n;
    return n;
}

int tavoTrack_insertFrames(TavoTrack* track, int at, int n, double timeShift)
{
    const TavoGateGuard gate(track);
    const int end = track->pendingSize;
    n = std::min(n, track->capacity - end);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    if (at < 0 || at >= end) return tavoTrack_appendFrames(track, n);
    tavoTrack_insertFramesRaw(track, at, n, end, timeShift);
    tavoTrack_noteChange(track, TavoTrackFramesInserted, at, n);
    publishSize(track, end + n);
    return n;
}

int tavoTrack_removeFrames(TavoTrack* track, int at, int n, double timeShift)
{
    const TavoGateGuard gate(track);
    const int end = track->pendingSize;
    if (at < 0) {
        n = int(std::max<int64_t>(int64_t(n) + at, 0));
        at = 0;
    }
    at = std::min(at, end);
    n = std::min(n, end - at);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    tavoTrack_removeFramesRaw(track, at, n, end, timeShift);
    tavoTrack_noteChange(track, TavoTrackFramesRemoved, at, n);
    publishSize(track, end - n);
    return n;
}

int tavoTrack_removeRepeatedTimes(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    const int end = track->pendingSize;
    if (!track->timeTags || end < 2) return 0;
    tavoTrack_unwrapRing(track);

    // Swaps the frames that stay with those that go, so that all the latter can be removed at the end at
    // once.
    const double* tags = track->timeTags;
    int kept = 1;
    for (int i = 1; i < end; ++i) {
        if (tags[i] == tags[kept - 1]) continue;
        if (i > kept) swapFrames(track, i, kept);
        ++kept;
    }
    if (kept == end) return 0;
    tavoTrack_removeFramesRaw(track, kept, end - kept, end, 0.0);
    publishSize(track, kept);
    tavoTrack_noteChange(track, TavoTrackFramesRemoved | TavoTrackDataChanged, 0, 0);
    return end - kept;
}

int tavoTrack_clear(TavoTrack* track)
{
    const TavoGateGuard gate(track);
    const int end = track->pendingSize;
    // Registered types need the elements in storage order.
    if (tavoType_getCallbacks(track->extraType)) tavoTrack_linearizeRing(track);
    tavoTrack_shiftExtra(track, end, -end, end);
    tavoTrack_noteChange(track, TavoTrackCleared, 0, end);
    publishSize(track, 0);
    track->detachedFromFile = true;
    track->ringHead = 0;
    std::atomic_ref(track->ringOffset).store(0.0, std::memory_order_relaxed); // a player may be reading it
    return 0;
}

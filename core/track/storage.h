// Inserting, removing and blanking frames in a track's storage: the low-level part of frames.h.
//
// Each operation changes all of the track's arrays in the same way: values, row counts, time tags and extra
// elements. Frames are storage indices here. Nothing here checks a count, notes a change, sets the size or
// uses the ring head: the operations of frames.h do. `end` is the number of frames.
#pragma once

#include "core/track/record.h"

/** Calls `operation` with the arrays of values and row counts and with how many items of each a frame has. */
template <typename Operation>
void tavoTrack_eachValueArray(const TavoTrack* track, Operation operation)
{
    if (track->data) operation(track->data, tavoTrack_frameSize(track));
    if (track->varRows) operation(track->varRows, int64_t(1));
}

/** Calls `operation` in the same way with all arrays that the track has. */
template <typename Operation>
void tavoTrack_eachArray(const TavoTrack* track, Operation operation)
{
    tavoTrack_eachValueArray(track, operation);
    if (track->timeTags) operation(track->timeTags, int64_t(1));
    if (track->extra) operation(track->extra, int64_t(track->extraPerFrame));
}

/** Inserts n empty frames. The time tags behind them get the shift added. */
void tavoTrack_insertFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift);
/** Removes n frames. The time tags behind them get the shift added. */
void tavoTrack_removeFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift);
/** Sets n frames to 0, with empty extra elements. */
void tavoTrack_blankFrames(TavoTrack* track, int at, int n);

/** Moves the extra elements of frames [from, end) by `delta` frames. The extra type initialises inserted
    elements and frees removed ones. */
void tavoTrack_shiftExtra(TavoTrack* track, int from, int delta, int end);
void tavoElements_shift(void** elements, int64_t from, int64_t delta, int64_t end);
/** Clears the extra elements of n frames. */
void tavoTrack_clearExtra(TavoTrack* track, int64_t at, int64_t n);

// The frames of a track as they lie in storage.
//
// What happens to a frame happens to its place in each of the per-frame arrays: values, row counts, time tags
// and extra elements. Blocks of frames move at once, one move an array. Nothing here cuts a count, raises a
// flag, changes a size or looks at the ring head: the operations of frames.h do, and are built from
// this. `end` is where the frames end.
#pragma once

#include "core/track/record.h"

/** Calls `operation` with the arrays of values and row counts and with how many items of each a frame has. */
template <typename Operation>
void tavoTrack_eachValueArray(const TavoTrack* track, Operation operation)
{
    if (track->data) operation(track->data, tavoTrack_frameSize(track));
    if (track->varRows) operation(track->varRows, int64_t(1));
}

/** The same with all arrays that the track has. */
template <typename Operation>
void tavoTrack_eachArray(const TavoTrack* track, Operation operation)
{
    tavoTrack_eachValueArray(track, operation);
    if (track->timeTags) operation(track->timeTags, int64_t(1));
    if (track->extra) operation(track->extra, int64_t(track->extraPerFrame));
}

/** Opens n empty frames. The time tags behind them get the shift added. */
void tavoTrack_insertFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift);
/** Closes n frames. The time tags behind them get the shift added. */
void tavoTrack_removeFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift);
/** Empties n frames in place. */
void tavoTrack_blankFrames(TavoTrack* track, int at, int n);

/** Moves the extra elements of frames [from, end) by `delta` frames; the type resets what opens or closes. */
void tavoTrack_shiftExtra(TavoTrack* track, int from, int delta, int end);
void tavoElements_shift(void** elements, int64_t from, int64_t delta, int64_t end);
/** Empties the extra elements of n frames in place. */
void tavoTrack_clearExtra(TavoTrack* track, int64_t at, int64_t n);

// The frames of a track: finding, opening, closing and writing them.
//
// Readers count frames from the oldest one. On a ring that has wrapped, the oldest frame lives at the ring
// head and the others follow it around the storage; the tail behind them keeps the frames that just left, so
// a reader on another thread that has just mapped an index finds its frame intact while the writer moves on.
// Operations that open or close frames inside a track first turn the storage so that the oldest frame comes
// first.
//
// Appending and writing change the pending size only; a commit (listeners.h) shows the new frames to
// readers. Nothing here commits. Counts are cut to the room there is.
#pragma once

#include "core/track/record.h"

/** Where frame `i` lives in storage. */
inline int tavoTrack_ringIndex(const TavoTrack* track, int i)
{
    const int head = track->ringHead.load(std::memory_order_acquire);
    if (head < 1 || track->ringTail < 1) return i;
    return int((int64_t(head) + i) % tavoTrack_storageFrames(track));
}

/** The values of frame `i`, or NULL without matrix data. The frame must exist. */
inline float* tavoTrack_frameValues(const TavoTrack* track, int i)
{
    return track->data ? track->data + tavoTrack_ringIndex(track, i) * tavoTrack_frameSize(track) : nullptr;
}

/** The first extra element of frame `i`, on a track that has them. The frame must exist. */
inline void** tavoTrack_frameExtra(const TavoTrack* track, int i)
{
    return track->extra + int64_t(tavoTrack_ringIndex(track, i)) * track->extraPerFrame;
}

/** Turns the storage so that the oldest frame comes first. */
void tavoTrack_linearizeRing(TavoTrack* track);
/** The same, and time counts from there again. */
void tavoTrack_unwrapRing(TavoTrack* track);
int tavoTrack_getRingHead(const TavoTrack* track);
double tavoTrack_getRingOffset(const TavoTrack* track);

/** Negative indices count from the end. An index that no frame has gives the nearest frame's. */
int tavoTrack_clampIndex(const TavoTrack* track, int i);

/** Raises a frame's row count; `zero` clears the rows that come into use. */
void tavoTrack_growVarRows(TavoTrack* track, int frame, int rows, bool zero);
/** Sets a frame's row count, on a track that has them. Rows that come into use or leave it become zero:
    statistics, processing and scripts read whole matrices. */
void tavoTrack_setVarRows(TavoTrack* track, int frame, int rows);

// Editing. Each raises its change flag and notes the range.

/**
    Answers the new size. Frames that come back to sight keep what they held, but stand no earlier than those
    before them.
*/
int tavoTrack_setSize(TavoTrack* track, int n);
/** Opens empty frames at the end and answers how many. */
int tavoTrack_appendFrames(TavoTrack* track, int n);
/** Opens empty frames at `at` and answers how many. The time tags behind them get the shift added. */
int tavoTrack_insertFrames(TavoTrack* track, int at, int n, double timeShift);
/** Answers how many frames went. The time tags behind them get the shift added. */
int tavoTrack_removeFrames(TavoTrack* track, int at, int n, double timeShift);
/** Removes every frame whose time tag is that of the frame before it. */
int tavoTrack_removeRepeatedTimes(TavoTrack* track);
int tavoTrack_clear(TavoTrack* track);

/**
    Writes n frames behind the last one, from `stride` floats a frame (below 0: as many as a frame has).
    Shorter frames are filled up with zeros; row counts follow the values. `accumulate` adds to what is there.
    A full ring drops its oldest frames, any other full track takes nothing. Real-time safe for tracks without
    a registered extra type.
*/
void tavoTrack_writeFrames(TavoTrack* track, const double* timeTags, const float* values, int stride, int n,
                           bool accumulate);

// The frames of a track: finding, inserting, removing and writing them.
//
// Frame 0 is the oldest frame. On a ring that has wrapped, it lives at the ring head, and the next frames
// follow it around the end of the storage. The tail behind them still holds the frames that the ring has just
// dropped: a reader on another thread that has just calculated a frame's place finds it intact while the
// writer moves on. Operations that insert or remove frames inside a track first rotate the storage so that
// the oldest frame comes first.
//
// Appending and writing change the pending size only; a commit (listeners.h) shows the new frames to readers.
// Nothing here commits. When there isn't room for all frames, fewer are added.
#pragma once

#include "core/track/record.h"

/** The storage index of frame `i`. */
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

/** Rotates the storage of a ring so that the oldest frame comes first. */
void tavoTrack_linearizeRing(TavoTrack* track);
/** Rotates the storage in the same way before an edit. Frames without time tags keep their times. */
void tavoTrack_unwrapRing(TavoTrack* track);
int tavoTrack_getRingHead(const TavoTrack* track);
double tavoTrack_getRingOffset(const TavoTrack* track);

/** The index of an existing frame: a negative one counts from the end, and one beyond the track means the
    nearest frame. */
int tavoTrack_clampIndex(const TavoTrack* track, int i);
/** The index of a frame, where a negative one counts from the end. -1 when there is no such frame. */
int tavoTrack_wrapIndex(const TavoTrack* track, int i);

/** Raises a frame's row count to at least `rows`. With `zero` the added rows are set to 0. */
void tavoTrack_growVarRows(TavoTrack* track, int frame, int rows, bool zero);
/** Sets a frame's row count, on a track that has row counts. Added and dropped rows are set to 0, since
    statistics, processing and scripts read whole matrices. */
void tavoTrack_setVarRows(TavoTrack* track, int frame, int rows);

// Editing. Each function notes which frames it changed, for the next commit.

/** Changes the number of frames and answers the new one. Frames that are added keep what their storage held,
    except time tags that are earlier than those before them. */
int tavoTrack_setSize(TavoTrack* track, int n);
/** Adds empty frames at the end and answers how many. */
int tavoTrack_appendFrames(TavoTrack* track, int n);
/** Inserts empty frames at `at` and answers how many. The time tags behind them get the shift added. */
int tavoTrack_insertFrames(TavoTrack* track, int at, int n, double timeShift);
/** Removes frames and answers how many. The time tags behind them get the shift added. */
int tavoTrack_removeFrames(TavoTrack* track, int at, int n, double timeShift);
/** Removes every frame whose time tag is that of the frame before it. */
int tavoTrack_removeRepeatedTimes(TavoTrack* track);
int tavoTrack_clear(TavoTrack* track);

/** Appends n frames. `values` holds `stride` floats for each; below 0 means as many as the track's frames
    have. Shorter frames are filled up with zeros, and row counts follow the values. A full ring drops its
    oldest frames; with `accumulate` it adds the values to those of the places that it overwrites. Any other
    full track takes nothing. Real-time safe for tracks without a registered extra type. */
void tavoTrack_writeFrames(TavoTrack* track, const double* timeTags, const float* values, int stride, int n,
                           bool accumulate);

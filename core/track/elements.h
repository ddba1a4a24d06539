// Single numbers of a track. The frame, row and column must exist. Code that goes over many numbers of a frame takes
// its array from `tavoTrack_frameValues`.
#pragma once

#include "core/track/frames.h"
#include "core/track/listeners.h"

inline void tavoTrack_setElement(TavoTrack* track, int frame, int row, int col, float value)
{
    if (track->data) tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col] = value;
    tavoTrack_setChangedFlags(track, TavoTrackDataChanged);
}

/** 0 on a track without matrix data, and for a frame behind the end of one that is no ring. */
inline float tavoTrack_getElement(const TavoTrack* track, int frame, int row, int col)
{
    if (!track->data || (track->ringTail < 1 && frame >= track->size)) return 0.f;
    return tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col];
}

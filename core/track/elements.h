// Reading and writing single numbers of a track. The frame, row and column must exist. Loops over many
// numbers of a frame should use the array that `tavoTrack_frameValues` answers.
#pragma once

#include "core/track/frames.h"
#include "core/track/listeners.h"

inline void tavoTrack_setElement(TavoTrack* track, int frame, int row, int col, float value)
{
    if (track->data) tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col] = value;
    tavoTrack_setChangedFlags(track, TavoTrackDataChanged);
}

/** The number. 0 on a track without matrix data, and behind the last frame of a track that isn't a ring. */
inline float tavoTrack_getElement(const TavoTrack* track, int frame, int row, int col)
{
    if (!track->data || (track->ringTail < 1 && frame >= track->size)) return 0.f;
    return tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col];
}

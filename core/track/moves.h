// Copying and moving frames within one track.
//
// Ranges are cut to the frames that exist, and each function answers how many frames it copied or moved. The
// caller notes the change and commits it (listeners.h).
#pragma once

#include "core/track/record.h"

/** Copies n frames over the frames at `to`. The time tags of the copies get the shift added. */
int tavoTrack_copyFrames(TavoTrack* track, int to, int from, int n, double timeShift);
int tavoTrack_copyFrame(TavoTrack* track, int to, int from);

/** Moves n frames over the frames at `to` and blanks the places that they leave. Their time tags get the
    shift added, but stay between those of the new neighbours. */
int tavoTrack_moveFrames(TavoTrack* track, int to, int from, int n, double timeShift);
/** Moves frames in the same way by storage index, for a track that isn't a wrapped ring. `end` is the number
    of frames. */
void tavoTrack_moveFramesRaw(TavoTrack* track, int to, int from, int n, int end, double timeShift);

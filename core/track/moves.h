// Copying and moving frames within one track.
//
// Ranges count as far as they lie in the frames that are written, so the answers may be smaller than n. No change
// flag is raised and nothing is committed: the caller does both (listeners.h).
#pragma once

#include "core/track/record.h"

/** Copies n frames over others. The copies' time tags get the shift added. */
int tavoTrack_copyFrames(TavoTrack* track, int to, int from, int n, double timeShift);
int tavoTrack_copyFrame(TavoTrack* track, int to, int from);

/** Moves n frames over others and empties the places that they leave. Shifted time tags stay between those of
    their new neighbours. */
int tavoTrack_moveFrames(TavoTrack* track, int to, int from, int n, double timeShift);
/** The same in storage, for a track that is no wrapped ring. `end` is where its frames end. */
void tavoTrack_moveFramesRaw(TavoTrack* track, int to, int from, int n, int end, double timeShift);

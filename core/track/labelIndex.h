// The label index: finding a frame of a label track by its label, without a walk over all frames.
//
// The index is off until a caller enables it. It holds the labels as of the track's last commit: the first
// search after a commit rebuilds it. So code that writes frames needn't know of it, and a track without an
// index has no cost. Callers hold the container lock, at least for reading.
#pragma once

#include "core/track/record.h"

void tavoTrack_enableLabelIndex(TavoTrack* track, bool on);

/** The first frame with a label, or -1 when there is none or the index is off. `unique` (may be NULL) becomes
    1 when no other frame has the label, else 0. */
int tavoTrack_findLabel(const TavoTrack* track, t_symbol* label, int* unique);

/** Rebuilds the index, for a caller that has changed labels and not committed yet. */
void tavoTrack_rebuildLabelIndex(TavoTrack* track);

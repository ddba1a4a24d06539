// The label index: finding a frame of a label track by its label, without a walk over all frames.
//
// It is off until somebody asks for it. The index shows the labels as of the track's last commit, as readers see
// frames in general: the first search after a commit makes it anew. So nothing that writes frames knows of it, and
// a track without it pays nothing. Callers hold the container lock, for reading at least.
#pragma once

#include "core/track/record.h"

void tavoTrack_enableLabelIndex(TavoTrack* track, bool on);

/** The first frame with a label. -1 when there is none, or the index is off. `unique` (may be NULL) tells whether it
    is the only one. */
int tavoTrack_findLabel(const TavoTrack* track, t_symbol* label, int* unique);

/** Makes the index anew, for a caller that has changed labels and not committed yet. */
void tavoTrack_rebuildLabelIndex(TavoTrack* track);

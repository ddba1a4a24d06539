// The info list and the label index of a track.
//
// The info list holds whatever a file, a recorder or a user says about a track, in the order in which it was
// said. Its functions take the info lock, so any thread may call them.
//
// The label index finds a frame by its label. A label that stands once is stored with its frame f, one that
// stands more often with -f of its first frame; for frame 0, which has no negative, the lowest 32-bit number
// stands. Frame numbers are those of the time when the index was built or a label entered.
#pragma once

#include "core/track/record.h"

/** Sets an entry, or removes it when there is no value. */
void tavoTrack_setInfo(TavoTrack* track, t_symbol* key, const t_atom* value);
/** Changes the entry at a position: its key, its value, or removes it when there is no value. */
void tavoTrack_setInfoAt(TavoTrack* track, int position, t_symbol* key, const t_atom* value);
void tavoTrack_clearInfo(TavoTrack* track);
void tavoTrack_copyInfo(TavoTrack* dst, const TavoTrack* src);

// 1 when the entry exists and has the kind asked for; numbers are converted. Otherwise nothing is written.
int tavoTrack_getInfo(const TavoTrack* track, t_symbol* key, t_atom* value);
int tavoTrack_getInfoAt(const TavoTrack* track, int position, t_symbol** key, t_atom* value);
int tavoTrack_getInfoLong(const TavoTrack* track, t_symbol* key, int32_t* value);
int tavoTrack_getInfoFloat(const TavoTrack* track, t_symbol* key, double* value);
int tavoTrack_getInfoSym(const TavoTrack* track, t_symbol* key, t_symbol** value);

/** Sets the label of a frame of a label track. Raises no flag. */
void tavoTrack_setLabel(TavoTrack* track, int frame, t_symbol* label);

void tavoTrack_enableLabelIndex(TavoTrack* track, bool on);
void tavoTrack_rebuildLabelIndex(TavoTrack* track);
/** The first frame with a label, or -1. `unique` (or NULL) tells whether it is the only one. */
int tavoTrack_findLabel(const TavoTrack* track, t_symbol* label, int* unique);

// For who holds the index lock already, or the only reference to the track.
void tavoTrack_setLabelIndexOn(TavoTrack* track, bool on);
void tavoTrack_buildLabelIndex(TavoTrack* track);
void tavoTrack_indexLabel(TavoTrack* track, t_symbol* label, int frame);
void tavoTrack_unindexLabel(TavoTrack* track, t_symbol* label);

// The info list of a track, and the labels of its frames.
//
// The info list holds whatever a file, a recorder or a user says about a track, in the order in which it was
// said. Its functions take the info lock, so any thread may call them.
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

/** Whether an empty track's frames may still be in the sound file that its info list names. */
bool tavoTrack_mayWaitForFile(const TavoTrack* track);

/** Sets the label of a frame of a label track. Raises no flag. */
void tavoTrack_setLabel(TavoTrack* track, int frame, t_symbol* label);

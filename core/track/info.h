// The info list of a track, and the labels of its frames.
//
// The info list holds entries of a key and a value that a file, a recorder or a user added to a track, in
// that order. Its functions take the info lock, so any thread may call them.
#pragma once

#include "core/track/record.h"

/** Sets the entry of a key, or removes it when `value` is NULL. */
void tavoTrack_setInfo(TavoTrack* track, t_symbol* key, const t_atom* value);
/** Changes the value of the entry at a position, and its key unless `key` is NULL. Removes the entry when
    `value` is NULL. */
void tavoTrack_setInfoAt(TavoTrack* track, int position, t_symbol* key, const t_atom* value);
void tavoTrack_clearInfo(TavoTrack* track);
void tavoTrack_copyInfo(TavoTrack* dst, const TavoTrack* src);

// Getters answer 1 when the entry exists and has the type asked for, else 0 and leave the output alone.
// Integers and floats are converted to each other. They answer an int since clients call them through
// function pointers.
int tavoTrack_getInfo(const TavoTrack* track, t_symbol* key, t_atom* value);
int tavoTrack_getInfoAt(const TavoTrack* track, int position, t_symbol** key, t_atom* value);
int tavoTrack_getInfoLong(const TavoTrack* track, t_symbol* key, int32_t* value);
int tavoTrack_getInfoFloat(const TavoTrack* track, t_symbol* key, double* value);
int tavoTrack_getInfoSym(const TavoTrack* track, t_symbol* key, t_symbol** value);

/** Whether an empty track's frames may still be in the sound file that its info list names. */
bool tavoTrack_mayWaitForFile(const TavoTrack* track);
/** Whether the track has the info entry "ExternalFile", which says that its frames are in a sound file. The
    track may have been edited since. */
bool tavoTrack_isMarkedExternal(const TavoTrack* track);
/** Whether the track has the entry "ExternalFile" and no frames: they are still to be read from its sound
    file. */
bool tavoTrack_isReference(const TavoTrack* track);
/** Whether the track has frames, or they are still to be read from its sound file. */
bool tavoTrack_hasContent(const TavoTrack* track);

/** Sets the label of a frame. Does nothing on a track without labels. The caller notes the change. */
void tavoTrack_setLabel(TavoTrack* track, int frame, t_symbol* label);

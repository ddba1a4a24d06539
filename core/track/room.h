// The room of a track, and frames that had none.
//
// These are notes in the track's `auxTable`, which go on to any track that takes its place.
#pragma once

#include "core/track/record.h"

/** The capacity that was asked for. A track that stores nothing has no capacity of its own, but may get values
    later. */
int tavoTrack_getRoom(const TavoTrack* track);
/** Notes that capacity, after the track was made or has taken the place of another one. */
void tavoTrack_keepRoom(TavoTrack* track, int capacity);

/** To be called before frames are appended to a track or inserted: notes those that it has no room for. */
void tavoTrack_noteLeftOut(TavoTrack* track, int64_t frames);
/** How many frames were left out since, for a warning. A full track is reported only once, until it has had
    room again: then this answers 0. */
int tavoTrack_takeLeftOut(TavoTrack* track);

// How many frames a track was made for, and how many were left out because it was full.
//
// Both are noted in the track's `auxTable`, which goes on to any track that takes its place.
#pragma once

#include "core/track/record.h"

/** The capacity that was asked for. A track that stores nothing has no capacity of its own, but may get values
    later. */
int tavoTrack_getRoom(const TavoTrack* track);
/** Notes the capacity that was asked for, after the track was made or has taken the place of another one. */
void tavoTrack_keepRoom(TavoTrack* track, int capacity);

/** To be called before frames are appended to a track or inserted: notes those that it has no room for. */
void tavoTrack_noteLeftOut(TavoTrack* track, int64_t frames);
/** How many frames were left out, for a warning. Then answers 0 until the track has had room again, so that a
    full track is reported only once. */
int tavoTrack_takeLeftOut(TavoTrack* track);

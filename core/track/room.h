// The capacity that a track was made for, and how many frames were left out because the track was full.
#pragma once

#include "core/track/record.h"

/** The capacity that was asked for. A track that stores nothing has no capacity of its own, but may get values
    later. */
inline int tavoTrack_getRoom(const TavoTrack* track)
{
    return track->capacity > 0 ? track->capacity : track->requestedCapacity;
}

/** To be called before frames are appended to a track or inserted: counts those that it has no room for. */
void tavoTrack_noteLeftOut(TavoTrack* track, int64_t frames);
/** How many frames were left out, for a warning. Then answers 0 until the track has had room again, so that a
    full track is reported only once. */
int tavoTrack_takeLeftOut(TavoTrack* track);
/** To be called when frames were removed, so that the track has room again. */
void tavoTrack_forgetLeftOut(TavoTrack* track);

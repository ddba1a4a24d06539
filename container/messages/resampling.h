// Tracks at another rate.
#pragma once

#include "container/data/maxTavo.h"

struct TavoTrack;

/** A retained copy of an untimed track at another rate, or NULL when there is nothing to do or it can't be
    done. */
TavoTrack* maxTavo_resampleTrack(const TavoTrack* track, double rate);
/** The same of a slot's track. With `lock` it takes the container lock for reading. */
TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock);

/** Whether another rate would change anything. Then only memory can be missing. */
bool maxTavo_canResample(const TavoTrack* track, double rate);

/** Puts such a copy into the track's slot; the caller tells the listeners. 1, 0 when there is nothing to do, or
    -2 without memory. */
int maxTavo_resampleInPlace(MaxTavo* data, int buffer, int trackIndex, double rate);

// The tracks of a container at another rate.
#pragma once

#include "container/data/maxTavo.h"

struct TavoTrack;

/** A retained copy of a slot's track at another rate (core/track/resampled.h). With `lock` it takes the container
    lock for reading. */
TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock);

/** Puts such a copy into the track's slot; the caller tells the listeners. 1, 0 when there is nothing to do, or
    -2 without memory. */
int maxTavo_resampleInPlace(MaxTavo* data, int buffer, int trackIndex, double rate);

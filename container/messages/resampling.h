// Resampling tracks of a container.
#pragma once

#include "container/data/maxTavo.h"

#include <span>

struct TavoTrack;

/** A retained copy of a slot's track at another rate (core/track/resampled.h). With `lock` it takes the
    container lock for reading. */
TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock);

/** The sample rate that the atoms of the message "resample" ask for. Without atoms it is that of the audio
    engine. 0 when they aren't a valid rate. */
double maxTavo_readRate(std::span<const t_atom> atoms);

/** Replaces a track by a copy at another rate; an empty track just gets the rate. The caller notifies
    listeners. Answers 1, 0 when there is nothing to do, or -2 when out of memory. */
int maxTavo_resampleInPlace(MaxTavo* data, int buffer, int trackIndex, double rate);

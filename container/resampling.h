// Tracks at another rate, and names for existing tracks, as messages ask for them.
#pragma once

#include "container/context.h"
#include "core/trackAttrs.h"

struct TavoTrack;

/** A retained copy of an untimed track at another rate, or NULL when there is nothing to do or it can't be
    done. With `lock` it takes the container lock for reading. */
TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock);

/** Whether another rate would change anything. Then only memory can be missing. */
bool maxTavo_canResample(const TavoTrack* track, double rate);

/** Gives a track index the name of the set, if it has one; a name that another one has is refused with an
    error. The container is locked for writing. */
void maxTavo_renameTrackChecked(const TavoContext& context, TavoTrackAttrs* set, int trackIndex);

// Tracks at another rate.
#pragma once

#include "core/track/record.h"

/** Whether another rate would change anything. Then only memory can be missing. */
bool tavoTrack_canResample(const TavoTrack* track, double rate);

/** A retained copy of an untimed track at another rate, or NULL when there is nothing to do or it can't be
    done. */
TavoTrack* tavoTrack_newResampled(const TavoTrack* track, double rate);

// Making copies of tracks at another sample rate.
#pragma once

#include "core/track/record.h"

/** Whether the track can be resampled to this rate, and isn't at it already. If so, only a lack of memory can
    make tavoTrack_newResampled fail. */
bool tavoTrack_canResample(const TavoTrack* track, double rate);

/** A retained copy, at another rate, of a track without time tags. NULL when tavoTrack_canResample is false
    or memory runs out. */
TavoTrack* tavoTrack_newResampled(const TavoTrack* track, double rate);

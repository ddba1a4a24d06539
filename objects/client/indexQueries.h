// Finds the frame at a time, for `tavo.track` and scripts. Frames count from the oldest one.
#pragma once

#include "core/track/time.h"

#include <algorithm>

/** The last frame at or before the time, or the first one. */
inline int tavoTrackClient_getIndex(const TavoTrack* track, double time)
{
    return std::max(tavoTrack_getCurrentIndex(track, time, -1), 0);
}

/** The first frame at or after the time, or the last one. */
inline int tavoTrackClient_getNextIndex(const TavoTrack* track, double time)
{
    return std::min(tavoTrack_getNextIndex(track, time, -1), track->size - 1);
}

/** The index of the frame at a time, plus the fraction by which the time lies towards the next frame. */
inline float tavoTrackClient_getFloatIndex(const TavoTrack* track, double time)
{
    double fraction = 0.0;
    const int index = tavoTrack_getInterIndex(track, time, -1, &fraction);
    return float(index) + float(fraction);
}

// Resampling tracks of a container.

#include "container/messages/resampling.h"

#include "core/container/tracks.h"
#include "core/track/resampled.h"

TavoTrack* maxTavo_getResampledTrack(MaxTavo* data, int buffer, int trackIndex, double rate, bool lock)
{
    TavoContainer* container = &data->container;
    if (lock) tavoContainer_lockRead(container);
    TavoTrack* track = tavoTrack_newResampled(tavoContainer_getTrack(container, buffer, trackIndex), rate);
    if (lock) tavoContainer_unlock(container);
    return track;
}

int maxTavo_resampleInPlace(MaxTavo* data, int buffer, int trackIndex, double rate)
{
    TavoContainer* container = &data->container;
    TavoWriteGuard guard(container->lock);
    const TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track || !(rate > 0) || !tavoTrack_canResample(track, rate)) return 0;
    TavoTrack* resampled = maxTavo_getResampledTrack(data, buffer, trackIndex, rate, false);
    if (!resampled) return -2;
    tavoContainer_replaceTrack(container, buffer, trackIndex, resampled, TavoReplaceAlways);
    tavoTrack_release(resampled);
    return 1;
}

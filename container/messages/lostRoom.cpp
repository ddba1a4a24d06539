// Warns of frames that a track loses because it gets less room.

#include "container/messages/lostRoom.h"

#include "core/container/trackTitle.h"
#include "core/track/record.h"

void tavoContext_warnOfLostRoom(const TavoContext& context, const TavoTrack* track, int before)
{
    if (!track || track->size >= before || track->size < track->capacity) return;
    tavoContext_warn(context, "track %s has no room for %d of its %d frames (see maxsize)",
                     tavoContainer_getTrackTitle(track->owner, track->trackIndex).c_str(),
                     before - track->size, before);
}

TavoRoomWatch::TavoRoomWatch(const TavoTrack* track)
{
    if (!track) return;
    buffer = track->bufferIndex;
    trackIndex = track->trackIndex;
    frames = track->size;
}

void TavoRoomWatch::warn(const TavoContext& context) const
{
    if (frames < 1 || !context.data) return;
    TavoReadGuard guard(context.container()->lock);
    tavoContext_warnOfLostRoom(context, tavoContainer_getTrack(context.container(), buffer, trackIndex),
                               frames);
}

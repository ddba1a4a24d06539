// Warns of frames that a track loses because it gets less room.

#include "container/messages/lostRoom.h"

#include "core/container/trackTitle.h"
#include "core/track/gate.h"

void tavoContext_warnOfLostRoom(const TavoContext& context, const TavoTrack* track, int before)
{
    const int left = track ? tavoTrack_getShownSize(track) : before;
    if (left >= before || left < track->capacity) return;
    tavoContext_warn(context, "track %s has no room for %d of its %d frames (see maxsize)",
                     tavoContainer_getTrackTitle(track->owner, track->trackIndex).c_str(), before - left,
                     before);
}

TavoRoomWatch::TavoRoomWatch(const TavoTrack* track)
{
    if (!track) return;
    buffer = track->bufferIndex;
    trackIndex = track->trackIndex;
    frames = tavoTrack_getShownSize(track);
}

void TavoRoomWatch::warn(const TavoContext& context) const
{
    if (frames < 1 || !context.data) return;
    TavoReadGuard guard(context.container()->lock);
    tavoContext_warnOfLostRoom(context, tavoContainer_getTrack(context.container(), buffer, trackIndex),
                               frames);
}

// Warns the user when a track loses frames because its capacity was reduced.
//
// A change of the capacity replaces the record of the track by a new one. So the warning doesn't keep a
// pointer to the track: it looks up the track at the same buffer and track index after the change.
#pragma once

#include "container/messages/context.h"

/** Warns when the track has fewer frames than `before`, since it has no room for more. The container is
    locked. */
void tavoContext_warnOfLostRoom(const TavoContext& context, const TavoTrack* track, int before);

/** Warns of frames that are lost by a change that takes the container lock itself, such as setting an
    attribute: make the watch before the change and call `warn` after it. */
class TavoRoomWatch
{
public:
    /** A watch of no track (NULL) never warns. */
    explicit TavoRoomWatch(const TavoTrack* track);
    /** The context's data object must be that of the track. */
    void warn(const TavoContext& context) const;

private:
    int buffer = -1, trackIndex = -1, frames = 0;
};

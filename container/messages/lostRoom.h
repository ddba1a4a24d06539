// Warnings of frames that go because a track gets less room.
//
// A track with another room is a new record in the same slot, so the warning looks at the track that stands
// there after the change.
#pragma once

#include "container/messages/context.h"

/** Warns when the track has fewer frames than `before`, since it has no room for more. The container is
    locked. */
void tavoContext_warnOfLostRoom(const TavoContext& context, const TavoTrack* track, int before);

/** Does the same for a change that takes the lock itself, such as that of an attribute: make the watch before
    the change and call `warn` after it. */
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

// Finds a track again after its container has changed: where it was moved to, or the track that has replaced
// it in its place, as "maxsize" and "ring" do. A track that was removed stays lost, whatever stands there.
#pragma once

#include "objects/client/trackRef.h"

struct TavoContainer;

class TavoFollowedTrack
{
public:
    TavoFollowedTrack() = default;
    explicit TavoFollowedTrack(TavoTrack* track);

    /** Whether there is a track to be followed, even if it was removed. */
    explicit operator bool() const { return mark != 0; }
    /** The track as it is now, or NULL if it was removed. To be called after every change of the container,
        which must be locked. */
    TavoTrack* find(const TavoContainer* container);

private:
    TavoTrackRef track;
    int64_t mark = 0;
    int32_t bufferIndex = -1; // the track's last known place
    int32_t trackIndex = -1;
};

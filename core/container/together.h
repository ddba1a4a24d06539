// Edits of several tracks that belong together, such as cutting a span out of a buffer.
//
// A listener may write into another track of the same buffer at once: an engine with the priority "sync"
// writes its new result there. So no listener hears of the edit before all tracks are done.
#pragma once

#include "core/container/record.h"
#include "core/track/listeners.h"

#include <vector>

/** As long as it lives, the listeners of a buffer's tracks aren't called. When it ends, they hear of all tracks
    that have changed. The caller holds the container lock for writing. */
class TavoEditedTogether
{
public:
    TavoEditedTogether(TavoContainer* container, int buffer) : container(container), buffer(buffer)
    {
        for (int t = 0; t < container->numTracks; t++) {
            TavoTrack* track = tavoContainer_getTrack(container, buffer, t);
            if (track->silent) continue; // the user wants it so
            track->silent = 1;
            before.push_back({t, track, track->commits});
        }
    }
    ~TavoEditedTogether()
    {
        for (const Before& b : before) trackOf(b)->silent = 0;
        for (const Before& b : before)
            if (TavoTrack* track = trackOf(b); track != b.track || track->commits != b.commits)
                tavoTrack_changed(track);
    }
    TavoEditedTogether(const TavoEditedTogether&) = delete;
    TavoEditedTogether& operator=(const TavoEditedTogether&) = delete;

private:
    struct Before
    {
        int trackIndex;
        const TavoTrack* track;
        uint32_t commits;
    };
    /** A track that had to grow has been replaced by a larger one. */
    TavoTrack* trackOf(const Before& b) const
    {
        return tavoContainer_getTrack(container, buffer, b.trackIndex);
    }

    TavoContainer* container;
    int buffer;
    std::vector<Before> before;
};

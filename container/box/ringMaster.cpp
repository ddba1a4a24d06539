// The ring master of a box: a ring track that trims the time-tagged tracks of the same buffer. When the ring
// has dropped frames, these tracks lose their frames up to the same time, too. A track with only one such frame
// keeps it for the moment.
//
// tavoObj_trackChanged notices new frames in the ring, on the thread that records. The trimming happens here,
// on the main thread, once for any number of frames.

#include "container/box/tavoObj.h"
#include "container/messages/addressedTracks.h"
#include "core/container/listeners.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <max/time.h>

#include <string>
#include <utility>

void tavoObj_findRingMaster(TavoObj* x)
{
    if (!x->ringMasterName) return;
    TavoContainer* container = tavoObj_container(x);
    TavoReadGuard guard(container->lock);
    x->ringMasterIndex = tavoContainer_getTrackIndex(container, x->ringMasterName);
}

namespace {

/** Warns when the track that was set as ring master doesn't exist or isn't a ring. While the container has no
    tracks, the ring may still come. */
void warnOfMissingRing(TavoObj* x)
{
    const t_symbol* name = x->ringMasterName;
    const int index = x->ringMasterIndex;
    if (index < 0 && !name) return;
    {
        TavoContainer* container = tavoObj_container(x);
        TavoReadGuard guard(container->lock);
        const TavoTrack* track = tavoContainer_getTrack(container, tavoObj_bufferIndex(x), index);
        if (container->numTracks < 1 || (track && track->ringTail > 0)) return;
    }
    const std::string which = name ? name->s_name : std::to_string(index) + " (counted from 0)";
    tavoContext_warn(tavoObj_context(x), "ringmaster: there is no ring track %s", which.c_str());
}

}

void tavoObj_followRingMaster(TavoObj* x)
{
    tavoObj_findRingMaster(x);
    if (std::exchange(x->ringMasterUnchecked, false)) warnOfMissingRing(x);
    const int index = x->ringMasterIndex;
    if (index < 0) return;
    double time = 0;
    tavoContainer_forEachTrack(tavoObj_container(x), tavoObj_bufferIndex(x), index,
                               [&](TavoTrack* track, int, int) { time = tavoTrack_getRingOffset(track); });
    if (time != 0) tavoObj_trimToRingMaster(x, time);
}

void tavoObj_trimToRingMaster(TavoObj* x, double time)
{
    TavoContainer* container = tavoObj_container(x);
    const int buffer = tavoObj_bufferIndex(x);
    const int master = x->ringMasterIndex;
    std::vector<int> visited;
    tavoContainer_forEachTrack(container, buffer, -1, [&](TavoTrack* track, int, int trackIndex) {
        if (trackIndex == master) return;
        visited.push_back(trackIndex);
        const int last = track->timeTags ? tavoTrack_getCurrentIndex(track, time, -1) : -1;
        if (last < 1) return;
        tavoTrack_removeFrames(track, 0, last + 1, 0);
        tavoTrack_changedWithFlags(track, TavoTrackTrimmed);
    });
    for (const int trackIndex : visited) tavoContainer_notify(container, TavoTrackPurged, buffer, trackIndex);
}

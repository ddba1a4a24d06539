// Counts the frames that found no room in a full track. Once the user was warned, the count is `told` until
// the track has room again.

#include "core/track/room.h"

#include "core/support/atomValues.h"

#include <algorithm>

namespace {

constexpr int32_t told = -1;

}

void tavoTrack_noteLeftOut(TavoTrack* track, int64_t frames)
{
    if (track->ringTail > 0) return; // a ring drops its oldest frames instead
    const int64_t room = int64_t(track->capacity) - track->pendingSize;
    if (room > 0) tavoTrack_forgetLeftOut(track);
    if (frames > room && track->leftOut != told)
        track->leftOut = tavoInt_fromNumber(double(track->leftOut + frames - room));
}

int tavoTrack_takeLeftOut(TavoTrack* track)
{
    return track->leftOut > 0 ? track->leftOut.exchange(told) : 0;
}

void tavoTrack_forgetLeftOut(TavoTrack* track)
{
    track->leftOut = 0;
}

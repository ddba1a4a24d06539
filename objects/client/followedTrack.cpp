// A followed track gets a number, which stands in its `auxTable`. When another track takes its place, the
// container moves that table to it. A track that merely stands there now has another number, or none.

#include "objects/client/followedTrack.h"

#include "core/container/record.h"

#include <max/atoms.h>

#include <atomic>

namespace {

t_atom markKey()
{
    static t_symbol* const name = gensym("followed");
    return tavoAtom_fromSym(name);
}

int64_t getMark(const TavoTrack* track)
{
    t_atom mark;
    TavoReadGuard guard(track->auxTableLock);
    return tavoHash_get(&track->auxTable, markKey(), &mark) ? atom_getlong(&mark) : 0;
}

/** All who follow a track share its number, so it stays there for good. */
int64_t giveMark(TavoTrack* track)
{
    static std::atomic<int64_t> last = 0;
    if (const int64_t mark = getMark(track)) return mark;
    TavoWriteGuard guard(track->auxTableLock);
    t_atom mark;
    if (!tavoHash_get(&track->auxTable, markKey(), &mark)) {
        mark = tavoAtom_fromLong(++last);
        tavoHash_put(&track->auxTable, markKey(), mark);
    }
    return atom_getlong(&mark);
}

}

TavoFollowedTrack::TavoFollowedTrack(TavoTrack* followed) : track(followed)
{
    if (!followed) return;
    mark = giveMark(followed);
    bufferIndex = followed->bufferIndex;
    trackIndex = followed->trackIndex;
}

TavoTrack* TavoFollowedTrack::find(const TavoContainer* container)
{
    if (!track) return nullptr;
    if (track->owner != container) {
        TavoTrack* there = tavoContainer_getTrack(container, bufferIndex, trackIndex);
        track = TavoTrackRef(there && getMark(there) == mark ? there : nullptr);
        if (!track) return nullptr;
    }
    bufferIndex = track->bufferIndex;
    trackIndex = track->trackIndex;
    return track.get();
}

// How a followed track is recognised: it gets a number, which is kept in its `auxTable`. When the track is
// replaced, for example by a larger copy, the container moves this table to the new track. A track that only
// has the same index now, because others were removed or moved, has another number, or none.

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

/** Answers the track's number, and gives it one first if necessary. The number is never removed, since
    several boxes may follow the track. */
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

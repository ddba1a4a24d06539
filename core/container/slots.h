// What the container's own files share: slots, their references, and the order of rows and columns.
//
// A slot that holds a track holds one reference on it, and the track knows its slot. Only the functions here
// write slots and names, so this is the place where both hold.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"

#include <algorithm>

inline TavoTrack*& tavoContainer_slot(const TavoContainer* container, int buffer, int trackIndex)
{
    return container->slots[int64_t(buffer) * container->numTracks + trackIndex];
}

/** Every change of the two counts goes through here, since some look at them without the lock. */
inline void tavoContainer_setCounts(TavoContainer* container, int buffers, int tracks)
{
    std::atomic_ref(container->numBuffers).store(buffers, std::memory_order_relaxed);
    std::atomic_ref(container->numTracks).store(tracks, std::memory_order_relaxed);
}

inline int tavoContainer_clampBuffer(const TavoContainer* container, int buffer)
{
    return std::max(0, std::min(buffer, container->numBuffers - 1));
}

inline bool tavoContainer_hasTrackIndex(const TavoContainer* container, int trackIndex)
{
    return trackIndex >= 0 && trackIndex < container->numTracks;
}

inline bool tavoContainer_hasBuffer(const TavoContainer* container, int buffer)
{
    return buffer >= 0 && buffer < container->numBuffers;
}

/** Makes a track that comes into a slot one of the container's. */
inline void tavoContainer_ownTrack(TavoContainer* container, TavoTrack* track)
{
    track->owner = container;
    track->arrival = ++container->arrivals;
}

/** Puts a track into an empty slot and retains it. What happened to the track before concerns no listener. */
void tavoContainer_linkTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

/** Empties a slot and hands its reference to the caller. */
TavoTrack* tavoContainer_unlinkTrack(TavoContainer* container, int buffer, int trackIndex);

/** Empties a slot and releases its track. */
void tavoContainer_dropTrack(TavoContainer* container, int buffer, int trackIndex);

/** Puts a track in place of another one, and moves the entries of the old track's `auxTable` to the new one. */
void tavoContainer_exchangeTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

// Turn a range of buffers or track indices so that `middle` comes first, with all that belongs to them.
void tavoContainer_rotateBuffers(TavoContainer* container, int first, int middle, int last);
void tavoContainer_rotateTracks(TavoContainer* container, int first, int middle, int last);

/** Takes an index out and puts it back at another place, for either of the two above. */
template <typename Rotate>
void tavoContainer_moveBy(Rotate rotate, TavoContainer* container, int from, int to)
{
    if (from < to) rotate(container, from, from + 1, to + 1);
    if (from > to) rotate(container, to, from, from + 1);
}

/** Without a test for others of the same name, as tavoContainer_putBufferName. */
void tavoContainer_putTrackName(TavoContainer* container, int trackIndex, t_symbol* name);

/** Frees the storage of a container without tracks; 0 buffers remain. */
void tavoContainer_freeStorage(TavoContainer* container);

// The slots of a container's matrix: putting tracks in and out, and reordering rows and columns. For the
// files in core/container only.
//
// A slot that holds a track holds one reference to it, and the track knows its slot. The functions here keep
// both true, so no other code writes slots or names.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"

#include <algorithm>

inline TavoTrack*& tavoContainer_slot(const TavoContainer* container, int buffer, int trackIndex)
{
    return container->slots[int64_t(buffer) * container->numTracks + trackIndex];
}

/** Sets the numbers of buffers and tracks. They are atomic, since some threads read them without the lock. */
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

/** Tells a track that comes into a slot which container it belongs to now. */
inline void tavoContainer_ownTrack(TavoContainer* container, TavoTrack* track)
{
    track->owner = container;
    track->arrival = ++container->arrivals;
}

/** Puts a track into an empty slot and retains it. Earlier changes of the track are not told to listeners. */
void tavoContainer_linkTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

/** Empties a slot and hands its reference to the caller. */
TavoTrack* tavoContainer_unlinkTrack(TavoContainer* container, int buffer, int trackIndex);

/** Empties a slot and releases its track. */
void tavoContainer_dropTrack(TavoContainer* container, int buffer, int trackIndex);

/** Puts a track in place of another one, and moves the entries of the old track's `auxTable` to the new
    one. */
void tavoContainer_exchangeTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

// Rotate the range [first, last) of buffers or track indices so that `middle` comes first, with their names
// and everything else that belongs to them.
void tavoContainer_rotateBuffers(TavoContainer* container, int first, int middle, int last);
void tavoContainer_rotateTracks(TavoContainer* container, int first, int middle, int last);

/** Moves one buffer or track index to another place. `rotate` is one of the two functions above. */
template <typename Rotate>
void tavoContainer_moveBy(Rotate rotate, TavoContainer* container, int from, int to)
{
    if (from < to) rotate(container, from, from + 1, to + 1);
    if (from > to) rotate(container, to, from, from + 1);
}

/** Names a track index even if another one has the same name, as tavoContainer_putBufferName does for
    buffers. */
void tavoContainer_putTrackName(TavoContainer* container, int trackIndex, t_symbol* name);

/** Frees the storage of a container whose tracks have been released. It has 0 buffers afterwards. */
void tavoContainer_freeStorage(TavoContainer* container);

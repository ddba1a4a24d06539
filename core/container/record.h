// The container of buffers and tracks.
//
// A matrix of tracks with one row per buffer and one column per track index, row by row: the track of buffer
// b and track index t stands at slot b * numTracks + t. A buffer is no record of its own, it is a row with a
// name and an info table; every buffer has the same track indices, and the name and column names of an index
// hold for all.
//
// After every operation that succeeds each slot holds a track that knows its container, buffer and track
// index, and of which the container holds one reference.
//
// No function here or in the other container files takes the container lock: whoever calls holds it, for
// writing to change the shape, names or tracks, for reading otherwise. The locks of buffer info and listeners
// are taken inside. Nor does any of them notify listeners: the caller does, after it has released the lock.
#pragma once

#include "core/support/hashArray.h"
#include "core/support/lock.h"
#include "core/support/symbolArray.h"

#include <cstdint>

struct TavoTrack;
struct TavoContainerListener;

/** What changes of a container answer when they have no index to answer. */
enum TavoResult : int
{
    TavoDone = 0,
    TavoFailed = -1,     // out of memory, or there is nothing to change
    TavoSlotFailed = -2, // no such slot, or no new track could be made for it
    TavoMergedPart = -2, // a merge (merge.h) was asked for a part of what was read
    TavoMisfit = -4      // the layouts of the tracks don't fit
};

struct TavoContainer
{
    TavoTrack** slots = nullptr;
    TavoSymbolArray bufferNames; // NULL: unnamed
    TavoSymbolArray trackNames;  // NULL: unnamed
    TavoSymbolArrayList colNames;
    int32_t numBuffers = 0; // at least 1 after the initialisation
    int32_t numTracks = 0;
    int32_t slotCapacity = 0;
    TavoContainerListener* listeners = nullptr;
    TavoRwLock listenerLock;
    mutable TavoRwLock lock;
    TavoHashTableArray bufferInfo;
    mutable TavoRwLock bufferInfoLock;

    // Where a name was last seen, so that naming thousands of buffers doesn't search them all each time.
    // Every name in use is a key; a place that no longer fits only costs a search.
    TavoHashTable bufferNamePlaces;
    TavoHashTable trackNamePlaces;

    int64_t arrivals = 0; // tracks that ever came into a slot, so that who follows them finds the new ones
};

/** Makes a container of raw memory: one empty, unnamed buffer and no track index. 0 when out of memory. */
bool tavoContainer_init(TavoContainer* container);
/** The same on the heap; NULL when out of memory. */
TavoContainer* tavoContainer_new();
/** Releases the tracks and all that the record owns. */
void tavoContainer_deinit(TavoContainer* container);
void tavoContainer_free(TavoContainer* container);

// The container lock, also for a scope by a guard on `lock`. All answer the container.
TavoContainer* tavoContainer_lockWrite(TavoContainer* container);
TavoContainer* tavoContainer_lockRead(TavoContainer* container);
/** NULL when the lock can't be had without waiting. */
TavoContainer* tavoContainer_tryLockRead(TavoContainer* container);
void tavoContainer_unlock(TavoContainer* container);

// Names. The setters answer the index, or -1 when it doesn't exist or another one has the name; NULL takes
// the name away. The getters answer NULL for an unnamed or unknown index, -1 for an unknown name.
int tavoContainer_setBufferName(TavoContainer* container, int buffer, t_symbol* name);
int tavoContainer_setTrackName(TavoContainer* container, int trackIndex, t_symbol* name);
t_symbol* tavoContainer_getBufferName(const TavoContainer* container, int buffer);
t_symbol* tavoContainer_getTrackName(const TavoContainer* container, int trackIndex);
int tavoContainer_getBufferIndex(const TavoContainer* container, t_symbol* name);
int tavoContainer_getTrackIndex(const TavoContainer* container, t_symbol* name);
/** For buffers that come from a file: they keep their name also where another one has it. */
void tavoContainer_putBufferName(TavoContainer* container, int buffer, t_symbol* name);

// Column names of a track index. The setters answer 1, or 0 when the track index or column doesn't exist or
// memory runs out.
bool tavoContainer_setTrackNumMxColNames(TavoContainer* container, int trackIndex, int n);
bool tavoContainer_setTrackMxColName(TavoContainer* container, int trackIndex, int column, t_symbol* name);
bool tavoContainer_setTrackMxColNames(TavoContainer* container, int trackIndex, t_symbol* const* names,
                                      int n);
/** Atoms that are no symbols leave their column unnamed. */
bool tavoContainer_setTrackMxColNamesFromAtoms(TavoContainer* container, int trackIndex, const t_atom* atoms,
                                               int n);
int tavoContainer_getTrackNumMxColNames(const TavoContainer* container, int trackIndex);
t_symbol* tavoContainer_getTrackMxColName(const TavoContainer* container, int trackIndex, int column);
/** -1 when no column has the name. */
int tavoContainer_getTrackMxColIndex(const TavoContainer* container, int trackIndex, t_symbol* name);
t_symbol** tavoContainer_getTrackMxColNames(const TavoContainer* container, int trackIndex);

/** The track of a slot, without a reference; NULL for an unknown track index. The buffer is clamped. */
TavoTrack* tavoContainer_getTrack(const TavoContainer* container, int buffer, int trackIndex);
TavoTrack* tavoContainer_getTrackByName(const TavoContainer* container, int buffer, t_symbol* name);
/** -1 when no slot holds the track. */
int tavoContainer_getTrackIndexOfTrack(const TavoContainer* container, const TavoTrack* track);
/** 0 when no slot holds the track. */
int tavoContainer_getBufferIndexOfTrack(const TavoContainer* container, const TavoTrack* track);
/** The track index of the name, or without a name the first unnamed one that fits the track; -1 when none. */
int tavoContainer_findTrackSlot(const TavoContainer* container, const TavoTrack* track, t_symbol* name);
/** When the last frame of any track of the buffer stands, in ms; never below 0. */
double tavoContainer_getBufferLastTime(const TavoContainer* container, int buffer);
/** 1 when no track holds a frame. */
bool tavoContainer_isEmpty(const TavoContainer* container);
/** 1 when the other container has the same track indices by layout; one without any fits every other. */
bool tavoContainer_isCompatible(const TavoContainer* container, const TavoContainer* other);

/** Puts a track (or NULL) into a fresh slot: what stood there isn't released. 0, or -2 outside the matrix. */
TavoResult tavoContainer_putTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

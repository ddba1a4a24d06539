// The container of buffers and tracks.
//
// It holds a matrix of tracks with a row for each buffer and a column for each track index, stored row by
// row: the track of buffer b and track index t stands at slot b * numTracks + t. A buffer has no record of
// its own: it is a row with a name and an info table. Every buffer has the same track indices, and the name
// and column names of a track index hold for all buffers.
//
// After every operation that succeeds each slot holds a track that knows its container, buffer and track
// index, and of which the container holds one reference.
//
// No function here or in the other container files takes the container lock: the caller holds it, for writing
// to change the shape, names or tracks, for reading otherwise. The locks of buffer info and listeners are
// taken inside. No function notifies listeners: the caller does, after it has released the container lock.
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

    // The index at which each name was last seen, so that naming thousands of buffers doesn't search them all
    // each time. Every name in use is a key. An index that is out of date only costs a search.
    TavoHashTable bufferNamePlaces;
    TavoHashTable trackNamePlaces;

    int64_t arrivals = 0; // how many tracks ever came into a slot: later arrivals have higher numbers
};

/** Makes a container in raw memory, with one empty, unnamed buffer and no track index. False when out of
    memory. */
bool tavoContainer_init(TavoContainer* container);
/** Makes such a container on the heap. NULL when out of memory. */
TavoContainer* tavoContainer_new();
/** Releases the tracks and everything else that the container owns, but not its own memory. */
void tavoContainer_deinit(TavoContainer* container);
void tavoContainer_free(TavoContainer* container);

// Taking and releasing the container lock. To hold it for a scope, use TavoReadGuard or TavoWriteGuard on
// `lock`. The functions that take it answer the container.
TavoContainer* tavoContainer_lockWrite(TavoContainer* container);
TavoContainer* tavoContainer_lockRead(TavoContainer* container);
/** NULL when the lock can't be had without waiting. */
TavoContainer* tavoContainer_tryLockRead(TavoContainer* container);
void tavoContainer_unlock(TavoContainer* container);

// Names of buffers and track indices. The setters answer the index, or -1 when there is no such index or
// another one has the name; NULL takes the name away. The getters answer NULL for an unnamed or unknown
// index, and -1 for an unknown name.
int tavoContainer_setBufferName(TavoContainer* container, int buffer, t_symbol* name);
int tavoContainer_setTrackName(TavoContainer* container, int trackIndex, t_symbol* name);
t_symbol* tavoContainer_getBufferName(const TavoContainer* container, int buffer);
t_symbol* tavoContainer_getTrackName(const TavoContainer* container, int trackIndex);
int tavoContainer_getBufferIndex(const TavoContainer* container, t_symbol* name);
int tavoContainer_getTrackIndex(const TavoContainer* container, t_symbol* name);
/** Names a buffer that comes from a file: it keeps its name even if another buffer has the same. */
void tavoContainer_putBufferName(TavoContainer* container, int buffer, t_symbol* name);

// Column names of a track index. The setters answer false when the track index or column doesn't exist or
// memory runs out.
bool tavoContainer_setTrackNumMxColNames(TavoContainer* container, int trackIndex, int n);
bool tavoContainer_setTrackMxColName(TavoContainer* container, int trackIndex, int column, t_symbol* name);
bool tavoContainer_setTrackMxColNames(TavoContainer* container, int trackIndex, t_symbol* const* names,
                                      int n);
/** Columns whose atom isn't a symbol stay unnamed. */
bool tavoContainer_setTrackMxColNamesFromAtoms(TavoContainer* container, int trackIndex, const t_atom* atoms,
                                               int n);
int tavoContainer_getTrackNumMxColNames(const TavoContainer* container, int trackIndex);
t_symbol* tavoContainer_getTrackMxColName(const TavoContainer* container, int trackIndex, int column);
/** -1 when no column has the name. */
int tavoContainer_getTrackMxColIndex(const TavoContainer* container, int trackIndex, t_symbol* name);
t_symbol** tavoContainer_getTrackMxColNames(const TavoContainer* container, int trackIndex);

/** The track of a slot, which isn't retained. NULL for an unknown track index. A buffer index that is out of
    range means the nearest buffer. */
TavoTrack* tavoContainer_getTrack(const TavoContainer* container, int buffer, int trackIndex);
TavoTrack* tavoContainer_getTrackByName(const TavoContainer* container, int buffer, t_symbol* name);
/** -1 when no slot holds the track. */
int tavoContainer_getTrackIndexOfTrack(const TavoContainer* container, const TavoTrack* track);
/** 0 when no slot holds the track. */
int tavoContainer_getBufferIndexOfTrack(const TavoContainer* container, const TavoTrack* track);
/** The first track index whose tracks are of the same kind as `track`, or -1. */
int tavoContainer_getTrackIndexOfCompatible(const TavoContainer* container, const TavoTrack* track,
                                            bool unnamedOnly = false);
/** The track index with a name, or when `name` is NULL the first unnamed one whose tracks are of the same
    kind as `track`. -1 when there is none. */
int tavoContainer_findTrackSlot(const TavoContainer* container, const TavoTrack* track, t_symbol* name);
/** The latest time of a frame in any track of the buffer, in ms; at least 0. */
double tavoContainer_getBufferLastTime(const TavoContainer* container, int buffer);
/** Whether no track holds a frame. */
bool tavoContainer_isEmpty(const TavoContainer* container);
/** Whether both containers have tracks of the same kinds, paired as for a paste (paste.h). A container
    without tracks fits any other. */
bool tavoContainer_isCompatible(const TavoContainer* container, const TavoContainer* other);

/** Puts a track (or NULL) into an empty slot: a track that stands there wouldn't be released. TavoSlotFailed
    when there is no such slot. */
TavoResult tavoContainer_putTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track);

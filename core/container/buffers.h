// The buffers of a container: how many there are, their order, and the matrix beneath them.
//
// A new buffer is filled with empty tracks modelled on those of a buffer that exists, so that every buffer
// has every track index. There is always at least one buffer. An operation that runs out of memory leaves the
// container as it was. Callers hold the container lock for writing.
#pragma once

#include "core/container/record.h"

/** Makes room for a matrix of this shape. False when out of memory. */
bool tavoContainer_reserve(TavoContainer* container, int buffers, int tracks);

/** Gives the matrix a new shape, or answers TavoFailed when out of memory. New slots are NULL until the
    caller fills them. Slots that go must be empty: the caller releases their tracks before. */
TavoResult tavoContainer_resize(TavoContainer* container, int buffers, int tracks);

/** Adds or removes buffers at the end until there are n, and answers how many there are: fewer than n when
    out of memory. With n below 1 the container is cleared, which leaves one buffer. */
int tavoContainer_setNumBuffers(TavoContainer* container, int n);

/** Leaves one empty, unnamed buffer without track indices. */
void tavoContainer_clear(TavoContainer* container);

/** Appends a buffer and answers its index, or -1 when out of memory. The buffer stays unnamed when another
    buffer has the name. */
int tavoContainer_addBuffer(TavoContainer* container, t_symbol* name);

/** Answers the buffer into which an importer writes: the first buffer of a container that was never filled,
    else a new buffer. -1 when out of memory. */
int tavoContainer_appendBufferUnlessEmpty(TavoContainer* container);
/** Answers the buffer for an importer that writes a single track: the only buffer, as long as it is unnamed
    and no track has the name, else a new buffer. -1 when out of memory. */
int tavoContainer_appendBufferForTrack(TavoContainer* container, t_symbol* trackName);

/** Inserts a buffer and answers its index, or -1 when out of memory. An index that no buffer has appends it.
    With `defaultCapacity` its tracks get the default size, else that of the buffer before it. */
int tavoContainer_insertBuffer(TavoContainer* container, int index, t_symbol* name, int defaultCapacity);

// Moving, copying and removing: an index that no buffer has means the last buffer. Each answers the index of
// the buffer that was moved, copied or removed.

/** Moves a buffer to another index; the buffers between the two move by one. */
int tavoContainer_moveBuffer(TavoContainer* container, int from, int to);
/** Replaces the tracks of buffer `to` by copies of those of buffer `from`. Buffer names and info stay. -1
    when nothing was copied. */
int tavoContainer_copyBuffer(TavoContainer* container, int from, int to);
/** Removes a buffer. When it is the only one, the container is cleared instead. */
int tavoContainer_removeBuffer(TavoContainer* container, int index);

/** Removes the frames of all tracks of the buffer. */
void tavoContainer_clearBuffer(TavoContainer* container, int buffer);

// The counts, for callers that may not hold the container lock. Another thread may change them right after.
int tavoContainer_peekNumBuffers(TavoContainer* container);
int tavoContainer_peekNumTracks(TavoContainer* container);

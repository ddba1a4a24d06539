// The buffers of a container: how many there are, their order, and the matrix beneath them.
//
// A new buffer is filled with empty tracks modelled on those of a buffer that exists, so that every buffer
// has every track index. There is always at least one buffer. An operation that runs out of memory leaves the
// container as it was. Callers hold the container lock for writing.
#pragma once

#include "core/container/record.h"

/** Makes room for a matrix of this shape; 0 when out of memory, else 1. */
bool tavoContainer_reserve(TavoContainer* container, int buffers, int tracks);

/** Gives the matrix a new shape; 0, or -1 when out of memory. New slots are NULL until the caller fills them,
    and the caller has released the tracks of the slots that go. */
TavoResult tavoContainer_resize(TavoContainer* container, int buffers, int tracks);

/** Answers the number of buffers that there are now. 0 or less clears the container. */
int tavoContainer_setNumBuffers(TavoContainer* container, int n);

/** Leaves one empty, unnamed buffer without track indices. */
void tavoContainer_clear(TavoContainer* container);

/** Appends a buffer and answers its index, or -1 when out of memory. A name that is taken is not given
    again. */
int tavoContainer_addBuffer(TavoContainer* container, t_symbol* name);

/** The buffer into which an importer writes: a fresh container's first one, else a new one; -1 on failure. */
int tavoContainer_appendBufferUnlessEmpty(TavoContainer* container);
/** The same for an importer of one track: the first buffer will do as long as it has no track of that
    name. */
int tavoContainer_appendBufferForTrack(TavoContainer* container, t_symbol* trackName);

/** Inserts a buffer, or appends it when the index is no buffer's; answers its index, or -1 when out of
    memory. */
int tavoContainer_insertBuffer(TavoContainer* container, int index, t_symbol* name, int defaultCapacity);

// In these an index that is no buffer's means the last buffer.
int tavoContainer_moveBuffer(TavoContainer* container, int from, int to);
/** Replaces the tracks of one buffer by copies of another's; names and info stay. -1 when nothing was
    copied. */
int tavoContainer_copyBuffer(TavoContainer* container, int from, int to);
/** The only buffer is cleared instead. */
int tavoContainer_removeBuffer(TavoContainer* container, int index);

/** Removes the frames of all tracks of the buffer. */
void tavoContainer_clearBuffer(TavoContainer* container, int buffer);

// The counts for who holds no lock, or doesn't know. Another thread may have changed them the moment after.
int tavoContainer_peekNumBuffers(TavoContainer* container);
int tavoContainer_peekNumTracks(TavoContainer* container);

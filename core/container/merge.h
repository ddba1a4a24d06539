// Merging a container that was just read into another one.
//
// A reader fills a container of its own, so that a file that can't be read changes nothing. Merging moves its
// tracks over; the read container is then only good for being freed. Callers hold the container lock for
// writing.
//
// Results: 0 success, -1 out of memory, -4 layouts that don't fit; -2 where only part of what was read is
// wanted.
#pragma once

#include "core/container/record.h"

/** Merges by buffer, by track index or as a whole: an index below 0 means all. */
TavoResult tavoContainer_merge(TavoContainer* container, TavoContainer* read, int buffer, int trackIndex,
                               int readBuffer, int readTrackIndex, int append, int perTrack);

/** Replaces everything. */
TavoResult tavoContainer_takeOver(TavoContainer* container, TavoContainer* read);

/** Adds the read buffers behind the others, their tracks to those of the same names when both have the same. */
int tavoContainer_appendBuffers(TavoContainer* container, int position, TavoContainer* read);

/** Puts a read buffer into one of the container: its tracks by name, with its name and info. */
TavoResult tavoContainer_mergeBuffer(TavoContainer* container, int buffer, TavoContainer* read,
                                     int readBuffer);

/** Puts the tracks of a read index in place of those of another one, or makes a last index of them (-1). */
TavoResult tavoContainer_mergeTrackColumn(TavoContainer* container, int trackIndex, TavoContainer* read,
                                          int readTrackIndex);

/** Adds the read track indices behind the others. By name, tracks that are known and fit are replaced, and a
    read buffer goes to the one of its name. */
TavoResult tavoContainer_appendTrackColumns(TavoContainer* container, int position, TavoContainer* read,
                                            int byName);

/** Puts the read track into the slot, or appends its frames to the slot's track. */
TavoResult tavoContainer_mergeTrack(TavoContainer* container, int buffer, int trackIndex, TavoContainer* read,
                                    int readBuffer, int readTrackIndex, int append);

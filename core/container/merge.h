// Merging a container that was just read from a file into another one.
//
// A reader fills a container of its own (`read` below), so that a file that can't be read changes nothing.
// Merging moves the tracks of `read` into `container`; after that, `read` can only be freed. Callers hold the
// lock of `container` for writing.
//
// "Track columns" are all tracks of one track index: a column in the matrix of buffers and tracks.
#pragma once

#include "core/container/record.h"

#include <vector>

/** What callers of a merge may want to know besides its result. */
struct TavoMergeNotes
{
    /** Names of read buffers, tracks and columns that were dropped, since another one has the name, or since
        what took the content keeps its own name. */
    std::vector<t_symbol*> leftOut{};
    std::vector<int> renamed{}; // track indices whose columns have other names now, also in other buffers
    int buffer = -1;            // after appending: the buffer of the container that took the last read buffer
};

/** Chooses the merge for a request to read a file. `buffer` and `trackIndex` say where it goes, `readBuffer`
    and `readTrackIndex` what is taken from the file; below 0 they mean all. With `append` the content is
    added to what is there, else it replaces it. With `perTrack` frames are appended to the tracks of the
    buffer, else buffers. Answers TavoMergedPart after taking a single track index of the file, and also when
    it should replace one track index in all buffers, which it doesn't do. */
TavoResult tavoContainer_merge(TavoContainer* container, TavoContainer* read, int buffer, int trackIndex,
                               int readBuffer, int readTrackIndex, int append, int perTrack,
                               TavoMergeNotes* notes = nullptr);

/** Replaces all buffers and tracks of the container by those of the read one. */
TavoResult tavoContainer_takeOver(TavoContainer* container, TavoContainer* read);

// Appending whole buffers or track indices. A read buffer goes to the buffer of the same name. Buffers
// without a namesake are paired in their order, as long as no frames are replaced; for all others new buffers
// are added. Buffers take over names and info entries that they don't have yet. `position` is ignored.

/** Appends buffers to a container with tracks of the same kinds (tavoContainer_pairTracks tells which belong
    together). A buffer that has frames stays as it is, even when a read one has its name. */
TavoResult tavoContainer_appendBuffers(TavoContainer* container, int position, TavoContainer* read,
                                       TavoMergeNotes* notes = nullptr);

/** Adds the read track indices behind those of the container. With `byName`, tracks whose name and kind the
    container has already are replaced instead. */
TavoResult tavoContainer_appendTrackColumns(TavoContainer* container, int position, TavoContainer* read,
                                            int byName, TavoMergeNotes* notes = nullptr);

/** Replaces the tracks of a track index by those of a read one. With `trackIndex` -1 they become a new last
    index. */
TavoResult tavoContainer_mergeTrackColumn(TavoContainer* container, int trackIndex, TavoContainer* read,
                                          int readTrackIndex, TavoMergeNotes* notes = nullptr);

/** Puts the tracks of a read buffer into a buffer of the container, in place of tracks of the same names, and
    gives the buffer the name and info of the read one. */
TavoResult tavoContainer_mergeBuffer(TavoContainer* container, int buffer, TavoContainer* read,
                                     int readBuffer, TavoMergeNotes* notes = nullptr);

/** Puts a read track into a slot of the container, or with `append` adds its frames to the track there. */
TavoResult tavoContainer_mergeTrack(TavoContainer* container, int buffer, int trackIndex, TavoContainer* read,
                                    int readBuffer, int readTrackIndex, int append,
                                    TavoMergeNotes* notes = nullptr);

/** Gives columns without a name the name that they have in a read track. If a column has different names in the
    two, no name changes, and the read names are added to `leftOut`, which may be NULL. */
void tavoContainer_nameColumns(TavoContainer* container, int trackIndex, const TavoContainer* read,
                               int readTrackIndex, std::vector<t_symbol*>* leftOut);

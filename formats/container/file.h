// Container files (".tavo"): a whole container, a buffer or a track index, saved and read back.
//
// Everything a container says of itself is in the file: buffers and tracks with their names, column names,
// layouts and info lists, and all frames. Three things are not: extra elements of registered types, track
// indices behind the thousandth, and that a track was a ring; a ring comes back as a plain track with its
// frames in order.
//
// Buffer and track indices count from 0; below 0 means all, one too large the last. Results are those of
// fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

/**
    Writes to a new file that takes the old one's place when it is complete: after a failure the old file is
    as it was. Of the options it knows the range of frames, for tracks without time tags. The caller holds the
    container lock for reading.
*/
int tavoSdif_writeContainer(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                            const TavoFileOptions* options);

/** Reads the file into a container of its own and merges that into the target, as tavoContainer_merge does.
    The options may be NULL. */
int tavoSdif_readContainer(TavoFileTarget& target, const char* path, const TavoReadOptions* options);

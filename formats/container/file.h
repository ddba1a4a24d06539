// Container files (".tavo"): a whole container, a buffer or a track index, saved and read back.
//
// A file holds the names of buffers and tracks, column names, layouts, info lists and all frames. Extra
// elements of registered types are saved as texts, if the type has them. Two things are not saved: track
// indices from 1000 on, and that a track was a ring. A ring track is read back as a plain track with its
// frames in order.
//
// Buffer and track indices count from 0; below 0 means all of them, and an index that is too large the last
// one. Results are those of fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

/**
    Writes a new file, which replaces the old one when it is complete. After a failure the old file is
    unchanged. Of the options, only the range of frames is used, and only for tracks without time tags. The
    caller holds the container lock for reading.
*/
int tavoSdif_writeContainer(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                            const TavoFileOptions* options);

/** Reads the file into a new container and merges it into the target, as tavoContainer_merge does. The
    options may be NULL. */
int tavoSdif_readContainer(TavoFileTarget& target, const char* path, const TavoReadOptions* options);

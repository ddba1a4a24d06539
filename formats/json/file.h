// Reads and writes JSON files (".json"): a container's tree (tree/tree.h) as text that other programs can
// read.
//
// The top object's member "format" is "tavojson1". JSON can't express NaN or infinity. NaN is written as null
// and read back as 0. An infinite value in a frame is written as 1e100, which no float can hold, and so is
// read back as infinite. Results are those of fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

constexpr const char* tavoJson_format = "tavojson1";

/** An index below 0 means all of them, and an index that is too large the last one. The caller holds the
    container lock for reading. */
int tavoJson_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoFileOptions& options);

/**
    Reads the file, or the part of it that the options choose, into a container. If the target is a buffer,
    reads the file's buffer of the same number, and if it is a track, the file's first track. When appending,
    the target's indices are ignored: buffers and tracks are appended to those of the same names.
*/
int tavoJson_read(TavoFileTarget& target, const char* path, const TavoReadOptions& options = {});

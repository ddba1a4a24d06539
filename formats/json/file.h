// JSON files (".json"): a container's tree (tree/tree.h) as text that other programs can read.
//
// The top object's member "format" is "tavojson1". JSON has no words for infinite values and for what is no
// number: they are written as null and come back as 0. Results are those of fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

constexpr const char* tavoJson_format = "tavojson1";

/** An index below 0 means all, one too large the last. The caller holds the container lock for reading. */
int tavoJson_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoFileOptions& options);

/**
    Reads everything; or into a buffer what the file has for that buffer; or into a track the file's first
    one. Appending goes by the names of buffers and tracks, and not by the target's indices.
*/
int tavoJson_read(TavoFileTarget& target, const char* path);

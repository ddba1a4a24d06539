// Reads the tables at the beginning of a container file and makes the buffers and tracks that they describe.
// The frames are read afterwards.
//
// The file may be damaged, so the numbers in its tables are only taken as upper limits. They never decide how
// much memory is allocated and filled.
#pragma once

#include "core/container/record.h"
#include "formats/fileStatus.h"
#include "sdif/sdif.h"

/** Gives an empty container its buffers, names and info lists, and a track for every buffer and track index.
    `numFrames` becomes the number of frames that the tables promise. The result is TavoFileReadWrite when the
    first table isn't that of a container, and TavoFileNoContent when no table describes a track. */
TavoFileStatus tavoContainerFile_readTables(SdifFile* file, TavoContainer* container, t_symbol* fileName,
                                            int64_t& numFrames);

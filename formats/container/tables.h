// The tables of a container file, from which a container is made before the frames come.
//
// Numbers in them may be anything. They are limits for what comes, never for what is allocated and filled.
#pragma once

#include "core/container/record.h"
#include "formats/fileStatus.h"
#include "sdif/sdif.h"

/** Gives an empty container its buffers, names, info lists and tracks, one in every slot, and answers how
    many frames the tables promise. A file whose first table isn't a container's is a read error; one without
    a track has no content. */
TavoFileStatus tavoContainerFile_readTables(SdifFile* file, TavoContainer* container, t_symbol* fileName,
                                            int64_t& numFrames);

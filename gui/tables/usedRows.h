// Makes a frame use the row of a value, before that value is written.
//
// Some tracks count the rows that each frame uses, and values in further rows are never read.
#pragma once

#include "core/track/frames.h"
#include "gui/tables/access.h"

inline void itavo_useRowOf(TrackEdit& edit, int frame, int element)
{
    tavoTrack_growVarRows(edit.track, frame, element / edit.cols + 1, true);
}

inline void itavo_useRowOf(BufferEdit&, int /*frame*/, int /*element*/) {}

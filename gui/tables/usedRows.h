// Some tracks count the rows that each frame uses. A value in a row behind them is found by nobody, so whoever
// writes one makes the frame use its row first.
#pragma once

#include "core/track/frames.h"
#include "gui/tables/access.h"

inline void itavo_useRowOf(TrackEdit& edit, int frame, int element)
{
    tavoTrack_growVarRows(edit.track, frame, element / edit.cols + 1, true);
}

inline void itavo_useRowOf(BufferEdit&, int /*frame*/, int /*element*/) {}

// Which values of a frame a message means.
//
// A message addresses one matrix row or column, or all of them. Every such choice is a run of values with a
// fixed distance, so reading, writing and statistics share one loop over start, count and stride.
#pragma once

#include "core/track/record.h"

/** As a row or column: all of them. */
constexpr int TavoAll = 2147483647;

struct TavoSelection
{
    int64_t start = 0; // within the frame
    int64_t count = 0;
    int64_t stride = 1;
};

/**
    The selected values of a storage frame, which may have fewer rows in use than the matrix; frame -1 means
    the whole matrix. Rows and columns beyond the matrix mean the last ones.
*/
TavoSelection tavoTrack_getSelectionLayout(const TavoTrack* track, int frame, int row, int col);

/** The atoms that a frame is written with: its time tag, the selected values and its label. */
int64_t tavoTrack_getAtomsPerFrame(const TavoTrack* track, int row, int col);

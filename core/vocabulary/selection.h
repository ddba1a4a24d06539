// The values of a frame that a message addresses: one matrix row, one column, a single value or all.
//
// Each of these is a run of values at a fixed distance from one another, so reading, writing and statistics
// share one kind of loop, over start, count and stride.
#pragma once

#include "core/track/record.h"

/** As a row or column number: all rows or columns. */
constexpr int TavoAll = 2147483647;

struct TavoSelection
{
    int64_t start = 0; // index within the frame
    int64_t count = 0;
    int64_t stride = 1;
};

/** The selected values of a frame. `frame` is a storage index, since the frame may use fewer rows than the
    matrix has; -1 means all rows. Row and column numbers beyond the matrix mean the last ones. */
TavoSelection tavoTrack_getSelectionLayout(const TavoTrack* track, int frame, int row, int col);

/** How many atoms a frame takes in a message: its time tag, the selected values and its label. */
int64_t tavoTrack_getAtomsPerFrame(const TavoTrack* track, int row, int col);

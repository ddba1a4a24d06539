// The values of a frame that a message addresses: one matrix row, one column, a single value or all.
//
// Each of these is a run of values at a fixed distance from one another, so reading, writing and statistics
// share one kind of loop, over start, count and stride.
#pragma once

#include "core/track/record.h"

#include <max/atoms.h>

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

/** How the atoms of a message are cut into frames. */
struct TavoFrameForm
{
    int64_t atomsPerFrame = 0;
    bool hasLabels = false;
};

/** The form of the frames in a message. On a label track each frame ends with a label if there are words for
    labels, if the atoms fill whole frames only then, or if zeros stand in all places of labels, as patches
    send them for "no label". Otherwise each frame ends with its values, so that none is lost.
    On a track of markers, "1000 30s" is one marker with the name "30s", and "1s 30s" are two markers. */
TavoFrameForm tavoTrack_getFrameForm(const TavoTrack* track, int row, int col, int ac, const t_atom* av);

// Statistics of a track's columns.
//
// Each message calculates one number over all frames for every selected place of the matrix, and sends them
// as one list behind the prefix. An empty track answers with one word: "nomean" and the like. `ac` and `av`
// are not used. Outlet, list and results are as in read.h. When `outlet` is NULL, a message only builds the
// list and answers its number of atoms.
#pragma once

#include "core/vocabulary/read.h"

using TavoStatisticMsg = int(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                             const TavoListOutput& output);

TavoStatisticMsg tavoTrackMsg_getMean;
TavoStatisticMsg tavoTrackMsg_getMedian;
/** The standard deviation of the whole population, not of a sample. */
TavoStatisticMsg tavoTrackMsg_getStddev;
TavoStatisticMsg tavoTrackMsg_getMin;
TavoStatisticMsg tavoTrackMsg_getMax;

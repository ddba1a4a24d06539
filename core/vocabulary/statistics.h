// Statistics of a track's columns.
//
// A statistic takes one selected matrix place at a time over all frames and answers one number for each, as
// one message behind the prefix. An empty track answers with one word: "nomean" and the like. The arguments
// of the messages are not used. The list and the results are those of read.h. Without an outlet a
// statistic only builds the list and answers the number of its atoms.
#pragma once

#include "core/vocabulary/selection.h"

using TavoStatisticMsg = int(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                             int* capacity, t_atom** list, int prefixCount, const t_atom* prefix);

TavoStatisticMsg tavoTrackMsg_getMean;
TavoStatisticMsg tavoTrackMsg_getMedian;
/** Of the whole population. */
TavoStatisticMsg tavoTrackMsg_getStddev;
TavoStatisticMsg tavoTrackMsg_getMin;
TavoStatisticMsg tavoTrackMsg_getMax;

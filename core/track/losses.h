// What frames lose when they go into a track of another layout, for the warning that tells of it.
#pragma once

#include "core/track/layout.h"

#include <bitset>
#include <string>

enum TavoLoss : size_t
{
    TavoLossFrames,
    TavoLossColumns,
    TavoLossRows,
    TavoLossTimeTags,
    TavoLossLabels,
    TavoNumLosses
};
using TavoLosses = std::bitset<TavoNumLosses>;

/** None for a track without frames. */
TavoLosses tavoTrack_findLosses(const TavoTrack* track, const TavoTrackLayout& to);
/** Such as "columns, time tags". */
std::string tavoLosses_describe(TavoLosses losses);

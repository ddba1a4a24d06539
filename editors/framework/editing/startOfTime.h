// Keeps the hand from moving notes and markers to times before 0, where no player looks for them.
#pragma once

#include <algorithm>

/** How far elements go in time that are moved by a distance, when the first of them lies at this time. */
inline double stopAtStart(double first, double distance)
{
    return first < 0 ? distance : std::max(distance, -first);
}

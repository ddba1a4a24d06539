// Stops notes and markers at time 0 when the user moves them towards the start. No player looks for frames
// before 0.
#pragma once

#include <algorithm>

/** The distance by which elements may move when they are to move by `distance` and the earliest of them lies
    at time `first`. Elements that lie before 0 already may move anywhere. */
inline double stopAtStart(double first, double distance)
{
    return first < 0 ? distance : std::max(distance, -first);
}

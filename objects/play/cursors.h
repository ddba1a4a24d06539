// Walking through the frames of a track set in the order of their times, forward (1) or backward (-1).
//
// The cursors that have a frame to come stand in a heap, so the next of a thousand tracks is found as fast as
// the next of ten. Times are compared in whole microseconds: frames that should fall together do, whatever
// their rates. Nothing here allocates or locks.
#pragma once

#include "objects/play/trackSet.h"

#include <limits>

constexpr double TavoNever = std::numeric_limits<double>::max();

/** A time in ms on the grid of microseconds. */
double tavoplay_round(double time);

/** Puts every cursor on the first frame that it meets from the position on. */
void tavoplay_locateAt(TavoPlayTrackSet& set, double position, int direction);

/** The cursor whose frame comes next, or NULL. Of equal times, the first in the direction of playing. */
inline TavoPlayCursor* tavoplay_peek(const TavoPlayTrackSet& set)
{
    return set.queue.empty() ? nullptr : set.queue.front();
}

/** Moves a cursor to its next frame. False when there is none. */
bool tavoplay_step(TavoPlayCursor& cursor, int direction);

/** Sorts in the cursor that came next, after it has stepped; one without a frame leaves. */
void tavoplay_requeue(TavoPlayTrackSet& set, int direction, bool hasFrame);

/** Where the set ends: at the last frame up to a position, or with TavoNever at the end of its longest track.
    A column, by name or else by number, may hold the durations of frames. */
double tavoplay_findEnd(const TavoPlayTrackSet& set, double limit, const t_symbol* durationName,
                        int durationColumn);

// Goes through the frames of a track set in the order of their times, forward (direction 1) or backward (-1).
//
// The cursors that have a next frame are in a heap, so the next frame of a thousand tracks is found as fast
// as that of ten. Times are compared in whole microseconds, so that frames which should have the same time
// do, whatever the rates of their tracks are. Nothing here allocates or locks.
#pragma once

#include "objects/play/trackSet.h"

#include <limits>

constexpr double TavoNever = std::numeric_limits<double>::max();

/** Rounds a time in ms to whole microseconds. */
double tavoplay_round(double time);

/** Sets every cursor to its first frames from the position on, in the direction of playing. */
void tavoplay_locateAt(TavoPlayTrackSet& set, double position, int direction);
/** Sets every cursor to its first frames behind the position, in the direction of playing. */
void tavoplay_locateBehind(TavoPlayTrackSet& set, double position, int direction);

/** The cursor with the earliest next frames in the direction of playing, or NULL. Of several cursors at the
    same time, the one that comes first in this direction. */
inline TavoPlayCursor* tavoplay_peek(const TavoPlayTrackSet& set)
{
    return set.queue.empty() ? nullptr : set.queue.front();
}

/** Finds the frames of a cursor again if their track was edited. If they were removed, the cursor moves on to
    the next ones. Frames that the edit has added at the same time are left out. Returns false if there is no
    frame. */
bool tavoplay_refresh(TavoPlayCursor& cursor, int direction);

/** Moves a cursor to its next frames. Returns false if there are none. */
bool tavoplay_step(TavoPlayCursor& cursor, int direction);

/** Puts the cursor that `tavoplay_peek` gave back into order after it was moved. A cursor without a next
    frame leaves the heap. */
void tavoplay_requeue(TavoPlayTrackSet& set, int direction, bool hasFrame);

/** The time at which the longest track of a set ends. A column, given by name or else by number, may hold the
    durations of frames. */
double tavoplay_findEnd(const TavoPlayTrackSet& set, const t_symbol* durationName, int durationColumn);

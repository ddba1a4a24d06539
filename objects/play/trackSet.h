// The tracks that a player plays, each with a cursor, which holds the frames to be played next.
//
// A set is built when playing starts, and whenever the selection or the container changes, and is then handed
// to the playing thread. It keeps its tracks alive and holds all that the player needs to know of
// the container, so playing takes no lock.
#pragma once

#include "objects/client/trackRef.h"
#include "objects/play/selection.h"

struct TavoPlayCursor
{
    TavoTrackRef track;
    int32_t bufferIndex = 0;
    int32_t trackIndex = 0;
    // The frames to be played next, which have the same time.
    int64_t frame = 0;      // the first of them, counted from the first one that the track ever had
    int64_t count = 0;      // how many there are
    double time = 0.0;      // their time in ms, rounded to microseconds
    double exactTime = 0.0; // the time of the first one as it is in the track
    uint32_t commits = 0;   // the track's count of commits when they were found
};

struct TavoPlayTrackSet
{
    std::vector<TavoPlayCursor> cursors;             // buffer after buffer
    std::vector<std::vector<t_symbol*>> columnNames; // by track index
    // A heap of the cursors that have a next frame; it has capacity for all cursors.
    std::vector<TavoPlayCursor*> queue;
};

/** Builds the set of the selected tracks. The container must be locked. */
TavoPlayTrackSet tavoplay_buildTrackSet(const TavoContainer* container, const TavoPlaySelection& selection);

/** Whether two sets have the same tracks, with the same numbers and column names. */
bool tavoplay_isSameSet(const TavoPlayTrackSet& a, const TavoPlayTrackSet& b);

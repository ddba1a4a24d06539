// The tracks that a player plays: those that its buffer index and track ids select. Each has a cursor, which
// holds the frame to be played next.
//
// A set is built whenever the selection or the container changes, and is then handed to the playing thread.
// It keeps its tracks alive and holds all that the player needs to know of the container, so playing takes no
// lock.
#pragma once

#include "objects/client/trackRef.h"

#include <span>
#include <vector>

struct TavoContainer;

struct TavoPlayCursor
{
    TavoTrackRef track;
    int32_t bufferIndex = 0;
    int32_t trackIndex = 0;
    int64_t frame = 0;      // the next frame to be played, counted from the first one that the track ever had
    double time = 0.0;      // the frame's time in ms, rounded to microseconds
    double exactTime = 0.0; // the same time as it is in the track
};

struct TavoPlayTrackSet
{
    std::vector<TavoPlayCursor> cursors;             // buffer after buffer
    std::vector<std::vector<t_symbol*>> columnNames; // by track index
    // A heap of the cursors that have a next frame; it has capacity for all cursors.
    std::vector<TavoPlayCursor*> queue;
};

/** Builds the set for one buffer, or for all buffers (-1). An id is a name or a number from 1; without ids,
    the set has every track. The container may be NULL, and is locked by this function. */
TavoPlayTrackSet tavoplay_buildTrackSet(const TavoContainer* container, int bufferIndex,
                                        std::span<const t_atom> ids);

// What a player plays: the tracks that its buffer index and track ids select, with a cursor each.
//
// A set is built whenever the selection or the container changes, and handed to the playing thread. It holds
// its tracks and knows all that the player needs of the container, so playing takes no lock.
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
    int64_t frame = 0;      // the next to be played, counted from the first that the track ever had
    double time = 0.0;      // its time in ms, on the grid of microseconds
    double exactTime = 0.0; // and as the track has it
};

struct TavoPlayTrackSet
{
    std::vector<TavoPlayCursor> cursors;             // buffer after buffer
    std::vector<std::vector<t_symbol*>> columnNames; // by track index
    std::vector<TavoPlayCursor*> queue;              // those with a frame to come; there is room for all
};

/** Of one buffer or all (-1). An id is a name or a number from 1; without ids it takes every track. The
    container may be NULL, and is locked here. */
TavoPlayTrackSet tavoplay_buildTrackSet(const TavoContainer* container, int bufferIndex,
                                        std::span<const t_atom> ids);

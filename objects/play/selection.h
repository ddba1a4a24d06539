// Which buffer and which tracks of a container a player plays.
//
// They are chosen by number and name when playing starts. Their numbers change when others are inserted,
// removed or moved, but while it plays, a player stays with its buffer and with the tracks that were chosen
// by number. A track that was chosen by name is always the one that has this name.
#pragma once

#include "objects/client/followedTrack.h"

#include <max/atoms.h>

#include <span>
#include <vector>

constexpr int32_t TavoPlayAllBuffers = -1;
constexpr int32_t TavoPlayNoBuffer = -2; // the buffer was removed

struct TavoPlaySelection
{
    // What is played now.
    int32_t buffer = TavoPlayNoBuffer;
    std::vector<int32_t> tracks; // -1: there is no such track

    // True until the buffer, or the tracks, have been chosen.
    bool isBufferNew = true;
    bool areTracksNew = true;

    // How the buffer and the tracks are found again: all tracks of the buffer, by their index at the last
    // look. If all buffers are played, those of the first one.
    std::vector<TavoFollowedTrack> followed;
    int64_t arrivals = 0; // the container's count of arrivals at the last look
};

/** Chooses what is new, and follows the rest. `bufferIndex` may be TavoPlayAllBuffers. An id is a name or a
    number from 1; without ids, all tracks are played. The container must be locked. */
void tavoplay_select(TavoPlaySelection& selection, const TavoContainer* container, int bufferIndex,
                     std::span<const t_atom> ids);

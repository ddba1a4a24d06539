// A container as lists within lists: the form in which a box saves it with its patch.
//
//     2  [ [name key value …] … ]  TRACK …        the version, each buffer's name and info, the track indices
//     TRACK:    [name rows cols hasRowCounts [column names] hasTimeTags extraType [CONTENT …]]
//     CONTENT:  [capacity size rate offset rows cols [row counts] [values] [time tags] 0 0 [labels] [info]]
//
// There is a CONTENT for each buffer. What a track doesn't have is 0. Frames stand in their order in time, and
// of those with row counts only the rows in use. A ring comes back as a plain track: the form can't say more.
// Where a buffer's track isn't as TRACK says, its CONTENT ends with [hasRowCounts hasTimeTags extraType].
#pragma once

#include "container/messages/context.h"
#include "container/saving/atoms.h"

#include <vector>

/** The most values that a patch is asked to carry. */
constexpr int64_t TavoMaxEmbeddedValues = 32768;

/** Whose frames are meant. */
enum class TavoContentFrames
{
    None,
    Unmarked,   // not those of tracks with "ExternalFile", even when they were edited
    NotInFiles, // all that no sound file holds
    All
};

// The container is locked for reading.

int64_t tavoContent_countValues(const TavoContainer* container, TavoContentFrames frames);
/** The atom arrays among the atoms are the caller's. */
std::vector<t_atom> tavoContent_write(const TavoContainer* container, TavoContentFrames frames);

/** Adds what the atoms describe to the context's container, which is locked for writing. What is damaged is
    reported and left out. False when it had to stop before the last track. */
bool tavoContent_read(const TavoContext& context, TavoAtoms atoms);

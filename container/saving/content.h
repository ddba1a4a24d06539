// A container as lists within lists: the form in which a box saves it with its patch.
//
//     2  [ [name key value …] … ]  TRACK …        the version, each buffer's name and info, the track indices
//     TRACK:    [name rows cols hasRowCounts [column names] hasTimeTags extraType [CONTENT …]]
//     CONTENT:  [capacity size rate offset rows cols [row counts] [values] [time tags] ringTail
//                isDeclared [labels] [info]]
//
// There is a CONTENT for each buffer. 0 stands for a list that a track doesn't have, and for the ring tail
// of a plain track. isDeclared is 1 for a track that goes with the box that has declared it. Frames are in
// the order of time; of frames with row counts only the rows in use are written. Among the labels, an empty
// text stands for a frame without a label, and the number 1 for an empty label. Where the layout of a
// buffer's track differs from TRACK, [hasRowCounts hasTimeTags extraType] follows in its CONTENT. Of a
// ring that has dropped frames, the last element is the time by which it has moved on.
#pragma once

#include "container/messages/context.h"
#include "container/saving/atoms.h"

#include <vector>

constexpr t_atom_long TavoEmptyLabel = 1;

/** The most values that are saved in a patch. */
constexpr int64_t TavoMaxEmbeddedValues = 32768;

/** The tracks whose frames are written. */
enum class TavoContentFrames
{
    None,
    Unmarked,   // those without the info entry "ExternalFile"; tracks with it are left out even when edited
    NotInFiles, // those that aren't the same as a sound file
    All
};

// The caller has locked the container for reading.

int64_t tavoContent_countValues(const TavoContainer* container, TavoContentFrames frames);
/** The container as atoms. The caller must free the atom arrays among them. */
std::vector<t_atom> tavoContent_write(MaxTavo* data, TavoContentFrames frames);

/** Adds the content that the atoms describe to the context's container, which the caller has locked for
    writing. Damaged parts are reported and left out. False when reading had to stop before the last track. */
bool tavoContent_read(const TavoContext& context, TavoAtoms atoms);

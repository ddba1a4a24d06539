// Messages that read the frames of a track.
//
// Each message turns a range of frames or times into one list and sends it through an outlet. The list is
// built in an array that belongs to the caller (`list` with room for `capacity` atoms), grows as needed, and
// is freed by the caller with sysmem_freeptr in the end. While the list is being sent, `*list` is NULL, so
// that a patch may answer with another query to the same box.
//
// An outlet takes at most 32767 atoms. The functions answer 1 when the list was sent, -1 when it was cut and
// sent, and 0 when it wasn't sent. An empty answer isn't sent, which also counts as 1. Nothing is locked;
// the caller keeps the track alive.
#pragma once

#include "core/vocabulary/selection.h"

#include <functional>

/** Where a message puts its list, and what the list begins with. */
struct TavoListOutput
{
    void* outlet;
    int* capacity;
    t_atom** list;
    int prefixCount = 0;
    const t_atom* prefix = nullptr;
};

// `ac` and `av` are the first frame (or, with `byTime`, its time) and the number of frames. Without them all
// frames are read, with the first alone one frame. A number of 0 or less is added to the size of the track.

int tavoTrackMsg_get(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                     const TavoListOutput& output, bool byTime);
/** When `outlet` is NULL, this only builds the list, of any length, and answers its number of atoms. */
int tavoTrackMsg_getMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                           const TavoListOutput& output, bool byTime);
int tavoTrackMsg_getTime(TavoTrack* track, int ac, const t_atom* av, const TavoListOutput& output,
                         bool byTime);
int tavoTrackMsg_getLabel(TavoTrack* track, int ac, const t_atom* av, const TavoListOutput& output,
                          bool byTime);

/** Reads interpolated values: at a time, or at a number of times that begin at one and are some ms apart. */
int tavoTrackMsg_sample(TavoTrack* track, int row, int col, int ac, const t_atom* av,
                        const TavoListOutput& output);

/** Sends each frame as a list of its own. The info outlet sends "index" and the frame's number before each,
    and "dumpdone" in the end. `isWanted` (may be empty) is called after each list: when it answers false, the
    dump stops, since the receiver may have freed the outlets. */
int tavoTrackMsg_dump(TavoTrack* track, int ac, const t_atom* av, void* dataOutlet, void* infoOutlet,
                      int* capacity, t_atom** list, const std::function<bool()>& isWanted = {});

// Functions that the messages are made of.

/** Makes room for n atoms. False when out of memory, and the array is as before. */
bool tavoAtomList_reserve(int* capacity, t_atom** list, int64_t n);
/** Sends a list whose first `prefixCount` places were left free for the prefix. */
int tavoTrackMsg_outputList(void* outlet, int valueCount, t_atom* list, int prefixCount,
                            const t_atom* prefix);
/** Sends a list from the array of the caller. The array is taken from the caller meanwhile, and then
    handed back. */
int tavoTrackMsg_sendList(const TavoListOutput& output, int valueCount);

int tavoTrackMsg_parseRange(const TavoTrack* track, int ac, const t_atom* av, int* start, int* count,
                            bool byTime);
/** A frame as atoms: time tag, selected values, label. */
int tavoTrackMsg_frameToAtoms(const TavoTrack* track, int index, int row, int col, t_atom* atoms);
int tavoTrack_frameValuesToAtoms(const TavoTrack* track, int storageFrame, int row, int col, t_atom* atoms);
/** The selected values at a time, between two frames. */
int tavoTrack_sampleToAtoms(const TavoTrack* track, double time, int row, int col, t_atom* atoms);

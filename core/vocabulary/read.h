// Messages that read the frames of a track.
//
// Each turns a range of frames or times into one list and sends it through an outlet. The list is built in an
// array of the caller, which grows as needed and which the caller frees in the end with sysmem_freeptr; while
// the list is on its way the array is out of the caller's hands, so that a patch may answer it with another
// query to the same box.
//
// An outlet takes at most 32767 atoms. The results say what became of the list: 1 sent, -1 sent but cut, 0
// not sent. No answer is due from an empty track: 1. Nothing is locked; the caller keeps the track alive.
#pragma once

#include "core/vocabulary/selection.h"

#include <functional>

// The arguments are the first frame (or a time) and the number of frames: none for all, 0 or less counted
// from the end. Prefix atoms stand in front of the values.

int tavoTrackMsg_get(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                     int* capacity, t_atom** list, int prefixCount, const t_atom* prefix, bool byTime);
/** Without an outlet it only builds the list, of any length, and answers the number of atoms. */
int tavoTrackMsg_getMatrix(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                           int* capacity, t_atom** list, int prefixCount, const t_atom* prefix, bool byTime);
int tavoTrackMsg_getTime(TavoTrack* track, int ac, const t_atom* av, void* outlet, int* capacity,
                         t_atom** list, int prefixCount, const t_atom* prefix, bool byTime);
int tavoTrackMsg_getLabel(TavoTrack* track, int ac, const t_atom* av, void* outlet, int* capacity,
                          t_atom** list, int prefixCount, const t_atom* prefix, bool byTime);

/** Values between frames: at a time, or from a time on in steps (ms) of a number. */
int tavoTrackMsg_sample(TavoTrack* track, int row, int col, int ac, const t_atom* av, void* outlet,
                        int* capacity, t_atom** list, int prefixCount, const t_atom* prefix);

/**
    Each frame as a list of its own, "index" with its number in front through the info outlet, "dumpdone" at
    the end. `isWanted` (may be empty) is asked after each message, since whoever gets one may free the
    outlets.
*/
int tavoTrackMsg_dump(TavoTrack* track, int ac, const t_atom* av, void* dataOutlet, void* infoOutlet,
                      int* capacity, t_atom** list, const std::function<bool()>& isWanted = {});

// What the messages are made of.

/** Makes room for n atoms; false without memory, and the array is as before. */
bool tavoAtomList_reserve(int* capacity, t_atom** list, int64_t n);
/** Puts the prefix into the places that the list has left for it, and sends it. */
int tavoTrackMsg_outputList(void* outlet, int valueCount, t_atom* list, int prefixCount,
                            const t_atom* prefix);
/** The same for a caller's array, which it gets back afterwards. */
int tavoTrackMsg_sendList(void* outlet, int valueCount, int* capacity, t_atom** list, int prefixCount,
                          const t_atom* prefix);

int tavoTrackMsg_parseRange(const TavoTrack* track, int ac, const t_atom* av, int* start, int* count,
                            bool byTime);
/** A frame as atoms: time tag, selected values, label. */
int tavoTrackMsg_frameToAtoms(const TavoTrack* track, int index, int row, int col, t_atom* atoms);
int tavoTrack_frameValuesToAtoms(const TavoTrack* track, int storageFrame, int row, int col, t_atom* atoms);
/** The selected values at a time, between two frames. */
int tavoTrack_sampleToAtoms(const TavoTrack* track, double time, int row, int col, t_atom* atoms);

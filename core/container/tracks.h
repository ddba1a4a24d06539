// The track indices of a container: adding, replacing, moving and removing them, and new layouts for single
// tracks.
//
// A track index exists in every buffer. What is added in one buffer so brings empty copies into the others,
// and a replacement of another kind can have them converted to match. A track's layout never changes in
// place: it is replaced by a converted copy. Callers hold the container lock for writing.
#pragma once

#include "core/container/record.h"

#include <span>

struct TavoTrackLayout;

/** What to do with a replacement that doesn't fit the track it replaces. */
enum TavoReplaceMode : int
{
    TavoReplaceConvertOthers =
        -1, // convert the tracks of that index in the other buffers, as far as none loses
    TavoReplaceAlways = 0,
    TavoReplaceCompatible = 1 // refuse it
};

/** Adds a track to a buffer: in place of the track of that name, or as a new last index. Answers the track
    index, or -1 when out of memory. Buffer indices are clamped into range here and below. */
int tavoContainer_addTrack(TavoContainer* container, int buffer, TavoTrack* track, t_symbol* name);

/** Always makes a new track index, which stays unnamed when the name is taken. */
int tavoContainer_insertTrack(TavoContainer* container, int buffer, int index, TavoTrack* track,
                              t_symbol* name);

/** Puts a track at a position under its name. When an index has the name, it moves there and gets the track in
    this buffer alone. */
int tavoContainer_insertNamedTrack(TavoContainer* container, int buffer, int position, TavoTrack* track,
                                   t_symbol* name);

/** Fills a track index of all other buffers with empty copies; 0, or -1 when out of memory. */
TavoResult tavoContainer_fillOtherBuffers(TavoContainer* container, int buffer, int trackIndex,
                                          TavoTrack* track);

/** Answers the track index, or -1. */
int tavoContainer_replaceTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track,
                               int mode);

/** Gives the tracks of an index in all other buffers the model's extra type and time tags; 0 or -1. Frames keep
    the time tags and extra elements that they have. */
TavoResult tavoContainer_convertOthers(TavoContainer* container, int buffer, int trackIndex,
                                       const TavoTrack* model);

/** `to` outside the range means the last index. Answers the index used, or -1. */
int tavoContainer_moveTrack(TavoContainer* container, int from, int to);

/** Answers the index, or -1. */
int tavoContainer_removeTrack(TavoContainer* container, int index);
int tavoContainer_removeTracks(TavoContainer* container, int index, int count);
/** Whether any buffer holds frames at a track index, not counting those of some tracks. */
bool tavoContainer_holdsOtherFrames(const TavoContainer* container, int trackIndex,
                                    std::span<TavoTrack* const> tracks);
/** Takes away tracks whose frames stand elsewhere by now. Each goes with its track index; where other buffers
    hold frames, it is only emptied. */
void tavoContainer_discardTracks(TavoContainer* container, std::span<TavoTrack* const> tracks);
/** Buffers, their names and their info stay. */
void tavoContainer_removeAllTracks(TavoContainer* container);

// New layouts for the track of one slot. All answer the track that stands in the slot afterwards, or NULL
// when there is none or memory ran out.
TavoTrack* tavoContainer_setTrackMaxSize(TavoContainer* container, int buffer, int trackIndex, int capacity);
/** The capacity becomes size * factor. */
TavoTrack* tavoContainer_cropTrack(TavoContainer* container, int buffer, int trackIndex, double factor);
TavoTrack* tavoContainer_setTrackRingTail(TavoContainer* container, int buffer, int trackIndex, int ringTail);
TavoTrack* tavoContainer_setTrackVarRows(TavoContainer* container, int buffer, int trackIndex, int on);
// These two hold for the tracks of all buffers, whatever their frames lose.
TavoTrack* tavoContainer_setTrackNonNumType(TavoContainer* container, int buffer, int trackIndex, int type);
TavoTrack* tavoContainer_setTrackTimeTagged(TavoContainer* container, int buffer, int trackIndex, int on);
/** A negative number of rows or columns keeps the present one. */
TavoTrack* tavoContainer_setTrackMxDims(TavoContainer* container, int buffer, int trackIndex, int rows,
                                        int cols);
TavoTrack* tavoContainer_resizeTrackInPlace(TavoContainer* container, int buffer, int trackIndex,
                                            int capacity, int rows, int cols);
/** Type -1 keeps the present one. */
TavoTrack* tavoContainer_redefineTrack(TavoContainer* container, int buffer, int trackIndex, int capacity,
                                       int rows, int cols, int type, int timeTagged, int varRows,
                                       int ringTail);
/** Unlike tavoContainer_redefineTrack, it leaves the extra type and time tags of other buffers as they are. */
TavoTrack* tavoContainer_setTrackLayout(TavoContainer* container, int buffer, int trackIndex,
                                        const TavoTrackLayout& layout);

/** Crops the tracks of one or all (-1) buffers and track indices; 0, or -2 at the first that fails. */
TavoResult tavoContainer_cropTracks(TavoContainer* container, int buffer, int trackIndex, double factor);

// The track indices of a container: adding, replacing, moving and removing them, and new layouts for single
// tracks.
//
// A track index exists in every buffer. So a track that is added to one buffer brings empty copies into the
// other buffers, and when a track is replaced by one of another kind, the tracks at that index in the other
// buffers can be converted to match. A track's layout never changes in place: a converted copy replaces the
// track. Callers hold the container lock for writing.
//
// Buffer indices that are out of range mean the nearest buffer.
#pragma once

#include "core/container/record.h"

#include <span>

struct TavoTrackLayout;

/** What to do with a replacement whose layout doesn't fit the track that it replaces. */
enum TavoReplaceMode : int
{
    TavoReplaceConvertOthers = -1, // replace it, and convert the tracks at its index in other buffers
    TavoReplaceAlways = 0,         // replace it, and leave other buffers as they are
    TavoReplaceCompatible = 1      // refuse the replacement
};

/** Adds a track to a buffer: in place of the track of that name, or at a new last index. Answers the track
    index, or -1 when out of memory. */
int tavoContainer_addTrack(TavoContainer* container, int buffer, TavoTrack* track, t_symbol* name);

/** Adds a track to a buffer at a new track index, which stays unnamed when the name is taken. Answers the
    track index, or -1 when out of memory. */
int tavoContainer_insertTrack(TavoContainer* container, int buffer, int index, TavoTrack* track,
                              t_symbol* name);

/** Puts a track at a track index under a name. If a track index has that name already, it is moved to this
    position, and the track replaces its track in this buffer alone. */
int tavoContainer_insertNamedTrack(TavoContainer* container, int buffer, int position, TavoTrack* track,
                                   t_symbol* name);

/** Fills a track index of all buffers but one with empty copies of a track. TavoFailed when out of memory. */
TavoResult tavoContainer_fillOtherBuffers(TavoContainer* container, int buffer, int trackIndex,
                                          TavoTrack* track);

/** Replaces the track of a slot. `mode` is a TavoReplaceMode. Answers the track index, or -1 when the slot is
    empty, the replacement was refused or memory ran out. */
int tavoContainer_replaceTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track,
                               int mode);

/** Gives the tracks of an index in all buffers but one the extra type of the model, and time tags if the
    model has them. Frames keep the time tags and extra elements that they have. TavoFailed when out of
    memory. */
TavoResult tavoContainer_convertOthers(TavoContainer* container, int buffer, int trackIndex,
                                       const TavoTrack* model);

/** Moves a track index. `to` outside the range means the last index. Answers the new index, or -1 when there
    is no index `from`. */
int tavoContainer_moveTrack(TavoContainer* container, int from, int to);

/** Removes a track index, or `count` of them from one on, in all buffers. Answers the index, or -1 when there
    is none. */
int tavoContainer_removeTrack(TavoContainer* container, int index);
int tavoContainer_removeTracks(TavoContainer* container, int index, int count);
/** Whether any buffer holds frames at a track index, leaving out the given tracks. */
bool tavoContainer_holdsOtherFrames(const TavoContainer* container, int trackIndex,
                                    std::span<TavoTrack* const> tracks);
/** Removes tracks that are no longer needed, with their track indices. Where other buffers hold frames at the
    same index, the track is only emptied. */
void tavoContainer_discardTracks(TavoContainer* container, std::span<TavoTrack* const> tracks);
/** Removes all track indices. Buffers, their names and their info stay. */
void tavoContainer_removeAllTracks(TavoContainer* container);

// Changing the layout of the track in one slot. Each function answers the track that stands in the slot
// afterwards, or NULL when there is none or memory ran out.
TavoTrack* tavoContainer_setTrackMaxSize(TavoContainer* container, int buffer, int trackIndex, int capacity);
/** The capacity becomes size * factor. */
TavoTrack* tavoContainer_cropTrack(TavoContainer* container, int buffer, int trackIndex, double factor);
TavoTrack* tavoContainer_setTrackRingTail(TavoContainer* container, int buffer, int trackIndex, int ringTail);
TavoTrack* tavoContainer_setTrackVarRows(TavoContainer* container, int buffer, int trackIndex, int on);
// These two change the tracks of that index in all buffers, even if frames lose extra elements or time tags.
TavoTrack* tavoContainer_setTrackNonNumType(TavoContainer* container, int buffer, int trackIndex, int type);
TavoTrack* tavoContainer_setTrackTimeTagged(TavoContainer* container, int buffer, int trackIndex, int on);
/** A negative number of rows or columns keeps the present one. */
TavoTrack* tavoContainer_setTrackMxDims(TavoContainer* container, int buffer, int trackIndex, int rows,
                                        int cols);
TavoTrack* tavoContainer_resizeTrackInPlace(TavoContainer* container, int buffer, int trackIndex,
                                            int capacity, int rows, int cols);
/** Changes the whole layout. An extra type below 0 keeps the present one. */
TavoTrack* tavoContainer_redefineTrack(TavoContainer* container, int buffer, int trackIndex, int capacity,
                                       int rows, int cols, int type, int timeTagged, int varRows,
                                       int ringTail);
/** Changes the whole layout and leaves the tracks of other buffers as they are, unlike
    tavoContainer_redefineTrack. */
TavoTrack* tavoContainer_setTrackLayout(TavoContainer* container, int buffer, int trackIndex,
                                        const TavoTrackLayout& layout);

/** Crops the tracks of one or all (-1) buffers and track indices. Stops with TavoSlotFailed at the first
    track that can't be cropped. */
TavoResult tavoContainer_cropTracks(TavoContainer* container, int buffer, int trackIndex, double factor);

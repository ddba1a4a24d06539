// Copies and conversions of tracks.
//
// A track's layout is fixed for its life, so every change of layout is a copy. The source stays as it is and
// may be recorded into meanwhile. A new track has a reference count of 0. The functions that make tracks
// answer NULL when memory runs out.
#pragma once

#include "core/track/record.h"

TavoTrack* tavoTrack_clone(const TavoTrack* source);
/** Copies a track into another layout. `extraType` is a type id or the packed argument of tavoTrack_setUp.
    With the id of the source's own type, the number of elements a frame stays. */
TavoTrack* tavoTrack_newConverted(const TavoTrack* source, int capacity, int rows, int cols, int extraType,
                                  int timeTagged, int varRows, int ringTail);
/** Makes a track with the source's layout, capacity and settings, but without frames. A ring is copied as
    an empty ring. */
TavoTrack* tavoTrack_newEmptyCopy(const TavoTrack* source);
/** Makes such an empty track with the default capacity. */
TavoTrack* tavoTrack_newEmptyLike(const TavoTrack* source);
/** Copies the frames within a time range. The lowest double as start means the track's begin, the highest as
    duration its end. Time tags of the copy count from the start of the range. */
TavoTrack* tavoTrack_newFromTimeRange(const TavoTrack* source, double start, double duration);

/** Copies timing, info, whether there is a label index, and the extra type's user data. */
void tavoTrack_copySettings(TavoTrack* destination, const TavoTrack* source);
/** Replaces the frames of a track of any layout by n frames of the source, with their times: the first n, or
    in a ring the newest n. */
void tavoTrack_copyContent(TavoTrack* destination, const TavoTrack* source, int n);

/** Copies frames between tracks. Rows and columns that only the source has are dropped; those that only the
    destination has become 0. */
void tavoTrack_copyFramesFrom(TavoTrack* destination, int index, const TavoTrack* source, int sourceIndex,
                              int n, double timeShift);
/** Copies extra elements. Does nothing when the tracks have different extra types. */
void tavoTrack_copyExtra(TavoTrack* destination, int frame, const TavoTrack* source, int sourceFrame, int n);

/** Overwrites n frames from `at` on by the source frames that line up with them in time, and answers how many
    were copied. `timeShift` is added to the source's times. Frames without a counterpart become blank. */
int tavoTrack_copySegmentFrom(TavoTrack* destination, int at, int n, double timeShift,
                              const TavoTrack* source);

/** Merges the frames of `further` into `track` by their time tags, and commits. Of frames with equal times,
    those of `further` come first. */
int tavoTrack_mergeByTime(TavoTrack* track, const TavoTrack* further);

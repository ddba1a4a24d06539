// Copies and conversions of tracks.
//
// A track's layout is fixed for its life, so every change of layout is a copy. Copies read the source through
// its ring mapping and leave it as it is: it may be recording meanwhile. A new track has a reference count of
// 0; the creating functions answer NULL when memory runs out.
#pragma once

#include "core/track/record.h"

TavoTrack* tavoTrack_clone(const TavoTrack* source);
/** `extraType` is a type id, with which the source's own type keeps its number of elements a frame, or the
    packed argument of tavoTrack_new. */
TavoTrack* tavoTrack_newConverted(const TavoTrack* source, int capacity, int rows, int cols, int extraType,
                                  int timeTagged, int varRows, int ringTail);
/** The source's layout, capacity and settings without frames and without a ring tail. */
TavoTrack* tavoTrack_newEmptyCopy(const TavoTrack* source);
/** The same with the default capacity. */
TavoTrack* tavoTrack_newEmptyLike(const TavoTrack* source);
/** The frames within a time range. The lowest double as start means the track's begin, the highest as
    duration its end. Time tags count from the start. */
TavoTrack* tavoTrack_newFromTimeRange(const TavoTrack* source, double start, double duration);

/** Copies timing, info, whether there is a label index, and the extra type's user data. */
void tavoTrack_copySettings(TavoTrack* destination, const TavoTrack* source);
/** Copies n frames into a track of any layout, which holds only them afterwards: the first ones, or into a ring
    the newest, at their times. */
void tavoTrack_copyContent(TavoTrack* destination, const TavoTrack* source, int n);

/** Copies frames between tracks; rows and columns that only one of them has are dropped or zero. */
void tavoTrack_copyFramesFrom(TavoTrack* destination, int index, const TavoTrack* source, int sourceIndex,
                              int n, double timeShift);
/** Copies extra elements of one type; different types copy nothing. */
void tavoTrack_copyExtra(TavoTrack* destination, int frame, const TavoTrack* source, int sourceFrame, int n);

/** Copies what of a source lines up in time with n frames from `at` on; frames without a counterpart become
    blank. */
int tavoTrack_copySegmentFrom(TavoTrack* destination, int at, int n, double timeShift,
                              const TavoTrack* source);

/** Merges the frames of time-tagged tracks into `track` by time, in one pass, and commits once. Frames of a
    further track stand before those of equal time. */
int tavoTrack_mergeByTime(TavoTrack* track, const TavoTrack* further);

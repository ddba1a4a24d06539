// Copy and paste between containers, by time.
//
// Times are in milliseconds. Callers hold this container's lock for writing and may read the other one. A
// failure leaves the container whole: every slot filled, names and indices matching.
#pragma once

#include "core/container/record.h"

#include <vector>

// Copies into this container. Its track indices go, its buffers stay; the copies go into buffer 0 and the
// other buffers get empty ones. Each answers the number of tracks, 0 when there is nothing to copy from.
int tavoContainer_copyBufferTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                      double start, double duration);
int tavoContainer_copyTrackTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                     int otherTrackIndex, double start, double duration);

/** Copies the column names of one track index; the list grows as needed. 0 when out of memory. */
bool tavoContainer_setColNameListAt(TavoSymbolArrayList* lists, int index, const TavoSymbolArrayList* others,
                                    int otherIndex);

/** Opens a gap of d ms at time t and answers the track that stands in the slot afterwards. Doesn't commit. */
TavoTrack* tavoContainer_insertTrackGap(TavoContainer* container, int buffer, int trackIndex, double t,
                                        double d);

/** Whether these frames of a time-tagged track are still what stands in a span, perhaps among others at its ends.
    Who names frames names them before the lock is taken, and a recorded ring moves on meanwhile. */
bool tavoTrack_standIn(const TavoTrack* track, int first, int count, double start, double end);

/** Replaces the span [t, t + d] of a track by the span [sourceTime, sourceTime + sourceDuration] of another
    one, or by all of it. Answers the pasted duration, 0 when there is nothing to paste or no such slot, -1
    when the tracks don't fit. `grown` (may be NULL) becomes 1 when the track was replaced by a larger one.
    A track of which no frame stays takes the rate of the other one.
    Without a span nothing is replaced: d = 0 pastes in front of frames that are tagged t, d < 0 behind
    them. With time tags `first` and `count` name the frames that go, for where several share a time. */
double tavoContainer_pasteTrack(TavoContainer* container, int buffer, int trackIndex, double t, double d,
                                const TavoTrack* source, double sourceTime, double sourceDuration,
                                int useSourceDuration, int* grown, int wholeSource, int first = -1,
                                int count = 0);

/** For each track index of the container the one of the other from which a buffer's track is pasted: that of the
    same name when both have the same names, else the one at the same place. */
std::vector<int> tavoContainer_pairTracks(const TavoContainer* container, const TavoContainer* other);

/** Whether the tracks of a buffer can take those of another container's buffer. */
bool tavoContainer_canPasteBuffer(const TavoContainer* container, int buffer, const TavoContainer* other,
                                  int otherBuffer);

/** Inserts a buffer (buffers.h) for the first one of another container. Buffers may differ in their kinds of
    tracks, so its empty tracks are like those of a buffer that can take them. Answers its index, -1 when out of
    memory, or -4 when no buffer can. */
int tavoContainer_insertBufferFor(TavoContainer* container, int index, t_symbol* name, int defaultCapacity,
                                  const TavoContainer* other);

/** Pastes all tracks of a buffer; answers their number, or -1 when they don't fit. */
int tavoContainer_pasteBuffer(TavoContainer* container, int buffer, double t, double d,
                              const TavoContainer* other, int otherBuffer, double sourceTime,
                              double sourceDuration, int* grown);

// Copy and paste between containers, by time.
//
// Times are in milliseconds. Callers hold the lock of `container` for writing and that of `other` for
// reading. After a failure every slot of the container still holds a track, and names and indices match.
#pragma once

#include "core/container/record.h"

#include <vector>

// Copying a range of time out of another container. It replaces all tracks of `container`: the copies go into
// buffer 0, and any further buffers get empty tracks. Each function answers how many tracks were copied.
int tavoContainer_copyBufferTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                      double start, double duration);
int tavoContainer_copyTrackTimeRange(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                     int otherTrackIndex, double start, double duration);
/** Copies `count` whole tracks with their names, from track index `first` on. */
int tavoContainer_copyTracksFrom(TavoContainer* container, const TavoContainer* other, int otherBuffer,
                                 int first, int count);

/** Copies the column names of one track index into another list, which grows as needed. False when out of
    memory, or when there is no such index. */
bool tavoContainer_setColNameListAt(TavoSymbolArrayList* lists, int index, const TavoSymbolArrayList* others,
                                    int otherIndex);

/** Opens a gap of d ms at time t. Answers the track that stands in the slot afterwards, which may be a new
    and larger one, or NULL when out of memory. The caller commits the change. */
TavoTrack* tavoContainer_insertTrackGap(TavoContainer* container, int buffer, int trackIndex, double t,
                                        double d);

/** Whether `count` frames from `first` on are still those that stand between two times of a time-tagged
    track. Further frames may share the time of either end. Callers choose the frames before they take the
    lock, and a ring that is recorded may have moved on since. */
bool tavoTrack_standIn(const TavoTrack* track, int first, int count, double start, double end);

/** What is pasted: a span of a track. */
struct TavoPasteSource
{
    const TavoTrack* track;
    double time = 0, duration = 0;
    bool isWhole = false;      // all of the track's frames, whatever the span says
    bool lastsAsAsked = false; // what follows moves by the duration; else by that of the frames
};

/** Where frames go that are inserted at a time which others have already. */
enum class TavoPasteAmong
{
    before,
    behind
};

/** What a paste replaces: the span [time, time + duration]. Without a duration nothing is replaced. */
struct TavoPastePlace
{
    int buffer, trackIndex;
    double time, duration = 0;
    TavoPasteAmong among = TavoPasteAmong::before;
    int first = -1, count = 0; // the exact frames of a time-tagged track, where several share a time
};

/** Pastes into a track. Answers the pasted duration, 0 when there is nothing to paste or no such slot, -1 when
    the tracks don't fit. `hasGrown` (may be NULL) becomes true when a larger track took the place of the old
    one. When all frames of the track are replaced, it takes the source's rate. */
double tavoContainer_pasteTrack(TavoContainer* container, const TavoPastePlace& place,
                                const TavoPasteSource& source, bool* hasGrown = nullptr);

/** For each track index of the container, the track index of `other` that is pasted into it: the one of the
    same name. Those without a namesake get the remaining ones in order, or -1 when none remains. */
std::vector<int> tavoContainer_pairTracks(const TavoContainer* container, const TavoContainer* other);

/** Whether the tracks of a buffer of `other` fit into those of a buffer of the container. */
bool tavoContainer_canPasteBuffer(const TavoContainer* container, int buffer, const TavoContainer* other,
                                  int otherBuffer);

/** Inserts a buffer (buffers.h) for the first one of another container. Buffers may differ in their kinds of
    tracks, so its empty tracks are like those of a buffer that can take them. Answers its index, -1 when out of
    memory, or -4 when no buffer can. */
int tavoContainer_insertBufferFor(TavoContainer* container, int index, t_symbol* name, int defaultCapacity,
                                  const TavoContainer* other);

/** Pastes all tracks of a buffer over a span of time; answers their number, or -1 when they don't fit. The track
    index of `place` isn't used. */
int tavoContainer_pasteBuffer(TavoContainer* container, const TavoPastePlace& place,
                              const TavoContainer* other, int otherBuffer, double sourceTime,
                              double sourceDuration, bool* hasGrown = nullptr);

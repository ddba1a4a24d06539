// Recording into tracks: single frames from messages, vectors of samples from the audio engine.
//
// A ring takes every frame at its end, whatever the mode is, and is never full. Any other track takes frames
// until it is full. tavoTrack_recordSignal runs on the audio thread: it allocates nothing, and it takes no
// lock while the caller holds the track's gate with a TavoRecorderTurn (track/gate.h).
#pragma once

#include "core/track/record.h"

enum TavoRecordMode : int
{
    TavoRecordAppend,
    TavoRecordInsert,    // at the time given, a single frame behind others of that time
    TavoRecordOverwrite, // from an index or the time given on
    TavoRecordAdd        // like overwriting, but added to the values there
};

/** Records one frame. `*index` is the frame for overwriting and adding, and becomes the index of the frame
    that was written. False when there was no place for it. */
bool tavoTrack_recordFrame(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                           t_symbol* label, int mode, int* index);

/** Records one vector of samples for each channel. `samplePeriod` is in ms. Answers the index behind the last
    frame that was written, or 0 when the track is full; a ring always answers 1.

    When overwriting or adding in a track without time tags, blank frames fill the time between its end and
    the samples. Samples from before its begin are dropped; a vector of only such samples answers 1, too. */
int tavoTrack_recordSignal(TavoTrack* track, double startTime, double samplePeriod, double* const* channels,
                           int channelCount, t_symbol* label, int sampleCount, int mode);

/** How many blank frames a track without time tags needs at its end to reach a time. 0 also for a time for
    which the track has no room, and for rings. */
int tavoTrack_countMissing(const TavoTrack* track, double time);

// Recording into rings. The two functions above call these when the track is a ring.
bool tavoTrack_recordFrameRing(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                               t_symbol* label, int mode, int* index);
int tavoTrack_recordSignalRing(TavoTrack* track, double startTime, double samplePeriod,
                               double* const* channels, int channelCount, t_symbol* label, int sampleCount,
                               int mode);

// Recording into tracks: single frames from messages, vectors of samples from the audio engine.
//
// A ring takes every frame at its end, whatever the mode, and never is full. Any other track takes frames
// until it is. tavoTrack_recordSignal runs on the audio thread: it allocates nothing and takes no lock but
// the one under which the commit calls the track's listeners.
#pragma once

#include "core/track/record.h"

enum TavoRecordMode : int
{
    TavoRecordAppend,
    TavoRecordInsert,    // at the time given
    TavoRecordOverwrite, // from an index or the time given on
    TavoRecordAdd        // the same, added to what is there
};

/**
    Records one frame. `index` names the frame for overwriting and adding, and tells in the end where it went.
    0 when there was no place for it.
*/
bool tavoTrack_recordFrame(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                           t_symbol* label, int mode, int* index);

/**
    Records one vector of samples a channel; the period is that of the samples, in ms. Answers the index
    behind the last frame written, 0 when the track is full; a ring answers 1. Samples of an overdub that come
    before a track without time tags begins have no place; a whole vector of them answers 1, too.
*/
int tavoTrack_recordSignal(TavoTrack* track, double startTime, double samplePeriod, double* const* channels,
                           int channelCount, t_symbol* label, int sampleCount, int mode);

// The same for rings.
bool tavoTrack_recordFrameRing(TavoTrack* track, double time, int valueCount, const t_atom* atoms,
                               t_symbol* label, int mode, int* index);
int tavoTrack_recordSignalRing(TavoTrack* track, double startTime, double samplePeriod,
                               double* const* channels, int channelCount, t_symbol* label, int sampleCount,
                               int mode);

// Parts of a track between two times.
//
// A span holds the frames from its start on and before its end, so spans that follow one another share no
// frame and miss none. An untimed track rounds both times to its frames. An infinite time means all that is
// there.
#pragma once

struct TavoTrack;

struct TavoSpan
{
    double start; // ms
    double end;
    /** Also tagged frames that stand at the end, and the wait of an untagged track for its first frame. */
    bool inclusive = false;
    // With time tags: the frames, where several share a time and not all are meant. -1: all between the times.
    int first = -1;
    int count = 0;
};

/** A new track like this one with the frames of the span alone; its time begins at the span's start. A
    capacity of 0 is as large as needed. NULL without memory. */
TavoTrack* tavoTrack_copySpan(const TavoTrack* track, const TavoSpan& span, int capacity = 0);

/** Whether a track without time tags can count the frames of so many ms more. One with tags needs none. */
bool tavoTrack_canGrowBy(const TavoTrack* track, double duration);

/** Takes the span out of the track's time and commits. False when there was nothing to take. */
bool tavoTrack_removeSpan(TavoTrack* track, const TavoSpan& span);

// Spans of time in a track: copying and removing them.
//
// A span includes the frame at its start and not the one at its end, so consecutive spans share no frame and
// miss none. Infinite times mean the begin and end of the track.
//
// Frames that stood at the same time on several tracks still do after a span was copied or removed. A track
// without time tags may be off by less than a frame, if frames stay in front of the span.
#pragma once

struct TavoTrack;

struct TavoSpan
{
    double start; // ms
    double end;
    /** Includes frames whose time tag is the end. */
    bool inclusive = false;
    /** On a track without time tags, takes just the frames between the two times. Without `exact`, both times
        are rounded to the nearest frame if frames stay in front of the span. */
    bool exact = false;
    // On a time-tagged track, the exact frames, since several may share a time. `first` -1: all between the
    // two times.
    int first = -1;
    int count = 0;
};

/** Copies the span into a new track, whose time begins at the start of the span: time before the first frame
    is its sample offset. With a capacity of 0 the track is as large as needed. NULL when out of memory. */
TavoTrack* tavoTrack_copySpan(const TavoTrack* track, const TavoSpan& span, int capacity = 0);

/** Whether the number of frames stays in range when a track gets that many ms longer. Always true with time
    tags, since blank time needs no frames there. */
bool tavoTrack_canGrowBy(const TavoTrack* track, double duration);

/** Removes the span: the frames behind it move back in time. Commits. False when there was nothing to
    remove. */
bool tavoTrack_removeSpan(TavoTrack* track, const TavoSpan& span);

// The times of a track's frames, in milliseconds.
//
// On a track without time tags, frame i stands i sample periods after the sample offset; on a ring that has
// dropped frames, the ring offset is added. On a track with time tags each frame has its own time, and frames
// are in the order of their times. Searches take a `hint`: the frame at which to begin, or -1. A caller that
// moves forward in time and passes the last result as the hint finds the next frame almost at once.
#pragma once

#include "core/track/record.h"

constexpr double TavoMinSampleRate = 1.1574074074e-5; // Hz, a frame a day
constexpr double TavoMinSamplePeriod = 9.31322575e-7; // ms

/** How far behind the end of a span a time tag still counts as inside, in ms. The end is often calculated as
    start + duration, and then comes out a hair before the frame that stands there. */
constexpr double TavoSpanTolerance = 1e-5;

// Setters and getters of the timing. Setters note the change. tavoTrack_setSampleOffset does nothing on a
// track with time tags, tavoTrack_setEndTime nothing on a track without.
void tavoTrack_setSampleRate(TavoTrack* track, double rate);
void tavoTrack_setSamplePeriod(TavoTrack* track, double period);
void tavoTrack_setSampleOffset(TavoTrack* track, double ms);
void tavoTrack_setEndTime(TavoTrack* track, double ms);
double tavoTrack_getSampleRate(const TavoTrack* track);
double tavoTrack_getSamplePeriod(const TavoTrack* track);
double tavoTrack_getSampleOffset(const TavoTrack* track);

/** The tag of frame i; the track must have time tags. */
double tavoTrack_getTimeTag(const TavoTrack* track, int i);
/** The time of frame i on any track. */
double tavoTrack_getFrameTime(const TavoTrack* track, int i);
double tavoTrack_getBeginTime(const TavoTrack* track);
/** The time of the last frame, or the explicit end when that is later. */
double tavoTrack_getLastTime(const TavoTrack* track);
/** The time at which the last frame ends. On a ring without time tags, the time of dropped frames isn't
    counted. On a time-tagged track, `durationColumn` is the column that holds the durations of the frames, or
    -1 when there is none. */
double tavoTrack_getEndTime(const TavoTrack* track, int durationColumn);
double tavoTrack_getMeanPeriod(const TavoTrack* track);

/** Whether the end time of a time-tagged track was set explicitly ("own end"), instead of following from its
    last frame. */
bool tavoTrack_hasOwnEnd(const TavoTrack* track);
/** Moves the own end, if there is one, after an edit that replaced `closed` ms at time t by `opened` ms. */
void tavoTrack_moveOwnEnd(TavoTrack* track, double t, double closed, double opened);
/** Gives a piece that was copied from a track between two times the track's own end, if there is one, limited
    to that range. */
void tavoTrack_takeOwnEnd(TavoTrack* piece, const TavoTrack* track, double start, double stop);

/** Raises time tags from a frame on that are earlier than the tag before them. */
void tavoTrack_keepTagsInOrder(TavoTrack* track, int from);
/** Sets a time tag, limited to the range between the tags of its neighbours. */
void tavoTrack_setTimeClamped(TavoTrack* track, int i, double t);
/** Sets a time tag and moves the frame to its place in the order of times. */
void tavoTrack_setTimeSorted(TavoTrack* track, int i, double t);

/** The last frame at or before t, -1 before the first. */
int tavoTrack_getCurrentIndex(const TavoTrack* track, double t, int hint);
/** The first frame at or after t, `size` when there is none. */
int tavoTrack_getNextIndex(const TavoTrack* track, double t, int hint);
/** The frame nearest to t; of two that are equally near, the later one. An empty track answers the hint. */
int tavoTrack_getNearestIndex(const TavoTrack* track, double t, int hint);
/** The frame at or before t and how far t lies on the way to the next, from 0 to 1. */
int tavoTrack_getInterIndex(const TavoTrack* track, double t, int hint, double* fraction);

/** Inserts dt ms of blank time at time t: frames behind it get later. */
void tavoTrack_insertTime(TavoTrack* track, double t, double dt);
/** Removes the frames from t to t + dt, both ends included, and moves what follows back by dt. Answers how
    many frames went. For a span that ends before its end, so that neighbouring spans share no frame, see
    container/messages/timeSpans.h. */
int tavoTrack_removeTime(TavoTrack* track, double t, double dt);

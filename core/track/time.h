// The time of a track, in milliseconds.
//
// Without time tags, frame i stands at i periods behind the sample offset; with them, each frame has its own
// time and the order of frames is the order of times. A wrapped ring without tags has moved on by its ring
// offset. Searches take a frame at which to begin, or -1: who walks forward in time and hands back the last
// result pays next to nothing a step.
#pragma once

#include "core/track/record.h"

constexpr double TavoMinSampleRate = 1.1574074074e-5; // Hz, a frame a day
constexpr double TavoMinSamplePeriod = 9.31322575e-7; // ms

// Setters raise the timing flag. The offset is for tracks without time tags, the end time for those with
// them; aimed at the other kind they do nothing.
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
/**
    Where the track ends: behind its last frame. With time tags, a column may hold the frames' durations (or
    -1).
*/
double tavoTrack_getEndTime(const TavoTrack* track, int durationColumn);
double tavoTrack_getMeanPeriod(const TavoTrack* track);

/** Whether a time-tagged track has an end that was set, and doesn't just follow from its last frame. */
bool tavoTrack_hasOwnEnd(const TavoTrack* track);
/** Lets such an end follow an edit that puts `opened` ms in the place of `closed` ms at time t. */
void tavoTrack_moveOwnEnd(TavoTrack* track, double t, double closed, double opened);
/** Gives a piece of a track, from start to stop, as much of that track's own end as falls into it. */
void tavoTrack_takeOwnEnd(TavoTrack* piece, const TavoTrack* track, double start, double stop);

/** Raises the tags from a frame on that stand earlier than the one before them. */
void tavoTrack_keepTagsInOrder(TavoTrack* track, int from);
/** Sets a tag, kept between those of its neighbours. */
void tavoTrack_setTimeClamped(TavoTrack* track, int i, double t);
/** Sets a tag and moves the frame to where it belongs. */
void tavoTrack_setTimeSorted(TavoTrack* track, int i, double t);

/** The last frame at or before t, -1 before the first. */
int tavoTrack_getCurrentIndex(const TavoTrack* track, double t, int hint);
/** The first frame at or after t, `size` when there is none. */
int tavoTrack_getNextIndex(const TavoTrack* track, double t, int hint);
/** The frame nearest to t; of two that are equally near, the later one. An empty track answers the hint. */
int tavoTrack_getNearestIndex(const TavoTrack* track, double t, int hint);
/** The frame at or before t and how far t lies on the way to the next, from 0 to 1. */
int tavoTrack_getInterIndex(const TavoTrack* track, double t, int hint, double* fraction);

/** Opens dt ms at time t. */
void tavoTrack_insertTime(TavoTrack* track, double t, double dt);
/** Removes the frames from t to t + dt, both ends included, and moves what follows back by dt. Answers how many frames
    went. For a span that ends before its end, so that neighbouring spans share no frame, see
    container/messages/timeSpans.h. */
int tavoTrack_removeTime(TavoTrack* track, double t, double dt);

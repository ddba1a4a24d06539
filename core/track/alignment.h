// Keeping tracks together in time.
//
// Frames that stood at the same time on several tracks still do after time was removed, opened, copied or joined.
// A track without time tags can only get or lose whole frames, but its first frame can have any time. So when an
// edit begins before the first frame, the part that isn't a whole frame goes into the first frame's time.
#pragma once

#include "core/track/record.h"

/** Sets the time of the first frame of a track without time tags. All others move with it. */
void tavoTrack_setBeginTime(TavoTrack* track, double ms);

/** Gives a piece of a track without time tags, which begins with frame `first`, the times that its frames have
    in the track, counted from `start`. Minus infinity counts them as the track does. */
void tavoTrack_takeBegin(TavoTrack* piece, const TavoTrack* track, int first, double start);

/** Whether a track without time tags has a frame before a time. If it has none, an edit at that time is free
    to choose the time of the first frame that stays. */
bool tavoTrack_hasFrameBefore(const TavoTrack* track, double t);

/** For a span of time that begins at `start`, in a track without time tags: the first frame at or after time
    t. If frames stay in front of the span, t is rounded to the nearest frame. Cutting and pasting use this
    for both ends of a span, so they find the same frames. */
int tavoTrack_findSpanEdge(const TavoTrack* track, double start, double t);

/** The blank frames that open a gap of time in a track without time tags, and the new time of its first
    frame. */
struct TavoGap
{
    int64_t at;
    int64_t frames;
    double begin;
};
/** A gap of dt ms at time t. It takes no frames behind the end of the track. */
TavoGap tavoTrack_findGap(const TavoTrack* track, double t, double dt);

/** Appends the frames of `further` behind the last time of `track`, which has room for them. Without time
    tags, blank frames stand for the time before the first of them. Commits nothing. */
void tavoTrack_appendTrack(TavoTrack* track, const TavoTrack* further);
/** How many frames `tavoTrack_appendTrack` appends. `isFirst`: the track has no frames yet. */
int64_t tavoTrack_framesToAppend(const TavoTrack* further, bool isFirst, double samplePeriod);

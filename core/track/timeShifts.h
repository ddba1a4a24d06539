// How an edit has moved time in a track, for listeners that stand somewhere in time without having a frame
// there, as recorders do. Frames, an own end and a recording all move by the same formula, so they stay
// together.
//
// The numbers belong to the notes of a commit (listeners.h), but are kept apart from the track, since few
// tracks ever need them.
#pragma once

#include "core/track/record.h"

#include <algorithm>
#include <span>

/** An edit has taken out `closed` ms at a time, and put in `opened` ms there. */
struct TavoTimeShift
{
    double at, closed, opened;

    /** Where a time is after the edit. */
    double move(double time) const { return time < at ? time : std::max(time - closed, at) + opened; }
};

/** What a commit tells beside the other flags (record.h): time was cut out or inserted, also where no frame
    has moved. */
constexpr uint32_t TavoTrackTimeShifted = 2048;

/** Notes an edit of time for the next commit. */
void tavoTrack_noteTimeShift(TavoTrack* track, const TavoTimeShift& shift);

/** The edits of time, one after the other, that the commit tells which is calling a listener with these
    flags. */
std::span<const TavoTimeShift> tavoTrack_getTimeShifts(const TavoTrack* track, uint32_t flags);

/** Removes the notes: when a track is freed, or when its next commit shall not tell of them. */
void tavoTrack_forgetTimeShifts(const TavoTrack* track);

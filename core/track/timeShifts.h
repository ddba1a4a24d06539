// Tells listeners of a track how an edit has moved time, for example when a second was cut out.
//
// Recorders need this, since the track may have no frame yet at the time where they are. Frames, the end time
// of a track and recorders all move by TavoTimeShift::move, so they stay together.
//
// The shifts belong to the notes of a commit (listeners.h), but are kept outside the record of the track,
// since few tracks ever need them.
#pragma once

#include "core/track/record.h"

#include <algorithm>
#include <span>

/** An edit that has removed `closed` ms at the time `at`, and inserted `opened` ms there. */
struct TavoTimeShift
{
    double at, closed, opened;

    /** Where a time is after the edit. */
    double move(double time) const { return time < at ? time : std::max(time - closed, at) + opened; }
};

/** A flag of a commit, beside those in record.h: time was cut out or inserted, even if no frame has moved. */
constexpr uint32_t TavoTrackTimeShifted = 2048;

/** Notes an edit of time for the next commit. */
void tavoTrack_noteTimeShift(TavoTrack* track, const TavoTimeShift& shift);

/** For a listener that is called with these flags: the edits of time since the last commit, in order. */
std::span<const TavoTimeShift> tavoTrack_getTimeShifts(const TavoTrack* track, uint32_t flags);

/** Removes the edits of time, when a track is freed or its next commit shall not tell of them. */
void tavoTrack_forgetTimeShifts(const TavoTrack* track);

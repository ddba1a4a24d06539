// The class "tavotrack.javascript": one track, for scripts.
//
// A bridge stays with its track wherever that moves in the container, and goes over to one that takes its
// place. When the track is removed it is unbound: it never slips onto a neighbour. Matrix rows and columns
// count from 1 here, except in the statistics; frames count from 0, from the oldest one.
#pragma once

#include "objects/javascript/bridge.h"

#include <mutex>

struct TavoTrackJavascript
{
    t_object object;
    MaxTavo* data = nullptr;

    std::mutex lock; // the container's events come on any thread
    TavoTrackRef track;
    int32_t bufferIndex = -1; // where it was seen last
    int32_t trackIndex = -1;
    t_symbol* trackName = nullptr;
    int64_t arrivals = 0; // tracks that had come into the container by then
};

/** The track of a bridge for the time of one call; false when it has none. */
struct TavoBoundTrack
{
    explicit TavoBoundTrack(t_object* bridge);
    explicit operator bool() const { return track; }

    TavoTrackJavascript* x;
    TavoTrackRef held;
    TavoTrack* track;
    int bufferIndex, trackIndex;
};

/** A new bridge as a method's answer: on the track of a slot, or unbound if there is no such slot. */
t_atom tavotrackjavascript_newOn(MaxTavo* data, int buffer, int trackIndex);

// The methods that read and write frames (trackFrames.cpp), and those for the track as a whole
// (trackMethods.cpp)
void tavotrackjavascript_addFrameMethods(t_class* c);
void tavotrackjavascript_addTrackMethods(t_class* c);

// The class "tavotrack.javascript": one track, for scripts.
//
// A bridge (the script's object) keeps its track, wherever the track is moved in the container, and goes over
// to a track that replaces it. When the track is removed, the bridge has no track: it never takes a
// neighbouring one. Matrix rows and columns count from 1 here, except in the statistics. Frames count from 0,
// beginning with the oldest one.
#pragma once

#include "objects/javascript/bridge.h"

#include <mutex>
#include <string>

struct TavoTrackJavascript
{
    t_object object;
    MaxTavo* data = nullptr;

    std::mutex lock; // needed because the container's events come on any thread
    TavoTrackRef track;
    int32_t bufferIndex = -1; // the track's last known place
    int32_t trackIndex = -1;
    t_symbol* trackName = nullptr;
    int64_t arrivals = 0; // the container's count of added tracks when the bridge last looked
};

/** The track of a bridge during one call. Converts to false if the bridge has none. */
struct TavoBoundTrack
{
    explicit TavoBoundTrack(t_object* bridge);
    explicit operator bool() const { return track; }

    TavoTrackJavascript* x;
    TavoTrackRef held;
    TavoTrack* track;
    int bufferIndex, trackIndex;
};

/** The name of the track, or its number, for warnings. */
std::string tavotrackjavascript_nameTrack(const TavoBoundTrack& on);

/** Makes a new bridge as the result of a method. It has the track of the given slot, or none if the slot
    doesn't exist. */
t_atom tavotrackjavascript_newOn(MaxTavo* data, int buffer, int trackIndex);

// The methods that read and write frames (trackFrames.cpp), and those for the track as a whole
// (trackMethods.cpp)
void tavotrackjavascript_addFrameMethods(t_class* c);
void tavotrackjavascript_addTrackMethods(t_class* c);

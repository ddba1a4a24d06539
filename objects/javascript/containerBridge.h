// The class "tavo.javascript": a container, for scripts.
//
// Arguments count buffers and tracks from 1; the two attributes count from 0, and may stand beyond the last
// one. A call with arguments that are missing or name nothing does nothing.
#pragma once

#include "container/messages/reply.h"
#include "objects/javascript/bridge.h"

struct TavoJavascript
{
    t_object object;
    MaxTavo* data = nullptr;
    TavoReplyList pendingReplies;
    int32_t bufferIndex = 0; // that gets new tracks
    int32_t trackIndex = 0;  // that gets a track pasted into a buffer
};

/** The container of a bridge for the time of one call; false when it has none. */
struct TavoBridgedContainer
{
    explicit TavoBridgedContainer(t_object* bridge);
    explicit operator bool() const { return container; }

    // An argument as an index from 0, or -1 when there is no such buffer or track. The container is locked.
    int findBuffer(TavoAtoms atoms, size_t i) const;
    int findTrack(TavoAtoms atoms, size_t i) const;

    void notify(int event, int buffer = -1, int trackIndex = -1) const;

    TavoJavascript* x;
    MaxTavoHold hold; // whoever hears of a change may make the bridge leave
    TavoContext context;
    TavoContainer* container;
};

// The methods by subject (containerTracks.cpp, containerBuffers.cpp, containerFiles.cpp)
void tavojavascript_addTrackMethods(t_class* c);
void tavojavascript_addBufferMethods(t_class* c);
void tavojavascript_addFileMethods(t_class* c);

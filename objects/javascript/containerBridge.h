// The class "tavo.javascript": a container, for scripts.
//
// Arguments count buffers and tracks from 1. The two attributes count from 0, and may be greater than the
// last index. A call does nothing if arguments are missing or name something that doesn't exist.
#pragma once

#include "container/messages/reply.h"
#include "objects/javascript/bridge.h"

struct TavoJavascript
{
    t_object object;
    MaxTavo* data = nullptr;
    TavoReplyList pendingReplies;
    int32_t bufferIndex = 0; // the buffer that gets new tracks
    int32_t trackIndex = 0;  // the track that gets what is pasted into a buffer
};

/** The container of a bridge during one call. Converts to false if the bridge has none. */
struct TavoBridgedContainer
{
    explicit TavoBridgedContainer(t_object* bridge);
    explicit operator bool() const { return container; }

    // These two return an argument as an index from 0, or -1 if there is no such buffer or track. The
    // container must be locked.
    int findBuffer(TavoAtoms atoms, size_t i) const;
    int findTrack(TavoAtoms atoms, size_t i) const;

    void notify(int event, int buffer = -1, int trackIndex = -1) const;

    TavoJavascript* x;
    MaxTavoHold hold; // needed because a listener may make the bridge leave its container
    TavoContext context;
    TavoContainer* container;
};

// The methods by subject (containerTracks.cpp, containerBuffers.cpp, containerFiles.cpp)
void tavojavascript_addTrackMethods(t_class* c);
void tavojavascript_addBufferMethods(t_class* c);
void tavojavascript_addFileMethods(t_class* c);

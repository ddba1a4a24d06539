// The box "tavo.track": reads, edits and saves one track.
//
// Besides what all track clients have, it has a choice of matrix row and column, which applies to all
// messages about values, and a window that shows the track.
#pragma once

#include "container/messages/reply.h"
#include "core/vocabulary/selection.h"
#include "objects/client/attributes.h"
#include "objects/client/client.h"

struct TavoTrackBox
{
    TavoTrackClient client;

    // Guarded by the client's lock.
    int32_t row = TavoAll;
    int32_t column = TavoAll; // -1: no column has the name `columnName`
    t_symbol* columnName = nullptr;

    void* dataOutlet = nullptr;
    void* infoOutlet = nullptr;
    void* parameterOutlet = nullptr;

    void* refreshQueue = nullptr; // called when the box has another track
    void* ringQueue = nullptr;    // called when the track's ring has moved on
    void* windowQueue = nullptr;  // called when the container has changed
    TavoReplyList pendingReplies;

    // The window; all NULL while it is closed. Main thread.
    t_object* window = nullptr;
    t_object* view = nullptr;
    t_object* editor = nullptr; // the `itavo` box
};

// The messages that edit and read frames (frameMessages.cpp), and those about the track as a whole
// (trackMessages.cpp)
void tavotrack_addFrameMessages(t_class* c);
void tavotrack_addTrackMessages(t_class* c);

/** To be called before frames of the track are removed. Warns if the buffer of the box is missing, so that
    they are frames of another buffer. */
void tavotrack_warnOfOtherBuffer(TavoTrackBox* x, const TavoTrack* track);

// The window (window.cpp). All of it is for the main thread.
void tavotrack_open(TavoTrackBox* x, t_symbol* selector, long ac, t_atom* av);
void tavotrack_close(TavoTrackBox* x, t_symbol* selector, long ac, t_atom* av);
/** Shows only the view of the current track. */
void tavotrack_showTrack(TavoTrackBox* x);
/** Forgets the window when one of its parts is being freed. */
void tavotrack_noteFreed(TavoTrackBox* x, const void* object);

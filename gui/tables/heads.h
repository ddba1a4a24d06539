// The functions that every table begins with, for each sort of data. The table of a kind of view starts as a
// copy of one of these heads, and adds its own functions.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

/** For tracks. The data handles are a track and its container. */
WexaGuiInterface itavo_trackHead(const char* name);
/** For a track that is shown alone, without the tracks of its slot in other buffers. */
WexaGuiInterface itavo_singleTrackHead(const char* name);
/** For buffer~ objects. The data handles are a buffer~ and the `AudioBufferArrayRef` that it came from. */
WexaGuiInterface itavo_bufferHead(const char* name, const char* kind);
/** For containers. The first data handle is a container, and each kind of view decides what the second one
    is. */
WexaGuiInterface itavo_containerHead(const char* name);

/** Removes elements, for kinds of views whose elements are the frames of a track. */
void itavo_removeFrames(WexaData, FrameRange);

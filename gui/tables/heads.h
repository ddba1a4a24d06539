// The members that every table begins with, for each sort of data. A kind's table starts from one of these
// and fills in its own members.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

/** The handles are a track and its container. */
WexaGuiInterface itavo_trackHead(const char* name);
/** The same for a track that is shown without its like in other buffers. */
WexaGuiInterface itavo_singleTrackHead(const char* name);
/** The handles are a buffer~ and the `AudioBufferArrayRef` that it came from. */
WexaGuiInterface itavo_bufferHead(const char* name, const char* kind);
/** The data handle is a container. The other handle is the kind's own business. */
WexaGuiInterface itavo_containerHead(const char* name);

/** For the kinds whose elements are the frames of a track. */
void itavo_removeFrames(WexaData, FrameRange);

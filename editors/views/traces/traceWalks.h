// Drawing the traces of all frames in sight. Where several frames fall on one pixel, they are drawn together.
#pragma once

#include "editors/views/traces/tracePen.h"

void drawTaggedTraces(TracePen&, const TraceFrames&, const Plot&);
/** The scale is from frame numbers to pixels. */
void drawSampledTraces(TracePen&, const TraceFrames&, Scale frameScale, int length);

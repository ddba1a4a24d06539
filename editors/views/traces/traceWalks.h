// Drawing the traces of all frames in sight. Where several frames fall on one pixel, they are drawn together.
#pragma once

#include "editors/views/traces/tracePen.h"

void drawTaggedTraces(TracePen&, const TraceFrames&, const Plot&);
/** The scale is from frame numbers to pixels. From two frames a pixel on, only the first row is drawn. */
void drawSampledTraces(TracePen&, const TraceFrames&, Scale frameScale, int length);

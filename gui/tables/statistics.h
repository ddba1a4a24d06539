// Statistics over the values of frames, for the tables that tell views their ranges and depths.
//
// Values that are not finite take no part, except that they count in the divisor of mean and deviation.
#pragma once

#include "editors/framework/interfaces/frameData.h"
#include "editors/framework/interfaces/statistics.h"

/** In place of an element's index: all values of each frame. */
constexpr int everyElement = -1;

// The element is counted row by row. Where it doesn't exist, there are no values.
ValueRange itavo_findRange(const FrameData&, FrameRange, int element);
ValueExtrema itavo_findExtrema(const FrameData&, FrameRange, int element);
ValueDeviation itavo_findDeviation(const FrameData&, FrameRange, int element);

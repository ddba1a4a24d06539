// Statistics over the values of frames, for the tables that tell views their ranges and depths.
//
// Values that are not finite take no part, except that they count in the divisor of mean and deviation.
#pragma once

#include "editors/framework/interfaces/frameData.h"
#include "editors/framework/interfaces/statistics.h"

/** Stands for all values of each frame, where the index of an element is expected. */
constexpr int everyElement = -1;

// Elements are counted row by row. An element that doesn't exist has no values.
ValueRange itavo_findRange(const FrameData&, FrameRange, int element);
ValueExtrema itavo_findExtrema(const FrameData&, FrameRange, int element);
ValueDeviation itavo_findDeviation(const FrameData&, FrameRange, int element);

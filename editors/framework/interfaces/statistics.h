// What tables tell about many values at once, so that views can choose their bounds and colours.
// Values that are not finite take no part.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <limits>

/** The range of no values at all: joined with any other, it gives that one. */
constexpr ValueRange noValues{std::numeric_limits<float>::max(), -std::numeric_limits<float>::max()};

struct ValueExtrema
{
    ValueRange outer = noValues; // least and greatest value
    ValueRange inner = noValues; // the least above the least, and the greatest below the greatest
};

struct ValueDeviation
{
    double mean = 0;
    double deviation = 0;
};

// What the columns of a set of vectors are like, and the units that follow from it.
#pragma once

#include "knn/kdtree.h"

#include <optional>

struct ColumnStatistics
{
    float min = 0;
    float max = 0;
    float mean = 0;
    float median = 0;
    float deviation = 0;
};

/** The values of the attribute "scaling". Any other number acts as Off. */
enum class Scaling : int
{
    Off,
    MinMax,        // 0 is a column's least value, 1 its greatest
    MeanDeviation, // 0 is its mean, 1 a standard deviation more
};

/** Of each of the first `ndim` columns; nothing when a value is infinite or no number. There must be vectors. */
std::optional<std::vector<ColumnStatistics>> knnStatistics_measure(std::span<const zan_kdtree_block> blocks,
                                                                   int ndim);

float knnStatistics_toDataUnits(const ColumnStatistics& column, Scaling scaling, float value);
/** A column whose values are all alike has the unit 1 here. */
float knnStatistics_fromDataUnits(const ColumnStatistics& column, Scaling scaling, float value);

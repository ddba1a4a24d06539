// Statistics of the columns of a set of vectors, and scaling values by them.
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
    MinMax,        // 0 is a column's smallest value, 1 its largest
    MeanDeviation, // 0 is a column's mean, 1 is one standard deviation above it
};

/** The statistics of the first `ndim` columns. Nothing when a value is infinite or NaN. There must be at
    least one vector. */
std::optional<std::vector<ColumnStatistics>> knnStatistics_measure(std::span<const zan_kdtree_block> blocks,
                                                                   int ndim);

float knnStatistics_toDataUnits(const ColumnStatistics& column, Scaling scaling, float value);
/** Scales a value of a column. When all values of the column are equal, they are only shifted. */
float knnStatistics_fromDataUnits(const ColumnStatistics& column, Scaling scaling, float value);

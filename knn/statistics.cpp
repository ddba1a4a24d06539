// Calculates the figures of each column. One column at a time is gathered into the same buffer, where the
// median may reorder it. The deviation takes a second pass, around the mean: a sum of plain squares would
// drown small differences between large values.

#include "knn/statistics.h"

#include "core/support/rankSelection.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

std::optional<ColumnStatistics> measure(std::span<float> values)
{
    const double count = double(values.size());
    const double mean = std::accumulate(values.begin(), values.end(), 0.0) / count;
    if (!std::isfinite(mean)) return std::nullopt;

    ColumnStatistics column = {.min = values[0], .max = values[0], .mean = float(mean)};
    double squares = 0;
    for (const float value : values) {
        column.min = std::min(column.min, value);
        column.max = std::max(column.max, value);
        squares += (value - mean) * (value - mean);
    }
    column.deviation = column.min < column.max ? float(std::sqrt(squares / count)) : 0;
    column.median = zan_selection(values.data(), int(values.size()), (count - 1) / 2);
    return column;
}

struct Unit
{
    float zero = 0;
    float size = 1;
};

Unit unitOf(const ColumnStatistics& column, Scaling scaling)
{
    if (scaling == Scaling::MinMax) return {column.min, column.max - column.min};
    if (scaling == Scaling::MeanDeviation) return {column.mean, column.deviation};
    return {};
}

}

std::optional<std::vector<ColumnStatistics>> knnStatistics_measure(std::span<const zan_kdtree_block> blocks,
                                                                   int ndim)
{
    size_t count = 0;
    for (const zan_kdtree_block& block : blocks) count += size_t(block.count);
    std::vector<float> values(count);

    std::vector<ColumnStatistics> columns;
    for (int c = 0; c < ndim; c++) {
        float* next = values.data();
        for (const zan_kdtree_block& block : blocks)
            for (int i = 0; i < block.count; i++) *next++ = block.vector(i)[c];
        const auto column = measure(values);
        if (!column) return std::nullopt;
        columns.push_back(*column);
    }
    return columns;
}

float knnStatistics_toDataUnits(const ColumnStatistics& column, Scaling scaling, float value)
{
    const Unit unit = unitOf(column, scaling);
    return value * unit.size + unit.zero;
}

float knnStatistics_fromDataUnits(const ColumnStatistics& column, Scaling scaling, float value)
{
    const Unit unit = unitOf(column, scaling);
    return (value - unit.zero) / (unit.size == 0 ? 1 : unit.size);
}

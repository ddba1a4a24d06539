// The choice of columns, their bands and their ranges. All bands have the same whole number of pixels; the
// pixels left over lie between them.

#include "editors/framework/drawing/columns.h"

#include <numeric>

Indices validIndices(const Indices& given, int count)
{
    std::vector<bool> taken(size_t(std::max(count, 0)));
    Indices valid;
    for (const int index : given) {
        if (index < 0 || index >= count || taken[size_t(index)]) continue;
        taken[size_t(index)] = true;
        valid.push_back(index);
    }
    return valid;
}

Indices allIndices(int count)
{
    Indices all(size_t(std::max(count, 0)));
    std::iota(all.begin(), all.end(), 0);
    return all;
}

ColumnBand ColumnBands::band(int position) const
{
    if (superposed || count < 1) return {0, axes.breadth};
    const double size = double(axes.breadth) / count;
    return {int(axes.vertical ? axes.breadth - (position + 1) * size : position * size), int(size)};
}

int ColumnBands::positionAt(juce::Point<int> pixel) const
{
    const double position = axes.fromXY(pixel).across * count / oneIfZero(axes.breadth);
    return Interval<int>{0, count - 1}.clamp(saturatedInt(position));
}

PixelRange acrossOf(const Axes& axes, ColumnBand band)
{
    const double start = axes.vertical ? axes.breadth - band.start - band.size : band.start;
    return {start, start + band.size};
}

void ColumnRanges::setPairs(const std::vector<double>& pairs)
{
    ValueRange range;
    for (size_t i = 0; i < ranges.size(); ++i) {
        if (2 * i < pairs.size())
            range = between(pairs[2 * i], 2 * i + 1 < pairs.size() ? pairs[2 * i + 1] : 0);
        if (isFiniteValue(range.lower) && isFiniteValue(range.upper)) ranges[i] = range;
    }
}

std::vector<double> ColumnRanges::getPairs() const
{
    std::vector<double> pairs;
    for (int column = 0; column < count(); ++column)
        pairs.insert(pairs.end(), {(*this)[column].lower, (*this)[column].upper});
    return pairs;
}

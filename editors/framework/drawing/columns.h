// What views of several columns share: which columns are shown, the band of each, and a value range for each.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/editor/settings.h"

/** The valid entries of a list, each once, in the order given. */
Indices validIndices(const Indices&, int count);
/** 0 to count - 1. */
Indices allIndices(int count);

/**
    Divides an area into bands, from the edge of the high values on. Superposed columns have the whole area.
*/
struct ColumnBands
{
    Axes axes;
    int count = 1;
    bool superposed = false;

    ColumnBand band(int position) const;
    /** The band at a pixel, or the nearest one. */
    int positionAt(juce::Point<int>) const;
};

/** The pixels of a band, measured across. */
PixelRange acrossOf(const Axes&, ColumnBand);

/** A value range for each column. One that was never set, or doesn't exist, reads as 0 to 0. */
class ColumnRanges
{
public:
    explicit ColumnRanges(int columns = 0) { resize(columns); }

    int count() const { return int(ranges.size()); }
    /** Sets the number of columns. If it changes, all ranges are forgotten. */
    void resize(int columns)
    {
        if (columns != count()) ranges.assign(size_t(std::max(columns, 0)), std::nullopt);
    }
    bool isSet(int column) const { return has(column) && ranges[size_t(column)]; }
    bool hasAny() const
    {
        return std::ranges::any_of(ranges, [](const auto& range) { return range.has_value(); });
    }
    ValueRange operator[](int column) const { return isSet(column) ? *ranges[size_t(column)] : ValueRange{}; }

    void set(int column, ValueRange range)
    {
        if (has(column)) ranges[size_t(column)] = range;
    }
    void setAll(ValueRange range) { std::ranges::fill(ranges, range); }
    /** Takes a list of lower and upper ends. Its last pair serves all further columns. */
    void setPairs(const std::vector<double>&);
    std::vector<double> getPairs() const;

private:
    bool has(int column) const { return column >= 0 && column < count(); }

    std::vector<std::optional<ValueRange>> ranges;
};

// Where the rows and columns of a table lie in its display, and which of them are in sight.
//
// Rows are all of one height, and the edges of the columns are kept as sums, so no question here costs more than a
// bisection, however large the table is. Pixels count from the corner of the display, headers included.
#pragma once

#include "editors/framework/drawing/axes.h"

#include <vector>

/** Either may be -1, for none. */
struct CellIndex
{
    int row = -1;
    int column = -1;

    bool exists() const { return row >= 0 && column >= 0; }
    bool operator==(const CellIndex&) const = default;
};

struct CellGrid
{
    int width = 0;
    int height = 0;
    int left = 0; // what the row header takes, if it is shown
    int top = 0;  // and the column header
    int rowHeight = 1;
    int numRows = 0;
    std::vector<double> edges{0}; // one more than there are columns
    juce::Point<double> scroll;   // whole pixels

    int numColumns() const { return int(edges.size()) - 1; }
    juce::Point<double> totalSize() const { return {edges.back(), double(numRows) * rowHeight}; }
    /** The part of the display that has cells. */
    juce::Rectangle<int> body() const { return {left, top, width - left, height - top}; }

    // Within the whole table, as the scroll bars count.
    ValueRange rowSpan(int row) const { return {double(row) * rowHeight, (row + 1.0) * rowHeight}; }
    ValueRange columnSpan(int column) const { return {edges[size_t(column)], edges[size_t(column) + 1]}; }

    // In the display. One past the last row or column gives the far edge.
    int rowY(int row) const { return saturatedInt(top + double(row) * rowHeight - scroll.y); }
    int columnX(int column) const { return saturatedInt(left + edges[size_t(column)] - scroll.x); }
    int columnWidth(int column) const { return int(columnSpan(column).extent()); }
    juce::Rectangle<int> area(CellIndex cell) const
    {
        return {columnX(cell.column), rowY(cell.row), columnWidth(cell.column), rowHeight};
    }

    /** -1 in a header, and beyond the last. */
    int rowAt(int y) const { return y > top && rowsBefore(y) < numRows ? rowsBefore(y) : -1; }
    int columnAt(int x) const { return x > left && columnsBefore(x) < numColumns() ? columnsBefore(x) : -1; }
    CellIndex cellAt(juce::Point<int> pixel) const { return {rowAt(pixel.y), columnAt(pixel.x)}; }
    bool has(CellIndex cell) const
    {
        return cell.exists() && cell.row < numRows && cell.column < numColumns();
    }

    /** The rows in sight, also those that an edge cuts. */
    FrameRange visibleRows() const { return fromTo(rowsBefore(top), rowsBefore(height - 1), numRows); }
    FrameRange visibleColumns() const
    {
        return fromTo(columnsBefore(left + 1), columnsBefore(width), numColumns());
    }

private:
    int rowsBefore(int y) const { return saturatedInt((y - top + scroll.y) / rowHeight); }
    /** The line between two columns belongs to the first. */
    int columnsBefore(int x) const
    {
        return int(std::lower_bound(edges.begin() + 1, edges.end(), x - left + scroll.x) - edges.begin()) - 1;
    }
    static FrameRange fromTo(int first, int last, int count)
    {
        return {first, std::max(std::min(last + 1, count) - first, 0)};
    }
};

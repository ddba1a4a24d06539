// The settings of the matrix view, and the sizes and places that follow from them.
//
// Whatever may move a row or a column ends in `layOut`. Scrolling doesn't: it only shifts the grid.
#include "editors/framework/interfaces/editorListener.h"
#include "editors/views/matrix/matrixEditor.h"

namespace {

constexpr int barThickness = 10;
// When both bars show, each stops this many pixels short of its far end. That leaves a 6 by 6
// corner, which drawInDisplayMode fills.
constexpr int barCorner = 6;
constexpr int leastRowHeader = 30;
constexpr int leastAutomaticWidth = 50;
constexpr int mostColumnWidth = 100'000; // or pixels would overflow

}

// Settings

void MatrixEditor::setDefaultAttributes()
{
    WexaEditor::setDefaultAttributes();
    tableStyle.headerBackground = Colour(220, 220, 220);
    layOut();
}

void MatrixEditor::copyLook(const WexaEditor& from)
{
    WexaEditor::copyLook(from);
    // The cast is unchecked, so the source has to be a matrix view as well.
    const auto& other = static_cast<const MatrixEditor&>(from);
    rowSize = other.rowSize;
    headerHeight = other.headerHeight;
    columnSize = other.columnSize;
    // These survive the layOut below only if this view's column count is the one it last measured;
    // otherwise measureColumns clears them.
    draggedWidths = other.draggedWidths;
    layOut();
}

/**
    The height of a font. The font size that every view starts with, and that saved looks name, stands for the
    table's own heights.
*/
float MatrixEditor::getFontHeight(float own) const
{
    // At the starting size, cells ask for 12 and get 12, and headers ask for 11 and get 11. At
    // size 18 both get 18.
    return style.fontSize == EditorStyle().fontSize ? own : float(style.fontSize);
}

juce::Font MatrixEditor::getCellFont() const
{
    return {style.fontName, getFontHeight(12), style.fontStyle};
}

juce::Font MatrixEditor::getHeaderFont() const
{
    return {tableStyle.headerFontName, getFontHeight(11), tableStyle.headerFontStyle};
}

void MatrixEditor::setFontSize(int size)
{
    // While an inner editor is open the size goes to that one, and this view keeps its own.
    if (WexaEditor* inner = getOpenedEditor()) return inner->setFontSize(size);
    restyle(style.fontSize, size);
}

void MatrixEditor::setHeaderVisible(int which)
{
    restyle(tableStyle.headerVisible, which);
}

void MatrixEditor::setHeaderFontStyle(int flags)
{
    restyle(tableStyle.headerFontStyle, flags);
}

void MatrixEditor::setHeaderFontName(const String& name)
{
    restyle(tableStyle.headerFontName, name);
}

void MatrixEditor::setHeaderBackgroundColour(Colour colour)
{
    restyle(tableStyle.headerBackground, colour);
}

void MatrixEditor::setHeaderForegroundColour(Colour colour)
{
    restyle(tableStyle.headerForeground, colour);
}

void MatrixEditor::setHeaderBorderColour(Colour colour)
{
    restyle(tableStyle.headerBorder, colour);
}

void MatrixEditor::setHeaderGridColour(Colour colour)
{
    restyle(tableStyle.grid, colour);
}

void MatrixEditor::setGridVisible(bool on)
{
    restyle(tableStyle.gridVisible, on);
}

void MatrixEditor::setScrollbarsVisible(bool on)
{
    restyle(tableStyle.scrollbarsVisible, on);
}

void MatrixEditor::setToolbarVisible(int mode)
{
    // Without editable rows the request is dropped silently and the old mode stays.
    if (rowOptions.rowsEditable) restyle(tableStyle.toolbarVisible, mode);
}

/** Rows go on following the font when they get 0, or the height that they would have anyway. */
void MatrixEditor::setRowHeight(int height)
{
    const bool followsFont = height == 0 || height == getAutomaticHeight();
    restyle(rowSize, followsFont ? 0 : std::max(height, leastSize));
}

void MatrixEditor::setColumnSize(int width)
{
    // This test comes before the clamp, so that the special value is not taken for a width.
    if (width == automaticSize) return resetColumnSizes(); // the size that a patch is told then
    restyle(columnSize, std::max(width, leastSize));
}

void MatrixEditor::resetColumnSizes()
{
    // Dragged widths go when a fixed size ends, or those from before it would come back. If the
    // size was automatic already, they stay.
    if (std::exchange(columnSize, automaticSize) != automaticSize) draggedWidths.clear();
    layOut();
}

// Rows and columns

bool MatrixEditor::showsHeader(HeaderVisibility which) const
{
    return tableStyle.headerVisible == allHeaders || tableStyle.headerVisible == which;
}

int MatrixEditor::getAutomaticHeight() const
{
    // A cell font 12 pixels high asks for 12 + 4 = 16, unless the view's own minimum is higher.
    return std::max(getLeastAutomaticHeight(), int(getCellFont().getHeight()) + 4);
}

juce::String MatrixEditor::getColumnLabel(int column) const
{
    const std::string name = cells().getColumnName(data, column);
    return name.empty() ? String(column) : String::fromUTF8(name.c_str());
}

// A fixed size for the columns wins over a dragged width, and that wins over the automatic one.
// The last is only right once measureColumns has set it for the present width.
int MatrixEditor::getColumnWidth(int column) const
{
    if (columnSize != automaticSize) return columnSize;
    const auto dragged = draggedWidths.find(column);
    return dragged == draggedWidths.end() ? automaticWidth : dragged->second;
}

void MatrixEditor::setColumnWidth(int column, std::optional<int> width)
{
    if (width)
        draggedWidths[column] = *width;
    else
        draggedWidths.erase(column);
    shareLook();
}

// Has to run before measureColumns, which subtracts grid.left from the width that the columns
// share.
void MatrixEditor::measureRows()
{
    grid.numRows = cells().getNumRows(data);
    grid.rowHeight = getEffectiveRowSize();
    // A hidden header takes no room, a positive headerHeight is used as it is, and 0 follows the
    // font.
    grid.top = showsHeader(columnHeaders) ? headerHeight > 0 ? headerHeight : getAutomaticHeight() : 0;
    // The row count stands for the longest number that the header has to hold, with 8 pixels to
    // spare.
    const int numbers = getHeaderFont().getStringWidth(String(grid.numRows)) + 8;
    grid.left = showsHeader(rowHeaders) ? std::max(leastRowHeader, numbers) : 0;
    selectedRows.prune(grid.numRows);
}

void MatrixEditor::measureColumns()
{
    // Dragged widths are kept by column number, so they mean nothing once the number of columns
    // differs.
    if (const int count = countColumns(); std::exchange(numColumns, count) != count) draggedWidths.clear();
    // A width of 630 with a row header of 30 and four columns gives 600 / 4 = 150 each, unless the
    // sample text or the minimum is wider. The divisor counts hidden columns too, and is at least
    // 1 so that an empty table doesn't divide by zero.
    automaticWidth = std::max({(grid.width - grid.left) / std::max(numColumns, 1),
                               getCellFont().getStringWidth("ABCDEFGHILMNO"), leastAutomaticWidth});
    // One edge more than there are columns: widths of 50, 80 and 60 give 0, 50, 130 and 190.
    grid.edges.resize(size_t(countShownColumns()) + 1);
    for (size_t column = 1; column < grid.edges.size(); ++column)
        grid.edges[column] =
            grid.edges[column - 1] + std::min(getColumnWidth(int(column) - 1), mostColumnWidth);
    // drawSelection only checks that the column isn't negative, so one past the end must be
    // dropped here.
    if (selectedColumn >= grid.numColumns()) selectedColumn = -1;
}

// The parts

/** A bar takes room, which can make the other one necessary. */
void MatrixEditor::fitIntoArea(juce::Rectangle<int> area)
{
    // Both flags only go from false to true, so the loop ends after three passes at most. Without
    // headers, a table of 495 by 400 in an area of 500 by 300 first needs the vertical bar; that
    // leaves a width of 490, so the second pass adds the horizontal one.
    bool tooHigh = false, tooWide = false;
    for (bool changed = true; changed;) {
        grid.width = area.getWidth() - (tooHigh ? barThickness : 0);
        grid.height = area.getHeight() - (tooWide ? barThickness : 0);
        // Measured in each pass, because automatic widths shrink with the room that a bar takes.
        measureColumns();
        const bool high = grid.totalSize().y > grid.body().getHeight(),
                   wide = grid.totalSize().x > grid.body().getWidth();
        changed = tableStyle.scrollbarsVisible && ((high && !tooHigh) || (wide && !tooWide));
        tooHigh |= changed && high;
        tooWide |= changed && wide;
    }
    const int corner = tooHigh && tooWide ? barCorner : 0;
    display.setBounds(area.withSize(grid.width, grid.height));
    verticalBar.setBounds(area.withTrimmedLeft(grid.width).withTrimmedBottom(corner));
    horizontalBar.setBounds(area.withTrimmedTop(grid.height).withTrimmedRight(corner));
    verticalBar.setVisible(tooHigh && display.isVisible());
    horizontalBar.setVisible(tooWide && display.isVisible());
}

void MatrixEditor::layOut()
{
    // Held until the method ends, so it covers what the measuring asks of the cells.
    const DataRead read(cells(), data);
    juce::Rectangle<int> area = getLocalBounds();
    display.setVisible(placement.visible && !getOpenedEditor());
    toolbar.setBounds(area.removeFromTop(toolbar.getWantedHeight()));
    toolbar.setVisible(display.isVisible());
    measureRows();
    fitIntoArea(area);
    verticalBar.setRange({0, double(grid.totalSize().y)}, grid.body().getHeight(), grid.rowHeight / 3);
    // Without columns there is no first one to take a third of, so the step is 0.
    horizontalBar.setRange({0, double(grid.totalSize().x)}, grid.body().getWidth(),
                           grid.numColumns() > 0 ? grid.columnWidth(0) / 3 : 0);
    // Comes after both ranges, since setting them may move where the bars start.
    takeScrollPosition();
    display.followLayout();
}

void MatrixEditor::resized()
{
    WexaEditor::resized();
    layOut();
}

void MatrixEditor::takeScrollPosition()
{
    // Bars hold fractions, but the grid is shifted by whole pixels: 12.7 becomes 12.
    grid.scroll = {std::floor(horizontalBar.getStart()), std::floor(verticalBar.getStart())};
    refresh(Stale::data);
}

void MatrixEditor::scrolled()
{
    takeScrollPosition();
    // A cell edit ends here, as its cell has just moved. A layOut reads the scroll position
    // without doing this.
    display.endCellEdit();
    listener.editorCommand(EditorCommand::refresh);
}

// The picture of the matrix view. Only the rows and columns in sight are read and drawn.
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/interfaces/container.h"
#include "editors/views/matrix/cellText.h"
#include "editors/views/matrix/matrixEditor.h"

namespace {

using Area = juce::Rectangle<int>;

/** Draws a text in the middle of an area, with its baseline so many pixels above a centred line's foot. */
void drawCentred(juce::Graphics& g, const juce::String& text, Area area, int raise)
{
    // An area 40 high at y 0, with a font 12 high and a raise of 2, puts the baseline at (40 - 12)
    // / 2 + 12 - 2 = 24. A text wider than the area starts to the left of it, so callers shorten
    // long texts first.
    const juce::Font font = g.getCurrentFont();
    const int height = int(font.getHeight());
    g.drawSingleLineText(text, area.getX() + (area.getWidth() - font.getStringWidth(text)) / 2,
                         area.getY() + (area.getHeight() - height) / 2 + height - raise);
}

}

juce::Colour MatrixEditor::getSelectionColour() const
{
    // A colour that was chosen comes back with its own alpha; the automatic one below is made
    // translucent.
    if (!colours.selection.isAutomatic) return colours.selection.colour;
    const Colour blue = juce::Colours::lightblue;
    return (colours.background == juce::Colours::white ? blue : Colour::contrasting(blue, colours.background))
        .withAlpha(0.2f);
}

// Puts the origin at the corner of the display, below the toolbar, so that drawing can use grid
// coordinates. The origin and the clip stay changed, so the caller has to save the graphics state
// first.
void MatrixEditor::enterDisplay(Graphics& g, Area area) const
{
    g.setOrigin(display.getPosition());
    g.reduceClipRegion(area);
}

void MatrixEditor::paint(Graphics& g)
{
    // Nothing tells a view that it was collapsed or opened, unless its size changes with it.
    if (display.isVisible() != (placement.visible && !getOpenedEditor())) layOut();
    WexaEditor::paint(g);
}

void MatrixEditor::drawInDisplayMode(Graphics& g, WexaData)
{
    // Draws one part in grid coordinates, clipped to its area. The saved state is restored after
    // each part, or the shifts of the origin would add up.
    const auto within = [&](Area area, auto draw) {
        const Graphics::ScopedSaveState saved(g);
        enterDisplay(g, area);
        if (!area.isEmpty()) (this->*draw)(g);
    };
    g.fillAll(colours.background);
    // With both bars in place, neither reaches the corner between them, so it gets the container's
    // colour.
    if (verticalBar.isVisible() && horizontalBar.isVisible()) {
        g.setColour(container.getBackgroundColour());
        g.fillRect(getLocalBounds().withLeft(horizontalBar.getRight()).withTop(verticalBar.getBottom()));
    }
    // The lines come before the cells, so a cell that fills its background covers them.
    if (tableStyle.gridVisible) within(grid.body(), &MatrixEditor::drawGrid);
    within(grid.body(), &MatrixEditor::drawCells);
    if (grid.left > 0) within({0, grid.top, grid.left, grid.height - grid.top}, &MatrixEditor::drawRowHeader);
    // One pixel higher than the header, because its lower line lies at grid.top itself and would
    // be clipped away.
    if (grid.top > 0) within({grid.width, grid.top + 1}, &MatrixEditor::drawColumnHeader);
}

void MatrixEditor::drawGrid(Graphics& g) const
{
    const FrameRange rows = grid.visibleRows(), shown = grid.visibleColumns();
    g.setColour(tableStyle.grid);
    // Including the end gives the last column its right-hand line too. The lines stop below the
    // last row in sight, and the height is kept from going negative.
    for (int column = shown.first; column <= shown.end(); ++column)
        g.fillRect(grid.columnX(column), 0, 1, std::max(grid.rowY(rows.end()), 0));
    for (int row = rows.first; row <= rows.end(); ++row) g.fillRect(0, grid.rowY(row), grid.width, 1);
}

void MatrixEditor::drawCells(Graphics& g)
{
    const FrameRange rows = grid.visibleRows(), shown = grid.visibleColumns();
    const juce::Font font = getCellFont();
    for (int column = shown.first; column < shown.end(); ++column)
        for (int row = rows.first; row < rows.end(); ++row) {
            // The call is virtual: the summary view turns the place on screen into a data column
            // here.
            const Cell content = readCell({row, column});
            if (content.type == CellType::description) {
                g.setColour(juce::Colours::lightgrey.withAlpha(0.5f));
                g.fillRect(grid.area({row, column}));
                g.setColour(juce::Colours::grey);
                g.drawRect(grid.area({row, column}));
            }
            // Font and colour are set again for each cell, because drawCell may leave italics or a
            // dimmed colour behind.
            g.setFont(font);
            g.setColour(colours.foreground);
            drawCell(g, {row, column}, content);
        }
}

void MatrixEditor::drawCell(Graphics& g, CellIndex cell, const Cell& content)
{
    // The italics last until drawCells sets the font for the next cell. The summary view's
    // override goes straight to drawCellText, so its texts stay upright.
    if (content.type == CellType::time || content.type == CellType::text)
        g.setFont(g.getCurrentFont().italicised());
    drawCellText(g, cell, content);
}

void MatrixEditor::drawCellText(Graphics& g, CellIndex cell, const Cell& content) const
{
    const Area area = grid.area(cell);
    // Two pixels less than the cell, one for each side of the centred text.
    drawCentred(g, fitCellText(content, g.getCurrentFont(), area.getWidth() - 2), area, 2);
}

void MatrixEditor::drawRowHeader(Graphics& g)
{
    const FrameRange rows = grid.visibleRows();
    g.fillAll(tableStyle.headerBackground);
    g.setFont(getHeaderFont());
    g.setColour(tableStyle.headerBorder);
    g.drawRect(0, grid.top, grid.left, grid.height);
    for (int row = rows.first; row < rows.end(); ++row) {
        g.setColour(tableStyle.headerBorder);
        g.fillRect(0, grid.rowY(row + 1), grid.left, 1);
        // Set for each row, since the line above used the border colour and the summary view's
        // drawRowNumber may leave a dimmed one.
        g.setColour(tableStyle.headerForeground);
        drawRowNumber(g, row);
    }
}

void MatrixEditor::drawRowNumber(Graphics& g, int row)
{
    // Rows count from 0 inside; with a firstRowNumber of 1, row 0 is labelled 1.
    const String number(row + cells().getCellLayout(data).firstRowNumber);
    drawCentred(g, number, {-1, grid.rowY(row), grid.left, grid.rowHeight}, 0);
}

void MatrixEditor::drawColumnHeader(Graphics& g) const
{
    const FrameRange shown = grid.visibleColumns();
    const juce::Font font = getHeaderFont();
    g.fillAll(tableStyle.headerBackground);
    g.setColour(tableStyle.headerBorder);
    for (const int y : {0, grid.top}) g.fillRect(0, y, grid.width, 1);
    for (const int x : {0, grid.left}) g.fillRect(x, 0, 1, grid.top);

    // Keeps labels of columns that are scrolled partly out of sight from running into the corner
    // above the row header. It has to follow the lines above, which border that corner.
    g.excludeClipRegion({grid.left + 1, grid.top + 1});
    g.setFont(font);
    for (int column = shown.first; column < shown.end(); ++column) {
        const Area area(grid.columnX(column), 0, grid.columnWidth(column), grid.top);
        g.setColour(tableStyle.headerBorder);
        g.fillRect(area.getRight(), 0, 1, grid.top);
        g.setColour(tableStyle.headerForeground);
        // Raising by the descent keeps the tails of letters within the centred line.
        drawCentred(g, fitHeaderText(getColumnLabel(column), font, area.getWidth() - 8), area,
                    int(font.getDescent()));
    }
}

void MatrixEditor::drawSelection(Graphics& g)
{
    const Graphics::ScopedSaveState saved(g);
    const FrameRange rows = grid.visibleRows();
    enterDisplay(g, grid.body());
    // withAlpha replaces the alpha, so a chosen colour is laid over the cells at 0.2 too, whatever
    // its own was.
    g.setColour(getSelectionColour().withAlpha(0.2f));
    for (int row = rows.first; row < rows.end(); ++row)
        if (selectedRows.contains(row)) g.fillRect(0, grid.rowY(row), grid.width, grid.rowHeight);
    // The column may be out of sight, in which case the clip cuts it off. Where it crosses a
    // selected row, the tint is laid on twice.
    if (selectedColumn >= 0)
        g.fillRect(grid.columnX(selectedColumn), 0, grid.columnWidth(selectedColumn), grid.height);
}

void MatrixEditor::drawRangeRuler(Graphics& g)
{
    const Axes ruler = getRulerAxes(*this);
    fillRuler(g, *this);
    g.setColour(colours.background.darker(0.2f));
    ruler.lineAcross(g, ruler.length - 1);
}

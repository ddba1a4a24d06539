// What clicks, drags and keys do in a table. Selection listeners are told of the selected rows; the patch is
// told of the rows and of the column.
#include "editors/views/matrix/matrixDisplay.h"

#include "editors/framework/editing/keys.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/views/matrix/cellText.h"
#include "editors/views/matrix/matrixEditor.h"

namespace {

using Key = juce::KeyPress;
using Pixel = juce::Point<int>;

constexpr int waitingTime = 300; // ms, for a second click and for the tooltip
constexpr int borderReach = 2;
constexpr int leastDraggedWidth = 50;

}

MatrixDisplay::MatrixDisplay(MatrixEditor& view) : view(view), field(view.listener)
{
    field.addListener(this);
    field.setSelectAllWhenFocused(true);
    tooltip.setInterceptsMouseClicks(false, false);
    addChildComponent(field);
    addChildComponent(tooltip);
}

const CellGrid& MatrixDisplay::grid() const
{
    return view.grid;
}

CellIndex MatrixDisplay::getSelectedCell() const
{
    return {view.selectedRows.indices().size() == 1 ? view.selectedRows.first() : -1, view.selectedColumn};
}

bool MatrixDisplay::isInColumnHeader(Pixel pixel) const
{
    return grid().top > 0 && pixel.y >= 0 && pixel.y <= grid().top;
}

int MatrixDisplay::getBorderAt(Pixel pixel) const
{
    const int column = isInColumnHeader(pixel) ? grid().columnAt(pixel.x - borderReach) : -1;
    return column >= 0 && std::abs(grid().columnX(column + 1) - pixel.x) <= borderReach ? column : -1;
}

bool MatrixDisplay::holdsMatrix(CellIndex cell) const
{
    const DataRead read(view.cells(), view.data);
    return cell.exists() && view.readCell(cell).type == CellType::description;
}

// Typing

void MatrixDisplay::beginCellEdit(CellIndex cell)
{
    if (edited.exists() || !grid().has(cell) || !view.isColumnEditable(cell.column) || holdsMatrix(cell))
        return;
    if (!view.container.mayEdit(view)) return;
    view.verticalBar.reveal(grid().rowSpan(cell.row));
    view.horizontalBar.reveal(grid().columnSpan(cell.column));
    edited = cell;
    followLayout();
    field.setColour(juce::TextEditor::backgroundColourId, view.colours.background);
    field.setColour(juce::TextEditor::textColourId, view.colours.foreground);
    {
        const DataRead read(view.cells(), view.data);
        field.setText(getCellText(view.readCell(cell)));
    }
    field.applyFontToAllText(view.getCellFont());
    field.setVisible(true);
    field.focusGained(focusChangedDirectly);
    view.gripHeldElements();
    view.listener.editorCommand(EditorCommand::refresh);
}

void MatrixDisplay::dropCellEdit()
{
    edited = {};
    view.gripHeldElements();
    textChanged = false;
    field.setVisible(false);
    field.focusLost(focusChangedDirectly);
}

void MatrixDisplay::endCellEdit()
{
    if (!edited.exists()) return;
    view.handleTrackChange(TrackChange::viewState, true); // drops the edit if its cell has just gone or moved
    if (!view.container.mayEdit(view)) dropCellEdit();
    const CellIndex cell = edited;
    const bool changed = textChanged;
    dropCellEdit();
    if (changed) view.commitCellEdit(cell, field.getText());
    view.handleTrackChange(TrackChange::everything, true);
}

void MatrixDisplay::followLayout()
{
    if (isVisible() && grid().has(edited))
        field.setBounds(grid().area(edited));
    else
        dropCellEdit();
}

// Keys

bool MatrixDisplay::keyPressed(const Key& key)
{
    if (edited.exists()) {
        if (!key.isKeyCode(Key::tabKey)) return field.EditorTextField::keyPressed(key);
        endCellEdit();
        if (stepColumn(1)) beginCellEdit(getSelectedCell());
        return false;
    }
    if (key.isKeyCode(Key::returnKey)) {
        beginCellEdit(getSelectedCell());
        return false;
    }
    const auto arrow = getArrow(key);
    if (!arrow)
        return std::ranges::any_of(juce::Array(view.interactionListeners),
                                   [&](auto* follower) { return follower->interactionKeyPressed(key); });

    const IndexSelection& rows = view.selectedRows;
    if (arrow->x != 0)
        stepColumn(arrow->x);
    else if (!rows.empty())
        stepRow(arrow->y < 0 ? std::max(rows.first() - 1, 0) : rows.last() + 1,
                key.getModifiers().isShiftDown());
    return true;
}

void MatrixDisplay::selectRow(int row, bool extend)
{
    if (!extend) view.selectedRows.clear();
    view.selectedRows.add(row);
    view.callSelectionListeners(view.getSelectionData());
}

void MatrixDisplay::stepRow(int row, bool extend)
{
    if (row >= grid().numRows) return;
    selectRow(row, extend);
    view.verticalBar.reveal(grid().rowSpan(row));
    view.reportColumnSelection({});
}

bool MatrixDisplay::stepColumn(int direction)
{
    const int column = view.selectedColumn + direction;
    if (column < 0 || column >= grid().numColumns()) return false;
    view.selectedColumn = column;
    view.horizontalBar.reveal(grid().columnSpan(column));
    view.reportColumnSelection("col");
    return true;
}

// Clicks

void MatrixDisplay::mouseDown(const juce::MouseEvent& event)
{
    view.container.setForemostEditor(view.getViewIndex());
    endCellEdit();
    pointer = event.getPosition();
    if (isInColumnHeader(pointer))
        pressHeader(pointer);
    else if (const CellIndex cell = grid().cellAt(pointer); cell.exists())
        pressCell(cell, event.mods.isShiftDown());
    else
        pressBesideCells(pointer);
    view.reportColumnSelection(isInColumnHeader(pointer) && resizedColumn < 0 ? "col" : "");
}

void MatrixDisplay::pressHeader(Pixel pixel)
{
    if (!view.selectedRows.empty()) {
        selectRow(-1, false);
        view.reportColumnSelection({});
    }
    resizedColumn = getBorderAt(pixel);
    if (resizedColumn < 0) view.selectedColumn = grid().columnAt(pixel.x);
}

void MatrixDisplay::pressBesideCells(Pixel pixel)
{
    selectRow(grid().left > 0 && pixel.x <= grid().left ? grid().rowAt(pixel.y) : -1, false);
    if (std::exchange(view.selectedColumn, -1) >= 0) view.reportColumnSelection({});
}

void MatrixDisplay::pressCell(CellIndex cell, bool extend)
{
    const bool isSelected = cell == getSelectedCell();
    if (std::exchange(clickPending, false) && isSelected)
        return holdsMatrix(cell) ? view.openCellEditor(cell.row) : beginCellEdit(cell);
    clickPending = true;
    selectedBeforeClick = getSelectedCell();
    clickTimer.startOnce(waitingTime);
    if (isSelected) return;
    selectRow(cell.row, extend);
    view.selectedColumn = cell.column;
    view.reportColumnSelection({});
}

void MatrixDisplay::endClickWait()
{
    clickPending = false;
    if (selectedBeforeClick == getSelectedCell()) beginCellEdit(selectedBeforeClick);
}

void MatrixDisplay::mouseDoubleClick(const juce::MouseEvent& event)
{
    view.container.setForemostEditor(view.getViewIndex());
    needsRedraw = true;
    const CellIndex cell = grid().cellAt(event.getPosition());
    if (!isInColumnHeader(event.getPosition())) {
        if (holdsMatrix(cell)) view.openCellEditor(cell.row);
        return;
    }
    selectRow(-1, false);
    view.reportColumnSelection({});
    if (cell.column >= 0) view.setColumnWidth(cell.column, std::nullopt);
    view.selectedColumn = cell.column;
    view.reportColumnSelection("col");
    view.layOut();
}

// The column header

void MatrixDisplay::mouseDrag(const juce::MouseEvent& event)
{
    if (resizedColumn < 0 || resizedColumn >= grid().numColumns()) return;
    const int before = grid().columnWidth(resizedColumn);
    int width = std::max(leastDraggedWidth, before + event.x - std::exchange(pointer.x, event.x));
    if (const int last = grid().numColumns() - 1; resizedColumn == last - 1) {
        const int rest = grid().columnWidth(last) - (width - before);
        if (rest < leastDraggedWidth) width = before;
        view.setColumnWidth(last, std::max(rest, leastDraggedWidth));
    }
    view.setColumnWidth(resizedColumn, width);
    view.layOut();
}

void MatrixDisplay::mouseUp(const juce::MouseEvent&)
{
    resizedColumn = -1;
}

void MatrixDisplay::mouseMove(const juce::MouseEvent& event)
{
    if (grid().top == 0) return;
    mouseExit(event);
    pointer = event.getPosition();
    if (isInColumnHeader(pointer)) tooltipTimer.startOnce(waitingTime);
    view.listener.setMouseCursor(getBorderAt(pointer) >= 0 ? juce::MouseCursor::LeftRightResizeCursor
                                                           : juce::MouseCursor::NormalCursor);
}

void MatrixDisplay::mouseExit(const juce::MouseEvent&)
{
    needsRedraw |= tooltip.isVisible();
    tooltip.setVisible(false);
    tooltipTimer.stopTimer();
}

void MatrixDisplay::showHeaderTooltip()
{
    const int column = grid().columnAt(pointer.x);
    if (column < 0) return;
    tooltip.font = view.getHeaderFont();
    {
        const DataRead read(view.cells(), view.data);
        tooltip.text = view.getColumnLabel(column);
    }
    const int width = tooltip.font.getStringWidth(tooltip.text) + 4;
    if (width <= grid().columnWidth(column) - 8) return;
    tooltip.setBounds(std::min(pointer.x, getWidth() - width), pointer.y, width,
                      int(tooltip.font.getHeight()) + 2);
    tooltip.setVisible(true);
    view.listener.editorCommand(EditorCommand::refresh);
}

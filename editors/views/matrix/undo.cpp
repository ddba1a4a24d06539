// The steps of undo for typed cells. They hold their view weakly, because the undo manager may belong to
// other code and outlive the view.

#include "editors/views/matrix/undo.h"

#include "editors/views/matrix/matrixEditor.h"

class MatrixEditorUndoAction final : public juce::UndoableAction
{
public:
    MatrixEditorUndoAction(CellUndo& undo, CellIndex cell, const Cell& before, const Cell& after)
        : view(&undo.view), trackNumber(undo.trackNumber), cell(cell), place(undo.rows.size()),
          isTime(before.type == CellType::time), before(before), after(after)
    {}

    bool perform() override { return std::exchange(isWritten, true) ? write(after) : true; }
    bool undo() override { return write(before); }

    const juce::Component::SafePointer<MatrixEditor> view;
    const int trackNumber;
    const CellIndex cell;
    const size_t place; // among the followed rows
    juce::String columnLabel;
    std::unique_ptr<ElementGrip> grip; // for a row that isn't a frame
    const bool isTime;

private:
    bool write(const Cell& content) const { return view && view->cellUndo.write(*this, content); }

    const Cell before, after;
    bool isWritten = false; // the first call finds the cell written
};

void CellUndo::setTarget(juce::UndoManager* target, bool owned)
{
    if (target == manager.get()) manager.release();
    manager.set(target, owned);
}

void CellUndo::forgetTrack()
{
    follower.reset();
    rows.clear();
    ++trackNumber;
}

/** False when a frame is gone. Which one isn't known, so all steps fail from then on. */
bool CellUndo::followRows()
{
    const size_t count = rows.size();
    follower->follow(rows);
    if (rows.size() == count) return true;
    forgetTrack();
    return false;
}

void CellUndo::add(CellIndex written, int newRow, const Cell& before, const Cell& after)
{
    if (!manager) return;
    const WexaMatrixInterface& cells = view.cells();
    if (follower) followRows(); // which drops the follower when a frame is gone
    if (!follower) follower = cells.followFrames(view.data);
    auto step = std::make_unique<MatrixEditorUndoAction>(*this, written, before, after);
    {
        const DataRead read(cells, view.data);
        step->columnLabel = view.getColumnLabel(written.column);
        if (!follower) step->grip = cells.holdElement(view.data, written.row);
    }
    if (follower) {
        rows.push_back(newRow);
        follower->follow(rows); // from here on
    }
    manager->beginNewTransaction("Matrix set value");
    manager->perform(step.release());
}

int CellUndo::findRow(const MatrixEditorUndoAction& step)
{
    if (step.trackNumber != trackNumber || (follower && !followRows())) return -1;
    const DataRead read(view.cells(), view.data);
    if (view.getColumnLabel(step.cell.column) != step.columnLabel) return -1;
    if (follower) return rows[step.place];
    return !step.grip || step.grip->isInPlace() ? step.cell.row : -1;
}

bool CellUndo::write(const MatrixEditorUndoAction& step, const Cell& content)
{
    const int row = findRow(step);
    if (row >= 0) view.replaceCell({row, step.cell.column}, content, step.isTime);
    return row >= 0;
}

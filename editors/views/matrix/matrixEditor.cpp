// The life of the matrix view: its track, its selection, its rows and cells, and the editor inside a cell.
#include "editors/views/matrix/matrixEditor.h"

#include "editors/framework/editing/editMessage.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/views/matrix/cellText.h"
#include "editors/widgets/innerBar.h"

namespace {

bool meansColumns(const juce::String& word)
{
    return word == "col" || word == "column" || word == "cols" || word == "columns";
}

EditorAtom atomOf(const Cell& cell)
{
    if (cell.type == CellType::text) return cell.text.c_str();
    return cell.type == CellType::integer ? EditorAtom(cell.intValue) : EditorAtom(cell.value);
}

}

MatrixEditor::MatrixEditor(const ViewBinding& binding)
    : WexaEditor(binding), rowOptions(cells().getRowOptions(data))
{
    placement.bypassImageCache = true;
    tableStyle.toolbarVisible = rowOptions.rowsEditable ? toolbarRetractable : toolbarInvisible;
    for (Component* part :
         std::initializer_list<Component*>{&display, &verticalBar, &horizontalBar, &toolbar})
        addChildComponent(part);
    applyAttributeString(cells().defaultAttributes);
    layOut();
}

void MatrixEditor::setTrack(void* newTrack, const WexaGuiInterface* table, bool retain)
{
    // An open cell is one of the old track, unless the rows are the buffers.
    if (newTrack != data.track && !cells().getCellInfo) finishEdit();
    if (newTrack != data.track) cellUndo.forgetTrack();
    WexaEditor::setTrack(newTrack, table, retain);
}

void MatrixEditor::handleTrackChange(TrackChange change, bool retain)
{
    dropMovedEdit();
    if (WexaEditor* inner = getOpenedEditor()) inner->handleTrackChange(change, retain);
    const DataRead read(cells(), data);
    if (cells().getNumRows(data) != grid.numRows || countColumns() != numColumns) layOut();
    refresh(Stale::data);
}

std::vector<WexaEditor::Element> MatrixEditor::getHeldElements() const
{
    const CellIndex cell = display.getEditedCell();
    return cell.exists() ? std::vector<Element>{{data, cell.row}} : std::vector<Element>();
}

/** A matrix that is open closes when its frame has moved. */
void MatrixEditor::dropMovedEdit()
{
    const auto isInPlace = [&] {
        const DataRead read(cells(), data);
        return openFrame->isInPlace();
    };
    if (!openFrame || isInPlace()) return WexaEditor::dropMovedEdit();
    openRow = -1;
    finishEdit();
}

void MatrixEditor::setForemost(bool on)
{
    if (!on) display.endCellEdit();
    WexaEditor::setForemost(on);
}

void MatrixEditor::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    verticalBar.mouseWheelMove(event, wheel);
}

// Selection

Indices MatrixEditor::getSelectionDataAt(int list, String& dimension) const
{
    dimension = list == 1 ? "columns" : "rows";
    return getSelectionDataFor(dimension);
}

Indices MatrixEditor::getSelectionDataFor(const String& dimension) const
{
    return meansColumns(dimension) ? Indices{selectedColumn} : getSelectionData();
}

void MatrixEditor::setSelectedIndices(const Indices& rows, bool asRanges)
{
    handleTrackChange(TrackChange::viewState,
                      true); // rows may have come that the view hasn't been told of yet
    selectedRows.assign(rows, asRanges, grid.numRows);
    revealSelection();
}

/** Without scrolling to them: it wasn't the user who moved them. */
void MatrixEditor::selectMovedFrames(const Indices& rows)
{
    const DataRead read(cells(), data);
    selectedRows.assign(rows, false, cells().getNumRows(data));
    refresh(Stale::data);
}

void MatrixEditor::setSelectedElements(const Indices& indices, bool asRanges, const String& dimension)
{
    if (!meansColumns(dimension)) return setSelectedIndices(indices, asRanges);
    if (!indices.empty()) selectedColumn = Interval<int>{-1, grid.numColumns() - 1}.clamp(indices.front());
    refresh(Stale::nothing);
}

void MatrixEditor::revealSelection()
{
    if (selectedRows.empty() || !verticalBar.isVisible()) return;
    const ValueRange span = grid.rowSpan(selectedRows.first()).joined(grid.rowSpan(selectedRows.last()));
    const bool inSight = span.lower >= grid.scroll.y && span.upper <= grid.scroll.y + grid.body().getHeight();
    if (selectedRows.first() == selectedRows.last())
        verticalBar.reveal(span);
    else if (!inSight)
        verticalBar.setCurrentRangeStart(span.lower);
}

void MatrixEditor::reportColumnSelection(const String& what)
{
    listener.selectionChanged(*this, {{-1, -1}, {-1, -1}}, what);
}

// Rows and cells

void MatrixEditor::deleteSelection()
{
    if (!cells().removeRows) return;
    {
        const DataEdit edit(cells(), data);
        selectedRows.prune(cells().getNumRows(data));
        for (const FrameRange rows : selectedRows.runsFromLast()) cells().removeRows(data, rows);
    }
    if (selectedRows.empty()) return;
    EditMessage message(*this, {"delete"});
    for (const int row : selectedRows) message.add({row});
    message.post();
    const int first = selectedRows.first();
    layOut();
    setSelectedIndices({std::min(first, grid.numRows - 1)}, false);
}

void MatrixEditor::insertRow()
{
    handleTrackChange(TrackChange::viewState, true);
    const int row = selectedRows.empty() || rowOptions.appendRows ? grid.numRows : selectedRows.first();
    if (!cells().insertRow(data, row)) return;
    setSelectedIndices({row}, false);
    EditMessage(*this, {"add", double(row)}).post();
}

void MatrixEditor::writeCell(CellIndex cell, const Cell& content)
{
    if (content.type == CellType::text)
        cells().setCellSymbol(data, cell.row, cell.column, content.text.c_str());
    else
        cells().setCellValue(data, cell.row, cell.column, atomOf(content).number());
}

Cell MatrixEditor::interpret(CellIndex cell, const String& text) const
{
    const DataRead read(cells(), data);
    const Cell before = readCell(cell), typed = parseCellText(text, before);
    const bool isNumber = typed.type == CellType::number || typed.type == CellType::integer;
    if (before.type == CellType::time && !isNumber) return {};
    if (isNumber && !isFiniteValue(atomOf(typed).number())) return {}; // tracks hold 32-bit floats
    if (!cells().getCellLayout(data).numericCells) return typed;
    const double value =
        isNumber ? atomOf(typed).number() : text.getDoubleValue(); // which reads "info" as infinity
    return {.type = CellType::number, .value = std::isfinite(value) ? value : 0};
}

void MatrixEditor::commitCellEdit(CellIndex cell, const String& text)
{
    const auto readLocked = [&] {
        const DataRead read(cells(), data);
        return readCell(cell);
    };
    const Cell content = interpret(cell, text);
    if (content.type == CellType::none) return listener.postMessage("Error: wrong typed value");
    const Cell before = readLocked();
    const bool isTime = before.type == CellType::time;
    const int row = replaceCell(cell, content, isTime);
    // What the table has refused is not told.
    if (!isTime && getCellText(content) != getCellText(before) && readLocked() == before) return;
    EditMessage(*this, {"set", cell.row, cell.column, atomOf(content)}).post();
    cellUndo.add(cell, row, before, content);
    followFrame(cell.row, row);
}

int MatrixEditor::replaceCell(CellIndex cell, const Cell& content, bool isTime)
{
    writeCell(cell, content);
    if (!isTime) return cell.row;
    const FrameAccess frames(cells(), data);
    const double time = atomOf(content).number();
    return frames.has(cell.row) && frames.time(cell.row) != time ? frames.firstAfter(time) - 1 : cell.row;
}

void MatrixEditor::undo()
{
    if (juce::UndoManager* manager = getUndoTarget()) manager->undo();
}

void MatrixEditor::redo()
{
    if (juce::UndoManager* manager = getUndoTarget()) manager->redo();
}

/** Selects a frame in its new row, if it was the selected one. */
void MatrixEditor::followFrame(int row, int moved)
{
    if (moved == row || selectedRows.indices() != Indices{row}) return;
    handleTrackChange(TrackChange::viewState, true);
    display.selectRow(moved, false);
    revealSelection();
    reportColumnSelection({});
}

// The editor inside a cell holds its frame like any view its track, and lets go of it when it is deleted.

void MatrixEditor::openCellEditor(int row)
{
    const InnerData frame = cells().getFrameTrack ? cells().getFrameTrack(data, row) : InnerData{};
    if (!frame.table) return;
    std::unique_ptr<WexaEditor> editor = container.createEditor(frame.data, frame.table);
    frame.table->release(frame.data);
    editor->placement.placeholderLabel = String::fromUTF8(frame.name.c_str());
    openRow = row;
    openFrame = cells().holdElement(data, row);
    openInnerEditor(std::move(editor), std::make_unique<EditorInnerBar>(*this));
}

void MatrixEditor::moveCellEditor(int row)
{
    WexaEditor* editor = getOpenedEditor();
    const InnerData frame = editor ? cells().getFrameTrack(data, row) : InnerData{};
    if (!frame.table) return;
    editor->setTrack(frame.data.track, frame.table, true);
    frame.table->release(frame.data);
    editor->placement.placeholderLabel = String::fromUTF8(frame.name.c_str());
    openRow = row;
    openFrame = cells().holdElement(data, row);
}

void MatrixEditor::finishEdit()
{
    display.dropCellEdit();
    openFrame.reset();
    if (!getOpenedEditor()) return;
    WexaEditor::finishEdit();
    setSelectedIndices({std::exchange(openRow, -1)}, false);
}

std::unique_ptr<WexaEditor> createMatrixEditor(const ViewBinding& binding)
{
    return std::make_unique<MatrixEditor>(binding);
}

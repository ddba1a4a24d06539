// The matrix view: any grid of cells as a spreadsheet, with headers, scroll bars and a strip for adding rows.
//
// It shows frames, info lists and the tracks of a buffer alike; only its table differs. The view keeps the geometry
// and the selection and paints, and its display, which lies over the cells, takes the mouse and the keys. Columns
// are numbered as they are shown, which in the summary view is not as its table numbers them.
#pragma once

#include "editors/framework/editing/indexSelection.h"
#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/matrixInterface.h"
#include "editors/views/matrix/cellGrid.h"
#include "editors/views/matrix/matrixDisplay.h"
#include "editors/views/matrix/rowsToolbar.h"
#include "editors/views/matrix/undo.h"
#include "editors/widgets/viewScrollBar.h"

#include <map>

class MatrixEditor : public WexaEditor
{
public:
    explicit MatrixEditor(const ViewBinding&);

    // A table has no domain and no values, and no tool works on it.

    int getNumElements(WexaData) const override { return 0; }
    ValueRange getDomainRange(WexaData) override { return {0, 1}; }
    ValueRange getValueRange(WexaData) override { return {0, 1}; }
    bool isEmpty() const override { return grid.numRows == 0; }
    bool isTable() const override { return true; }
    bool coversWholeArea() const override { return true; }
    bool hasValueBounds() const override { return false; }
    bool showsDomainGrid() const override { return false; }
    bool getShowProgress() const override { return false; }
    bool getAllBuffersVisible() const override { return false; }
    EditorTool* getTool() const override { return nullptr; }
    void toolSelectAt(const MouseDrag&) override {}

    // Data and layout

    void setTrack(void* newTrack, const WexaGuiInterface*, bool retain) override;
    void handleTrackChange(TrackChange, bool retain) override;
    void resized() override;
    void setForemost(bool) override;
    void focusLost(FocusChangeType) override { display.endCellEdit(); }
    std::vector<Element> getHeldElements() const override;
    void dropMovedEdit() override;
    void dropEdit() override { display.dropCellEdit(); }
    bool keyPressed(const juce::KeyPress& key) override { return display.keyPressed(key); }
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

    // Selection and rows

    Indices getSelectionData() const override { return selectedRows.indices(); }
    int getSelectionFormat() const override { return 2; }
    Indices getSelectionDataAt(int list, String& dimension) const override;
    Indices getSelectionDataFor(const String& dimension) const override;
    SelectionRecord getSelection() const override { return {}; }
    void setSelection(ValueRange) override {}
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void selectMovedFrames(const Indices& rows) override;
    void setSelectedElements(const Indices&, bool asRanges, const String& dimension) override;
    void clearSelection() override { selectedRows.clear(); }
    void selectAll() override { setSelectedIndices({0, grid.numRows - 1}, true); }
    void deleteSelection() override;
    void insertRow();

    void undo() override;
    void redo() override;
    void setUndoTarget(juce::UndoManager* manager, bool owned) override
    {
        cellUndo.setTarget(manager, owned);
    }
    juce::UndoManager* getUndoTarget() const override { return cellUndo.getTarget(); }

    // The matrix inside a cell

    void openCellEditor(int row);
    /** Closes the editor inside a cell, and drops what was being typed. */
    void finishEdit() override;
    void scrollRowsForward() override { moveCellEditor(openRow + 1); }
    void scrollRowsBackward() override { moveCellEditor(openRow - 1); }

    // Look

    void setDefaultAttributes() override;
    void copyLook(const WexaEditor&) override;
    Colour getSelectionColour() const override;
    void setFontSize(int) override;
    void setFontStyle(int flags) override { restyle(style.fontStyle, flags); }
    void setFontName(const String& name) override { restyle(style.fontName, name); }
    void setHeaderVisible(int) override;
    void setHeaderFontStyle(int) override;
    void setHeaderFontName(const String&) override;
    void setHeaderBackgroundColour(Colour) override;
    void setHeaderForegroundColour(Colour) override;
    void setHeaderBorderColour(Colour) override;
    void setHeaderGridColour(Colour) override;
    void setGridVisible(bool) override;
    void setScrollbarsVisible(bool) override;
    void setToolbarVisible(int mode) override;
    void setRowHeight(int) override;
    int getRowHeight() const override { return getEffectiveRowSize(); }
    /** Sets the height of the line with the column names; 0 leaves it to the font. */
    void setHeaderHeight(int height) { restyle(headerHeight, std::max(height, 0)); }
    void setColumnSize(int) override;
    int getColumnSize() const override { return columnSize; }
    void resetColumnSizes() override;
    juce::Font getCellFont() const;
    juce::Font getHeaderFont() const;

    // Painting

    void paint(Graphics&) override;
    void drawTrackContents(Graphics& g) override { drawInDisplayMode(g, data); }
    void drawInDisplayMode(Graphics&, WexaData) override;
    void drawSelection(Graphics&) override;
    void drawRangeRuler(Graphics&) override;

protected:
    static constexpr int leastSize = 15; // of rows and columns that are set

    // Overridden by the summary view. The functions that read are called with the data locked.

    virtual int getLeastAutomaticHeight() const { return 20; }
    /** The columns that the width is shared among, also the hidden ones. */
    virtual int countColumns() const { return cells().getNumColumns(data); }
    virtual int countShownColumns() const { return countColumns(); }
    virtual String getColumnLabel(int column) const;
    virtual int getColumnWidth(int column) const;
    /** A width that the user has dragged, or none for the automatic one. */
    virtual void setColumnWidth(int column, std::optional<int> width);
    virtual bool isColumnEditable(int) const { return true; }
    virtual Cell readCell(CellIndex cell) const { return cells().getCell(data, cell.row, cell.column); }
    virtual void writeCell(CellIndex, const Cell&);
    virtual void reportColumnSelection(const String& what);
    virtual void scrolled();
    /** The font and the colour are set before these two are called, and needn't be restored. */
    virtual void drawCell(Graphics&, CellIndex, const Cell&);
    virtual void drawRowNumber(Graphics&, int row);

    const WexaMatrixInterface& cells() const { return tableAs<WexaMatrixInterface>(); }
    /** Works out the geometry anew, from the size, the settings and the table. */
    void layOut();
    /** Lets what follows draw in the pixels of the display, within an area of it. */
    void enterDisplay(Graphics&, juce::Rectangle<int> area) const;
    void drawCellText(Graphics&, CellIndex, const Cell&) const;

    CellGrid grid;
    int rowSize = 0; // 0: automatic
    int headerHeight = 0;
    ViewScrollBar verticalBar{*this, true, [this] { scrolled(); }};
    ViewScrollBar horizontalBar{*this, false, [this] { scrolled(); }};

private:
    friend MatrixDisplay;
    friend MatrixRowsToolbar;
    friend CellUndo;
    friend MatrixEditorUndoAction;

    template <typename Value>
    void restyle(Value& stored, const Value& value)
    {
        if (std::exchange(stored, value) != value) layOut();
    }

    float getFontHeight(float own) const;
    int getAutomaticHeight() const;
    int getEffectiveRowSize() const { return rowSize > 0 ? rowSize : getAutomaticHeight(); }
    bool showsHeader(HeaderVisibility) const;
    void measureRows();
    void measureColumns();
    void fitIntoArea(juce::Rectangle<int>);
    void takeScrollPosition();
    void revealSelection();
    void moveCellEditor(int row);
    Cell interpret(CellIndex, const String& typed) const;
    /** Writes what was typed into a cell, and tells the patch. */
    void commitCellEdit(CellIndex, const String& text);
    /** Writes a cell, and answers the row in which its frame stands then: a new time may have moved it. */
    int replaceCell(CellIndex, const Cell& content, bool isTime);
    void followFrame(int row, int moved);

    void drawGrid(Graphics&) const;
    void drawCells(Graphics&);
    void drawColumnHeader(Graphics&) const;
    void drawRowHeader(Graphics&);

    const RowOptions rowOptions;
    IndexSelection selectedRows;
    int selectedColumn = -1;
    int openRow = -1;
    std::unique_ptr<ElementGrip> openFrame;

    int numColumns = 0; // as `countColumns` last said
    int automaticWidth = 200;
    static constexpr int automaticSize = -1;
    int columnSize = automaticSize;
    std::map<int, int> draggedWidths;

    CellUndo cellUndo{*this};
    MatrixDisplay display{*this};
    MatrixRowsToolbar toolbar{*this};
};

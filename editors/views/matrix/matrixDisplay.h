// The mouse and the keys of a matrix view: selecting, resizing columns, typing into a cell, naming a column.
//
// The display lies over the headers and cells, and draws only its text field and its tooltip. A click waits 300 ms
// for a second one: a cell is opened by two quick clicks, or by one when it was selected already.
#pragma once

#include "editors/views/matrix/cellGrid.h"
#include "editors/widgets/textField.h"
#include "editors/widgets/tooltip.h"

class MatrixEditor;

class MatrixDisplay : public WexaComponent, private EditorTextFieldListener
{
public:
    explicit MatrixDisplay(MatrixEditor&);

    /**
        Ends the typing and writes the text, if it was changed; `dropCellEdit` writes nothing. Both do nothing
        while no cell is edited.
    */
    void endCellEdit();
    void dropCellEdit();
    /** The cell that is being typed into; its row is -1 while there is none. */
    CellIndex getEditedCell() const { return edited; }
    /** Keeps the text field on its cell. */
    void followLayout();
    void selectRow(int row, bool extend);

    bool keyPressed(const juce::KeyPress&) override;
    void mouseMove(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    /** Keys go to what was pressed last, so the field gets them also when it is closed again. */
    struct CellField : EditorTextField
    {
        using EditorTextField::EditorTextField;
        bool keyPressed(const juce::KeyPress& key) override { return getParentComponent()->keyPressed(key); }
    };

    void editorTextFieldTextChanged(EditorTextField&) override { textChanged = true; }
    void editorTextFieldReturnKeyPressed(EditorTextField&) override { endCellEdit(); }
    void editorTextFieldFocusLost(EditorTextField&) override { endCellEdit(); }

    const CellGrid& grid() const;
    /** The selected cell; its row is -1 unless exactly one row is selected. */
    CellIndex getSelectedCell() const;
    bool isInColumnHeader(juce::Point<int>) const;
    /** The column whose right edge is there, or -1. */
    int getBorderAt(juce::Point<int>) const;
    bool holdsMatrix(CellIndex) const;

    void stepRow(int row, bool extend);
    bool stepColumn(int direction);
    void pressHeader(juce::Point<int>);
    void pressBesideCells(juce::Point<int>);
    void pressCell(CellIndex, bool extend);
    void endClickWait();
    void beginCellEdit(CellIndex);
    void showHeaderTooltip();

    MatrixEditor& view;
    CellField field;
    CellIndex edited;
    bool textChanged = false;

    bool clickPending = false;
    CellIndex selectedBeforeClick;
    EditorTimer clickTimer{[this] { endClickWait(); }};

    int resizedColumn = -1;
    juce::Point<int> pointer;
    EditorTooltip tooltip{*this};
    EditorTimer tooltipTimer{[this] { showHeaderTooltip(); }};
};

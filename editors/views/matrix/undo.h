// Typed cells that can be taken back, in a view that was given a juce::UndoManager.
//
// Each step writes a cell's old or new content into the row in which its frame stands by then. It fails when
// the view shows another track, or when the frame is gone; JUCE then forgets all steps, since those before it
// can't be right either.
#pragma once

#include "editors/framework/interfaces/matrixInterface.h"
#include "editors/views/matrix/cellGrid.h"

#include <juce_data_structures/juce_data_structures.h>

class MatrixEditor;
class MatrixEditorUndoAction;

class CellUndo
{
public:
    explicit CellUndo(MatrixEditor& view) : view(view) {}

    /** An owned manager is deleted with the view, or when another one takes its place. */
    void setTarget(juce::UndoManager* target, bool owned);
    juce::UndoManager* getTarget() const { return manager.get(); }

    /** Adds a step for a cell that has just been written. A new time has taken its frame to `newRow`. */
    void add(CellIndex written, int newRow, const Cell& before, const Cell& after);
    /** Makes all steps fail, since the view turns to another track. */
    void forgetTrack();

private:
    friend MatrixEditorUndoAction;

    /** Where the row of a step is now, or -1. A follower finds frames; other rows are held by a grip each. */
    int findRow(const MatrixEditorUndoAction&);
    bool followRows();
    bool write(const MatrixEditorUndoAction&, const Cell& content);

    MatrixEditor& view;
    juce::OptionalScopedPointer<juce::UndoManager> manager;
    // One follower does for all steps, because each is called at every commit of the track.
    std::unique_ptr<FrameFollower> follower;
    std::vector<int> rows; // of all steps
    int trackNumber = 0;   // counts the tracks that the view has shown
};

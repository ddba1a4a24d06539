// The score view, "score": the notes of a time-tagged track as a piano roll or on staves.
//
// The view keeps no notes, only the indices of the selected ones, and prunes them before each use: the track can
// shrink at any time. Its one parameter, "color", names the column that colours the notes.
#pragma once

#include "editors/framework/editing/orderedSelection.h"
#include "editors/framework/parameters/colourScale.h"
#include "editors/framework/parameters/parameterEditor.h"
#include "editors/views/score/notes.h"
#include "editors/views/score/pitchAxis.h"

class EditMessage;

class ScoreEditor : public ParameterEditor
{
public:
    explicit ScoreEditor(const ViewBinding&);

    // scoreEditor.cpp: data, bounds and settings

    int getNumElements(WexaData of) const override { return Notes(score(), of).size(); }
    ValueRange getDomainRange(WexaData) override;
    ValueRange getValueRange(WexaData) override { return bounds.shown; }
    void setTrack(void* newTrack, const WexaGuiInterface*, bool retain) override;
    void handleTrackChange(TrackChange, bool retain) override;

    double toX(double) const override;
    double toY(double) const override;
    double fromX(double) const override;
    double fromY(double) const override;

    using WexaEditor::setBounds;
    bool setBounds(ValueRange) override;
    void updateBoundsFromDataWith(bool retain, int mode) override;
    void resetCachedLayout();
    bool setAutoBounds(int mode) override;
    bool setMainAutoBounds(int mode) override;

    bool coversWholeArea() const override { return true; }
    bool supportsColourMode() const override { return true; }
    bool getAllBuffersVisible() const override { return false; }
    bool hasHoverItem() const override { return false; }
    void setDefaultAttributes() override;
    void copyLook(const WexaEditor&) override;
    StringArray getOwnAttributes() const override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override;
    void setInset(int) override;
    void setColourMode(const String&) override;
    String getColourModeName() const override { return ::getName(colourScale); }
    int getParamIndex(const String&) const override { return colouring().column; }
    String getParamColumnName(const String&) const override { return colouring().columnName; }

    // noteDrawing.cpp

    void drawBackground(Graphics&) override;
    void drawInDisplayMode(Graphics&, WexaData) override;
    bool drawGesture(Graphics&) override;
    void drawRangeRuler(Graphics&) override;

    // noteSelecting.cpp

    Indices getSelectionData() const override { return selection.inOrder(); }
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void selectMovedFrames(const Indices&) override;
    SelectionRecord getSelection() const override;
    void setSelection(ValueRange times) override { anchor = times.lower; }
    void resetSelectionAnchor() override { anchor.reset(); }
    void selectBehindCut(int index) override { setSelectedIndices({index}, false); }
    void clearSelection() override;
    void selectAll() override;
    void toolSelectAt(const MouseDrag&) override;
    void setSelectionRectangle(const MouseDrag& mouse) override
    {
        rubberBand = {mouse.press, mouse.pointer()};
    }
    void endAreaSelection() override;

    // noteEditing.cpp

    void toolDrawAt(Pixel, bool extend) override;
    void toolClickAt(Pixel, bool extend) override;
    void dragSelectionTo(const MouseDrag&) override;
    void endDragging() override;
    void deleteSelection() override;
    bool keyPressed(const juce::KeyPress&) override;

private:
    /** A drag keeps to the axis on which it began, and is written to the track when it ends. */
    struct NoteDrag
    {
        bool lengthens = false;
        std::optional<bool> isInTime;
        AxisPoint offset;
    };

    const WexaScoreInterface& score() const { return tableAs<WexaScoreInterface>(); }
    PitchAxis getPitchAxis() const { return {getAxes(), bounds.shown, style.inset, onStaves}; }
    Parameter& colouring() { return params[0]; }
    const Parameter& colouring() const { return params[0]; }

    int getNumColumnsFor(int) const override { return FrameAccess(score(), data).cols; }
    void paramColumnsChanged() override;
    void paramRangeChanged(int row, RangeKind) override;
    void setOwnDefaults();
    void updatePitchBounds();
    bool resolveColourColumn();
    void updateColourRangeFromData();

    /** Whether a column gives the notes their colours. */
    bool isColoured(const Notes&) const;
    Colour getNoteColour(const Notes&, int index) const;
    void drawDragPreview(Graphics&) const;

    std::optional<int> hitNoteAt(Pixel);
    void selectNeighbour(int direction, bool extend);

    template <typename Edit>
    void editNotes(EditMessage, Edit);
    template <typename NewValue>
    void setField(const char* name, const Indices& order, NewValue);
    void moveInTime(double pixels);
    void moveInPitch(double pixels);
    void lengthen(double pixels);
    void stepPitches(int semitones);
    void stepDurations(double pixels);
    void nudge(const juce::KeyPress&, AxisPoint direction);

    NoteFinder finder;
    OrderedSelection selection;
    std::optional<double> anchor; // the time of the last press beside the notes
    juce::Rectangle<int> rubberBand;
    NoteDrag drag;
    bool onStaves = false;
    bool fitsPitches = false;
    ColourScale colourScale = ColourScale::rainbow;
};

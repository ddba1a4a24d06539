// The base class of the views of curves. Points are selected, dragged, nudged, drawn and deleted alike in all
// of them, and all report and take edits as the same messages.
//
// A selected index stands for a frame, and so for a point in every curve of the track. Edits change the time of the
// frame and the value of one curve, the edited one. A view says where a curve lies, what is under the pointer, and
// how a drag looks.
#pragma once

#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/editing/editMessage.h"
#include "editors/framework/editing/indexSelection.h"
#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/editor/editor.h"
#include "editors/views/curves/curve.h"

class PointEditor : public WexaEditor
{
public:
    using WexaEditor::WexaEditor;

    int getNumElements(WexaData) const override;
    ValueRange getDomainRange(WexaData) override;
    ValueRange getValueRange(WexaData) override;
    bool makesRoomForData() const override { return true; }
    void setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain) override;
    void handleTrackChange(TrackChange, bool retain) override;
    StringArray getOwnAttributes() const override;
    void setColumnIndex(int column) override { columnIndex = column; }
    int getColumnIndex() const override { return columnIndex; }

    void drawSelection(Graphics&) override;
    bool drawGesture(Graphics&) override;

    Indices getSelectionData() const override { return selection.indices(); }
    void setSelectedIndices(const Indices&, bool asRanges) override;
    SelectionRecord getSelection() const override { return band.getRecord(!selection.empty()); }
    void setSelection(ValueRange times) override;
    void clearSelection() override;
    void selectAll() override { setSelection(domain.data); }
    void resetSelectionAnchor() override { band.anchor.reset(); }

    bool toolHitTest(Pixel) override;
    void toolSelectAt(const MouseDrag&) override;
    void toolDoubleClickAt(Pixel, bool command, bool shift) override;
    void setSelectionRectangle(const MouseDrag&) override;
    void endAreaSelection() override;

    void toolDrawAt(Pixel, bool extend) override;
    void dragSelectionTo(const MouseDrag&) override;
    void endDragging() override;
    void dropEdit() override;
    bool keyPressed(const juce::KeyPress&) override;

    void deleteSelection() override;
    void editElements(EditorAtoms) override;
    void addElements(EditorAtoms) override;
    void removeElements(EditorAtoms) override;

protected:
    // What a view answers

    virtual std::optional<int> findPointAt(const FrameData&, Pixel) const = 0;
    virtual void drawDragPreview(Graphics&, const FrameData&) const = 0;
    virtual int getEditedCurve() const { return columnIndex; }
    virtual Curve getCurve(const FrameData&, int curve) const;
    /** "set" and "add" name the curve before their points. */
    virtual bool messagesNameCurve() const { return false; }
    /** A point holds its value until the next one, so a range that begins within its step selects it. */
    virtual bool pointsAreSteps() const { return false; }
    virtual bool timesAreFixed() const { return false; }
    /** Called before the mouse or a key changes points, also for the view in which this one is open. */
    virtual void beginHandEdit();
    /**
        Moves a selected point by so many pixels and answers its new place. The data are locked for editing.
    */
    virtual CurvePoint movePoint(const Curve&, int index, AxisPoint by);
    /** A point was made with the mouse, or by a message. The data are still locked for editing. */
    virtual void pointDrawn(int /*index*/) {}
    virtual void pointAdded(int /*index*/, CurvePoint) {}
    /** What an arrow key does without the command key. */
    virtual void navigate(Pixel arrow, bool extend);

    // For the derived views to use

    const WexaBpfInterface& points() const { return tableAs<WexaBpfInterface>(); }
    Curve getEdited(const FrameData& frames) const { return getCurve(frames, getEditedCurve()); }
    /** The selected points of a track. In the tracks of other buffers nothing is selected. */
    const IndexSelection& getSelectionIn(WexaData) const;
    void selectPointsInRange(bool add);
    void updateSelectionRange();
    void selectNeighbour(int direction, bool extend);
    /** Turns the range of some values into bounds, which always have an extent, also for `noValues`. */
    static ValueRange asBounds(ValueRange);
    EditMessage beginMessage(const char* name) const;
    /** The value grid and the line at 0, for views of one curve. */
    void drawValueLines(Graphics&, ValueTicks) const;

    /** Removes the point that the first click of a double click has drawn. */
    void takeBackClick(Pixel);
    void beginDrag(int index);
    /** Removes from a movement what fixed times, or the lock to one axis, forbid. */
    AxisPoint constrain(AxisPoint way, const MouseDrag&);
    /** Shortens a movement, to keep the selection in its band, in the view and between its neighbours. */
    AxisPoint limit(AxisPoint way) const;
    void moveSelectedPoints(AxisPoint by);
    /** After a drag: the domain follows the ends of the curve if they are selected. */
    void followSelectedEnds();

    IndexSelection selection;
    RubberBand band;
    AxisPoint dragOffset; // not yet written to the track

private:
    void selectPointAt(int index, const MouseDrag&);
    void followLastPoint();
    void nudge(AxisPoint by);
    void removePoints(const IndexSelection&);
    /** Takes the curve's number off the front of a message where it names one. */
    std::optional<int> takeCurve(EditorAtoms&) const;

    int columnIndex = 0;
    int draggedIndex = -1;
    std::optional<bool> lockedToDomain; // while shift and alt are held

    struct DrawnPoint
    {
        Pixel press;
        int index;
        std::unique_ptr<ElementGrip> grip;
    };
    std::optional<DrawnPoint> drawn; // by the last press
};

// The markers view, "markers": each frame of a time-tagged track is a marker at its time, which may have a
// duration, an offset, two cues, a label, a colour and an active flag.
//
// The selection has two sides, indices and a range of time. Clicks and arrows set the indices, and the range
// follows; the rubber band sets the range, and the indices follow when it is let go. Only markers of the view's
// own track are ever selected. The class is spread over the files of this folder, one for each group below.
#pragma once

#include "editors/framework/editing/orderedSelection.h"
#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/parameters/parameterEditor.h"
#include "editors/views/markers/inspector.h"
#include "editors/views/markers/shapes.h"

class MarkersEditor : public ParameterEditor,
                      private WexaEditorSelectionListener,
                      private WexaEditorInteractionListener
{
public:
    explicit MarkersEditor(const ViewBinding&);

    // The data and the inspector

    int getNumElements(WexaData of) const override { return markers().getNumMarkers(of); }
    ValueRange getDomainRange(WexaData) override;
    ValueRange getValueRange(WexaData) override { return {0, 1}; }
    bool hasValueBounds() const override { return false; }
    void setTrack(void* newTrack, const WexaGuiInterface*, bool retain) override;
    void handleTrackChange(TrackChange, bool retain) override;
    void updateDomainFromData(bool retain) override;

    void setInspectorVisible(bool allowed) override;
    void setInspectorState(bool open, double share) override;
    void setForemost(bool) override;
    void resized() override;

    // Attributes

    void setDefaultAttributes() override;
    void copyLook(const WexaEditor&) override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override { return shape == MarkerShape::solid ? "solid" : "slight"; }
    void setFontStyle(int flags) override;
    void setFontName(const String&) override;

    /** Parameters beyond the end of the list lose what they were given. */
    bool setParamColumns(const StringArray& names, const Indices& columnIndices) override;
    bool setParamColumn(const String& param, int column, const String& columnName) override;

    // Painting

    void drawInDisplayMode(Graphics&, WexaData) override;
    void drawRangeRuler(Graphics&) override;
    void drawSelection(Graphics&) override;
    bool drawGesture(Graphics&) override;
    void setHighlightedIndices(const Indices&, int buffer) override;
    bool hasHighlight() const override { return !highlighted.empty(); }
    void drawHighlight(Graphics&) override;

    // Selecting

    Indices getSelectionData() const override { return selection.inOrder(); }
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void selectMovedFrames(const Indices&) override;
    SelectionRecord getSelection() const override { return band.getRecord(!selection.empty()); }
    void setSelection(ValueRange times) override;
    void clearSelection() override;
    void selectAll() override;
    void resetSelectionAnchor() override { band.anchor.reset(); }

    bool toolHitTest(Pixel pixel) override { return getMarkerAt(pixel).has_value(); }
    void toolSelectAt(const MouseDrag&) override;
    void toolDoubleClickAt(Pixel, bool command, bool shift) override;
    void setSelectionRectangle(const MouseDrag&) override;
    void endAreaSelection() override;

    // Editing

    void toolDrawAt(Pixel, bool extend) override;
    void toolClickAt(Pixel, bool shift) override;
    void dragSelectionTo(const MouseDrag&) override;
    void toolDragAt(const MouseDrag&) override;
    void endDragging() override;
    bool keyPressed(const juce::KeyPress&) override;

    void deleteSelection() override;
    void editElements(EditorAtoms) override;
    void addElements(EditorAtoms) override;
    void removeElements(EditorAtoms) override;

protected:
    // Overridden by the view in the buffer chooser's strip
    virtual void drawTimeReadOut(Graphics& g, double time) const;
    virtual void drawMovePreview(Graphics&) const;
    virtual void updateSelectionRange();
    /** The distance by which the selected markers may move when they are to move by `distance`. */
    virtual double limitMove(double distance) const;

    const WexaMarkersInterface& markers() const { return tableAs<WexaMarkersInterface>(); }
    std::optional<Marker> getMarker(int index) const;
    /** The marker at a pixel. Of markers that lie on each other, the last. */
    std::optional<int> getMarkerAtPixel(double along) const;
    std::optional<int> getMarkerAt(Pixel pixel) const
    {
        return getMarkerAtPixel(getAxes().fromXY(pixel).along);
    }
    /** Selects the marker, alone unless it is selected already or `add` is set, and begins a drag. */
    void pressMarker(int index, bool add);

    /** What a drag changes of the selected markers. */
    enum class Grip
    {
        time,
        duration,
        offset
    };

    struct Drag
    {
        Grip grip = Grip::time;
        int pressed = -1;   // the marker whose time is read out
        double pending = 0; // pixels that the preview shows and the track doesn't know of yet
        double written = 0; // pixels that continuous editing has written already
    };

    OrderedSelection selection;
    Drag drag;

private:
    void selectedIndicesChanged(const Indices&) override;
    bool interactionKeyPressed(const juce::KeyPress&) override;
    bool isInspectorOpen() const { return inspector && inspector->isVisible(); }
    void makeInspector();

    void updateMarkerColumns();
    /** The markers that may touch a stretch of time, and their neighbours. */
    FrameRange getMarkersAround(WexaData, ValueRange times) const;
    void visitMarkers(WexaData, const IndexSelection&, const MarkerVisitor&) const;

    int getNumColumnsFor(int) const override { return markers().getNumColumns(data); }
    void paramColumnsChanged() override { handleTrackChange(TrackChange::paramColumns, true); }
    void paramRangeChanged(int, RangeKind) override { refresh(Stale::data); }
    int findRanged(RangeKind, int column, const String& name) const override;
    juce::Font getMarkerFont() const;
    /** Calls `draw(MarkerPixels)`, once for neighbours that lie on the same pixels. */
    template <typename Draw>
    void drawEach(WexaData, const IndexSelection&, double shift, Draw) const;
    void drawStretchPreview(Graphics&) const;

    void showSelection();
    void addSelectedIndex(int);
    void selectMarkersInRange();
    void selectNeighbour(int direction, bool extend);

    std::optional<int> insertMarker(double time);
    void changeSelected(Grip, double pixels);
    void moveSelectedMarkers(double distance);
    void stretchSelectedMarkers(Grip, double distance);
    double limitDrag(double pixels) const;
    void writeDrag(double pixels);
    void stepWithArrow(int direction, const juce::KeyPress&);
    void setFields(const String& role, EditorAtoms pairs);
    void removeMarkers(const IndexSelection&);
    /** Keeps the picture still when the markers end elsewhere than before an edit. */
    void updateDomainAfterEdit(double oldEnd);

    ParameterTable activeRole = makeActiveRole();
    MarkerColumns fields{}; // the columns of all roles
    ValueRange reach;       // how far any marker extends before and behind its time
    MarkerShape shape = MarkerShape::slight;
    bool hasFontStyle = false; // labels are italic until a style is chosen
    RubberBand band;
    IndexSelection highlighted;
    int highlightBuffer = -1;
    std::unique_ptr<MarkersInspector> inspector; // made when it is first opened
    double inspectorShare = usualInspectorShare;
};

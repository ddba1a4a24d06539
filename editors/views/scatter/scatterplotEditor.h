// The scatter plot: every frame is a point, whose place, size, colours and label come from columns.
//
// The view draws and picks from its clouds, never from the tracks. `readData` brings them up to date, and costs
// next to nothing when they are; everything that renders, picks or edits begins with it. Afterwards every pick
// that the view keeps names something that exists.
#pragma once

#include "editors/framework/editor/timer.h"
#include "editors/framework/parameters/parameterEditor.h"
#include "editors/views/scatter/dots.h"
#include "editors/views/scatter/picking.h"

class ScatterplotEditor final : public ParameterEditor
{
public:
    explicit ScatterplotEditor(const ViewBinding&);

    // The data (scatterplotEditor.cpp)
    int getNumElements(WexaData of) const override { return points().getNumPoints(of); }
    bool hasTimeDomain() const override
    {
        return ownCloud && ownCloud->codeOf(scatter::Param::x) == scatterColumnTime;
    }
    ValueRange getDomainRange(WexaData) override;
    ValueRange getValueRange(WexaData) override;
    void updateDomainFromData(bool retain) override;
    void updateBoundsFromDataWith(bool retain, int mode) override;
    void resized() override;
    bool showsAllBuffers() const override { return true; }
    bool setAllBuffersVisible(bool) override;
    void setLinkedTrackId(const String&) override;
    void setLinkedTrackNumber(int) override;

    // Parameters (settings.cpp)
    bool setParamColumns(const StringArray& names, const Indices& columnIndices) override;
    bool setParamColumn(const String& param, int column, const String& columnName) override;
    bool setParamDefault(const String& param, double value, const String& word) override;
    void setDefaultAttributes() override;
    StringArray getOwnAttributes() const override;

    // Painting (painting.cpp)
    void drawTrackContents(Graphics&) override;
    void drawBackground(Graphics&) override;
    void drawInDisplayMode(Graphics&, WexaData) override;
    void drawRangeRuler(Graphics&) override;
    void drawSelection(Graphics&) override;
    bool drawGesture(Graphics&) override;
    void drawHighlight(Graphics&) override;
    void drawNearestMarks(Graphics&, Pixel cursor, Colour) override;
    void setHighlightedIndices(const Indices&, int buffer) override;
    bool hasHighlight() const override { return !highlighted.indices.empty(); }
    void setNearestMarkerIndices(const Indices& indices, int buffer) override { nearest = {indices, buffer}; }
    void setNearestBufferIndices(const Indices& indices) override { nearestBufferIndices = indices; }
    bool hasNearestMarks() const override { return !nearest.indices.empty(); }

    // Selecting (selection.cpp)
    Indices getSelectionData() const override { return listSelection(&Pick::index); }
    Indices getSelectionExtra() const override { return listSelection(&Pick::buffer); }
    SelectionRecord getSelection() const override;
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void setSelection(ValueRange) override {}
    void clearSelection() override;
    void selectAll() override;
    void followSelectedFrames(FollowMoves) override;
    bool toolHitTest(Pixel) override;
    void toolSelectAt(const MouseDrag&) override;
    void setSelectionRectangle(const MouseDrag&) override;
    void endAreaSelection() override;
    void selectInLasso(const juce::Path&, bool extend) override;

    // Editing (editing.cpp)
    bool keyPressed(const juce::KeyPress&) override;
    void deleteSelection() override;
    void toolClickAt(Pixel, bool extend) override;
    bool isDragging() const override { return gestures.dragging || isConnecting(); }
    void dragSelectionTo(const MouseDrag&) override;
    void endDragging() override;
    void toolEditAt(const MouseDrag&) override;
    void toolDragAt(const MouseDrag&) override;
    void toolDrawAt(Pixel, bool extend) override;
    void toolDrawTo(const MouseDrag&) override;
    void endDrawing() override;
    std::vector<Element> getHeldElements() const override;
    void dropEdit() override;

private:
    using Cloud = scatter::Cloud;
    using Figures = scatter::Figures;
    using Pick = scatter::Pick;

    /** What a press on a point has begun. */
    struct Drag
    {
        enum Kind
        {
            move,
            resize,
            connect
        } kind;
        Pick anchor;
        Pixel press = {};
        bool keepsToAxis = false;
        std::optional<Pixel> axis = {}; // 1 in the direction that counts, once the first movement has told
        Pixel offset = {};              // from the press
        Pixel applied = {};             // the part of it that is in the track already

        Pixel pending() const { return offset - applied; }
    };

    /** Points of one buffer that the patch has named. */
    struct Marked
    {
        Indices indices;
        int buffer = -1;
    };

    const WexaScatterplotInterface& points() const { return tableAs<WexaScatterplotInterface>(); }
    TrackSlot linkedSlot() const { return TrackSlot(placement.linkedTrackNumber); }
    Figures figuresOf(const Cloud& cloud) const { return {cloud, params, getPlot()}; }
    Figures figuresOf(Pick pick) const { return figuresOf(*clouds.at(pick.buffer)); }
    bool isConnecting() const { return drag && drag->kind == Drag::connect; }

    void readData();
    int64_t countShownPoints() const;
    scatter::Codes resolveParamColumns();
    void gatherClouds(const scatter::Codes&);
    void followBuffers(const std::map<int, int>& places);
    void updateDataRanges();
    void dropWhatIsGone();
    const Cloud* findCloud(WexaData) const;
    ValueRange getExtent(WexaData, const scatter::Dimension&, int pixels) const;

    int getNumColumnsFor(int row) const override;
    void paramColumnsChanged() override;
    void paramRangeChanged(int row, RangeKind) override;
    int findRanged(RangeKind, int column, const String& name) const override;

    const Cloud* cloudToMark(int buffer) const;
    void liftBuffer(Graphics&, const Cloud&);
    template <typename Draw>
    void forEachSelected(Draw) const;
    void drawMovePreview(Graphics&) const;
    void drawResizePreview(Graphics&) const;
    void drawConnectionDrag(Graphics&) const;

    Indices listSelection(int Pick::*) const;
    std::vector<const Cloud*> getPickableClouds() const;
    std::optional<Pick> hitTestPoint(Pixel) const;
    std::optional<Pick> hitTestConnection(Pixel) const;
    void pressPoint(Pick, const MouseDrag&);
    void pressConnection(Pick, bool extend);

    void forgetGesture();
    void applyDragOffset();
    void moveSelection(Pixel offset);
    void resizeSelection(Pixel offset);
    std::optional<Pick> findConnectionTarget() const;
    void giveUsualLook(const Cloud&, WexaData links, int frame);
    void connectAnchor();
    std::optional<int> insertPointAt(Pixel);
    void onDrawingTimer();

    scatter::Clouds clouds; // of the tracks that are drawn, and always of the view's own
    const Cloud* ownCloud = nullptr;
    std::optional<int64_t> tooManyPoints; // how many there were when memory ran out; there are no clouds then
    std::optional<scatter::Dots> dots;    // while the picture is rendered

    scatter::Picks selectedPoints, selectedConnections;
    juce::Rectangle<int> selectionRectangle;
    bool isRectangleSelected = false; // until something else is selected, or an edit
    std::optional<Drag> drag;

    EditorTimer drawingTimer{[this] { onDrawingTimer(); }};
    Pixel drawPosition;

    Marked highlighted, nearest;
    Indices nearestBufferIndices;
    /** The points of the highlighted buffer alone, as long as the view's picture lasts. */
    juce::Image liftedBuffer;
};

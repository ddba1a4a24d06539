// The traces view, "traces": partials and their like, as lines or bands that begin, move and end.
//
// Its three parameters name the columns of a point's value, colour and thickness. The selection is one stretch
// of the domain: times in a time-tagged track, frame numbers in any other. A drag changes all points in it.
#pragma once

#include "editors/framework/editing/rubberBand.h"
#include "editors/framework/parameters/parameterEditor.h"
#include "editors/views/traces/tracePen.h"

class TracesEditor : public ParameterEditor
{
public:
    explicit TracesEditor(const ViewBinding&);

    // tracesEditor.cpp: data, settings and picture

    int getNumElements(WexaData of) const override { return FrameAccess(traces(), of).numFrames; }
    ValueRange getDomainRange(WexaData) override;
    ValueRange getValueRange(WexaData) override;
    void handleTrackChange(TrackChange, bool retain) override;
    void dataChanged(TrackChange, FrameRange) override;
    void setDomainScale(double) override;
    void setDomainShift(double) override;
    double getDomainResolution(double along) const override { return getFrameScale(data).toValue(along); }

    bool isSampled() const override { return true; }
    bool selectsTimes() const override { return isTagged(); }
    bool supportsColourMode() const override { return true; }
    bool hasHoverItem() const override { return false; }
    void setDefaultAttributes() override;
    void copyLook(const WexaEditor&) override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override;
    void setColourMode(const String&) override;
    String getColourModeName() const override { return ::getName(look.colourScale); }
    void setForegroundColourGradient(bool) override;
    bool getForegroundColourGradient() const override { return colours.foregroundGradientOn; }
    void setColourMap(const std::vector<double>& pairs) override;
    bool hasColourMap() const override { return !colourMapFromData; }
    /** Parameters beyond the end of the list lose their columns. */
    bool setParamColumns(const StringArray& names, const Indices& columnIndices) override;
    void forgetParamRanges() override;

    void drawTrackContents(Graphics&) override;
    void drawBackground(Graphics&) override;
    void drawInDisplayMode(Graphics&, WexaData) override;
    bool drawGesture(Graphics&) override { return false; }

    // traceEditing.cpp: selection and mouse

    Indices getSelectionData() const override;
    void setSelectedIndices(const Indices&, bool asRanges) override;
    void followSelectedFrames(FollowMoves) override;
    SelectionRecord getSelection() const override;
    void setSelection(ValueRange times) override;
    void selectPlace(double time) override
    {
        setSelection({time, time}); // this selects the frame there
        clearSelection();
    }
    void clearSelection() override;
    void selectAll() override {}
    void drawSelection(Graphics&) override;

    void toolSelectAt(const MouseDrag&) override;
    void toolClickAt(Pixel, bool extend) override;
    void setSelectionRectangle(const MouseDrag&) override;
    void endAreaSelection() override;
    void dragSelectionTo(const MouseDrag&) override;
    /** With time tags nothing is held: the selection is a range of times, which don't shift like indices. */
    std::vector<Element> getHeldElements() const override
    {
        return isTagged() ? std::vector<Element>() : ParameterEditor::getHeldElements();
    }

private:
    /** The parameters, in the order of their rows in `params`. */
    enum Role
    {
        value,
        colour,
        thickness
    };

    const WexaTracesInterface& traces() const { return tableAs<WexaTracesInterface>(); }
    TraceFrames read(WexaData) const;

    int getNumColumnsFor(int) const override { return FrameAccess(traces(), data).cols; }
    void paramColumnsChanged() override;
    void paramRangeChanged(int row, RangeKind) override;
    int findRanged(RangeKind, int column, const String& name) const override;
    void resolveParamColumns();
    void updateAutoRanges();
    void updateColourMapFromData();
    void widenColourMap(FrameRange);
    void spreadColoursOver(ValueRange);
    /** The values that the points of some frames cover with their thickness. */
    ValueRange measure(WexaData, FrameRange) const;

    bool isTagged() const { return traces().isTimeTagged(data); }
    double positionAt(double along) const;
    bool selectsNothing() const { return !hasSelection || (isTagged() && band.isEmpty()); }
    void select(ValueRange);
    void snapToFrames();
    std::optional<ValueRange> hitTraceAt(Pixel) const;
    void selectHit(ValueRange hit, bool extend);
    FrameRange getEditedFrames(const TraceFrames&) const;

    TraceLook look;
    bool colourMapFromData = true;
    ValueRange colourValues = noValues; // in the track, while the colours follow the data
    int indexColumn = -1;

    RubberBand band;
    bool hasSelection = false; // without time tags, a band with equal ends is one frame
    Role dragged = value;
    Pixel lastPointer;
};

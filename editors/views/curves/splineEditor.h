// The spline view: one curve whose points are joined by Bézier segments, with control points that can be dragged.
#pragma once

#include "editors/views/curves/pointEditor.h"
#include "editors/views/curves/spline.h"

class SplineEditor : public PointEditor
{
public:
    explicit SplineEditor(const ViewBinding&);

    void setDefaultAttributes() override;
    StringArray getOwnAttributes() const override;
    void copyLook(const WexaEditor&) override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override;
    bool setInterpolationMode(const String&) override;
    String getInterpolationModeName() const override;
    std::vector<float> getSplineCurveRange(int count, bool withTimes) override;
    std::vector<float> getSplineHandleRange(int count, bool withTimes, ValueRange times) override;

    void drawRangeRuler(Graphics&) override;
    void drawBackground(Graphics&) override;
    void drawInDisplayMode(Graphics&, WexaData) override;
    bool drawGesture(Graphics&) override;

    void clearSelection() override;
    void deleteSelection() override;
    bool toolHitTest(Pixel) override;
    void toolSelectAt(const MouseDrag&) override;
    void toolDrawAt(Pixel, bool extend) override;
    void dragSelectionTo(const MouseDrag&) override;
    void endDragging() override;
    std::vector<Element> getHeldElements() const override
    {
        return grabbed ? std::vector<Element>{{data, grabbed->index}} : PointEditor::getHeldElements();
    }
    void dropEdit() override;
    void framesMoved(FrameRange, double ms) override;

private:
    struct Handle
    {
        int index;
        ControlPoint which;
        bool operator==(const Handle&) const = default;
    };

    std::optional<int> findPointAt(const FrameData&, Pixel) const override;
    void drawDragPreview(Graphics&, const FrameData&) const override;
    CurvePoint movePoint(const Curve&, int index, AxisPoint by) override;
    void pointDrawn(int index) override;
    void pointAdded(int index, CurvePoint) override;

    const WexaSplineInterface& splines() const { return tableAs<WexaSplineInterface>(); }
    Spline getSpline(const FrameData&) const;
    void setControl(Handle, CurvePoint) const;
    /** Whether the two control points of a point mirror each other, and move with it. */
    bool isMirrored() const { return cubic && locked; }
    bool isCrowded(const Curve& curve) const { return style.pointDiameter - 1 > curve.pixelsPerPoint(); }
    std::optional<Handle> findHandleAt(const FrameData&, Pixel) const;
    /** A point as it will be when the drag ends here. */
    Knot getDraggedKnot(const Spline&, int index) const;
    void moveHandle();

    void drawSegments(Graphics&, const Spline&, FrameRange, const std::function<Knot(int)>& knotOf) const;
    void fillArea(Graphics&, const Spline&, Colour) const;
    void drawHandles(Graphics&, const Spline&, int index, Knot) const;

    bool filled = false;
    bool squareHandles = false;
    bool cubic = false;
    bool locked = false;           // control points stay between their point and its neighbour
    std::optional<Handle> grabbed; // stays so after a click, for the delete key
};

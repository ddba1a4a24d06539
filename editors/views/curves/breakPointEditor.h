// What the views of one and of several break-point curves share beyond all views of points: the seven shapes, and
// continuous editing, in which every step of a drag is written at once.
#pragma once

#include "editors/views/curves/pointEditor.h"
#include "editors/views/curves/shapes.h"

class BreakPointEditor : public PointEditor
{
public:
    using PointEditor::PointEditor;

    void setDefaultAttributes() override;
    void copyLook(const WexaEditor&) override;
    bool setDisplayMode(const String&) override;
    String getDisplayModeName() const override;

    void toolDrawAt(Pixel, bool extend) override;
    void toolEditAt(const MouseDrag&) override;
    void toolDragAt(const MouseDrag&) override;
    void endDragging() override;
    std::vector<Element> getHeldElements() const override;
    void dropEdit() override;

protected:
    bool pointsAreSteps() const override { return isStepShape(shape); }
    bool timesAreFixed() const override { return shape == CurveShape::fixedSteps; }
    /** The look of the curve, except for the colours of its line and of the area below. */
    CurveLook getLook() const;

    CurveShape shape = CurveShape::lines;

private:
    void setStepAt(Pixel, bool add);

    /** How far a continuous drag has moved the points so far; nothing while there is no such drag. */
    std::optional<AxisPoint> dragged;
};

// The shapes in which a curve of break-points is shown: how each is drawn, previewed during a drag, and hit.
#pragma once

#include "editors/framework/editing/indexSelection.h"
#include "editors/views/curves/curve.h"

enum class CurveShape
{
    lines,
    steps,
    envelope,
    fixedSteps, // steps whose times can't be dragged
    lineSteps,
    peaks,
    zeroPeaks
};

constexpr bool isStepShape(CurveShape shape)
{
    return shape == CurveShape::steps || shape == CurveShape::fixedSteps || shape == CurveShape::lineSteps;
}

struct CurveLook
{
    CurveShape shape = CurveShape::lines;
    juce::Colour line, fill, selection, background;
    int thickness = 1;
    double pointDiameter = 5;
    bool showPoints = true;
    bool banded = false; // one of several: values lie on whole pixels, and bars end at the edges of the band
    bool glows = false;  // the foremost of several
};

/** Points closer than 5 pixels on average get no markers, and are harder to hit. */
inline bool isTooDenseForPoints(const Curve& curve)
{
    return curve.pixelsPerPoint() < 5;
}

void drawCurve(juce::Graphics&, const Curve&, const CurveLook&, const IndexSelection&);
/** Where the selected points would land, in the current colour. */
void drawDraggedPoints(juce::Graphics&, const Curve&, const CurveLook&, const IndexSelection&,
                       AxisPoint offset);
/** The points under a pixel, from the first to the last that is hit. */
std::optional<Interval<int>> findPointsAt(const Curve&, CurveShape, juce::Point<int>);

// The geometry of a spline: points with their control points, and the Bézier segments between them.
#pragma once

#include "editors/views/curves/curve.h"

#include <array>
#include <functional>

/** A point with its control points, in pixels. They are missing if the track has no columns for them. */
struct Knot
{
    AxisPoint point;
    std::optional<AxisPoint> first, second;

    std::optional<AxisPoint>& control(ControlPoint which)
    {
        return which == ControlPoint::first ? first : second;
    }
};

/** A segment, always as a cubic one. Without control points it is straight. */
struct Bezier
{
    static Bezier between(const Knot& from, const Knot& to, bool cubic);

    AxisPoint at(double share) const;
    /** Where the segment first crosses a place that lies between its ends. */
    double acrossAt(double along) const;
    /** Calls the function with straight pieces that follow the segment, closely within the area only. */
    void flatten(const Axes&, const std::function<void(AxisPoint from, AxisPoint to)>&) const;

    std::array<AxisPoint, 4> points;
};

/** A curve that has control points. */
struct Spline
{
    Curve curve;
    const WexaSplineInterface& table;
    int curveIndex;
    bool cubic;

    std::optional<CurvePoint> control(int index, ControlPoint which) const
    {
        return table.getControlPoint(curve.frames, curveIndex, index, which);
    }
    Knot knot(int index) const;
    /** Whether a control point shapes a segment. Only those are shown and can be grabbed. */
    bool isInUse(int index, ControlPoint) const;
    /** The value at a time; 0 before the first point and behind the last. */
    double valueAt(double time) const;
};

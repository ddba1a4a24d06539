// One curve of a track, laid over a band of a view: the points in data and in pixels, and the searches among them.
//
// Make one for each piece of work, while the frames are locked. Nothing here looks at more points than it
// must: times never fall, so all searches by place are bisections.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/interfaces/curveInterface.h"

struct Curve
{
    const FrameData& frames;
    int element; // of a frame; a curve that doesn't exist (-1) is 0 everywhere
    Plot plot;
    PixelRange band; // across

    int size() const { return frames.timeTags ? frames.numFrames : 0; }
    bool has(int i) const { return i >= 0 && i < size(); }
    double time(int i) const { return frames.time(i); }
    double value(int i) const { return element < 0 ? 0 : frames.value(i, element); }
    CurvePoint point(int i) const { return {time(i), value(i)}; }

    double along(int i) const { return plot.domain.toPixel(time(i)); }
    AxisPoint at(CurvePoint p) const { return plot.at(p.time, p.value); }
    AxisPoint at(int i) const { return at(point(i)); }
    double zero() const { return plot.value.toPixel(0); }
    CurvePoint pointAt(AxisPoint p) const
    {
        return {plot.domain.toValue(p.along), plot.value.toValue(p.across)};
    }
    /** Moves a point by so many pixels. A coordinate that doesn't move stays exactly as it is. */
    CurvePoint moved(CurvePoint, AxisPoint by) const;

    /** The points within these pixels, and those next to them. */
    FrameRange around(PixelRange along) const;
    FrameRange visible() const { return around(plot.axes.wholeLength()); }
    /** The last point, before `end`, in the pixel column of point `i`. */
    int lastInColumn(int i, int end) const;
    /** The range of the finite values; `noValues` if there is none. */
    ValueRange valuesOf(FrameRange) const;

    int pixelsPerPoint() const { return plot.axes.length / std::max(visible().count, 1); }
    /** There are so many points in view that only pixel columns are drawn. */
    bool isPacked() const { return visible().count > 2 * plot.axes.length; }
};

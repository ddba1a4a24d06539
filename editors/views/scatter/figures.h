// Where the points and connections of a cloud lie in a view, and how large they are. Drawing, picking and editing
// all measure here.
//
// Everything is in the view's x and y pixels, not along and across: a point's width runs from left to right in
// both orientations, though it is measured on the domain axis.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/views/scatter/cloud.h"

namespace scatter {

using Place = juce::Point<double>;
using Size = juce::Point<double>;
using Box = juce::Rectangle<float>;

constexpr Size usualSize{4, 4};

/** The place, brought near enough to the view for JUCE's rasteriser, however far a zoom has sent it. */
juce::Point<float> reachable(Place);
Box boxAround(Place centre, Size);

class Figures
{
public:
    Figures(const Cloud& cloud, const ParameterTable& params, const Plot& plot)
        : cloud(cloud), params(params), plot(plot)
    {}

    /** The value in the column, or else the parameter's default. */
    double raw(Param, int index) const;
    /** Like `raw`, but with the column's value scaled. */
    double scalar(Param, int index) const;

    Place centre(int point) const
    {
        return plot.axes.toXY(plot.at(cloud.value(x, point), cloud.value(y, point)));
    }
    double angleOf(int point) const;
    /** The size at which the point is drawn. */
    Size mappedSize(int point) const;
    /** The size at which the point is marked and picked, without display ranges. Either side may be 0. */
    Size rawSize(int point) const;
    /** Replaces sides that are 0: one of them by the other side, both by the fallback. */
    static Size filledIn(Size, Size fallback = usualSize);
    /** The raw size, with the defaults of the fixed sizes as its fallback. */
    Size markSize(int point) const;
    bool isVisible(Place centre, Size) const;
    double pixelsPerUnit(const Dimension&) const;

    /** The outline of a point with an angle. It is turned in the units of the axes, and follows their scales. */
    juce::Path buildRotatedEllipse(int point) const;
    /** An ellipse of pixels, turned like the point. */
    juce::Path buildTurnedMark(int point, Place centre, Size) const;

    /** The box of the arc that connects a point to itself; only a large one has room for arrowheads. */
    struct Loop
    {
        Box box;
        bool isLarge;

        juce::Path arc() const;
    };
    Loop loopOf(int point) const;

    const Cloud& cloud;
    const ParameterTable& params;
    const Plot plot;

private:
    double mappedUnits(const Dimension&, int point) const;
    double mappedSide(const Dimension&, int point) const;
    double rawSide(const Dimension&, int point) const;
};

}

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

    /** The value in the column, scaled, or else the parameter's default. */
    double scalar(Param, int index) const;

    Place centre(int point) const
    {
        return plot.axes.toXY(plot.at(cloud.value(x, point), cloud.value(y, point)));
    }
    /** One side of a point: in pixels if the dimension's sizes are fixed, else in the units of its axis. */
    double side(const Dimension&, int point) const;
    /** Both sides in pixels. Either may be 0. */
    Size size(int point) const;
    double pixelsPerUnit(const Dimension&) const;

    /**
        The size of a mark over a point of the given size. A side of 0 gets the length of the other one; if both are
        0, the fallback counts. A mark is never too small to be seen.
    */
    static Size markSize(Size, Size fallback = usualSize);
    /** The size at which the point is picked, with the defaults of the fixed sizes as its fallback. */
    Size markSize(int point) const;
    bool isVisible(Place centre, Size) const;

    /** Whether the point has an angle, and is large enough to show it. */
    bool isTurned(int point) const;
    /**
        The outline of a turned point. Sizes in units are turned in the units of the axes and follow their
        scales; sizes in pixels are turned in pixels.
    */
    juce::Path buildOutline(int point) const;
    /** An ellipse of pixels, turned like the point. */
    juce::Path buildTurnedEllipse(int point, Place centre, Size) const;
    /** A mark over a turned point: its outline, or an ellipse of the mark's size if that is larger. */
    juce::Path buildMark(int point, Size) const;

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
    double angleOf(int point) const;
};

}

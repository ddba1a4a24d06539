// The small things that all curves are drawn with: discs, rings and the area under a line.
#pragma once

#include "editors/framework/drawing/axes.h"

/** The square of a marker around a point, or an empty one if it is out of sight. */
juce::Rectangle<float> markerBox(const Axes&, AxisPoint, double diameter);
/** A disc in the current colour, with a ring around it when it is selected. */
void drawMarker(juce::Graphics&, const Axes&, AxisPoint, double diameter, bool selected);

/** The area between a line and the edge of the low values. It is filled in one go, so its parts show no seams. */
class AreaBelow
{
public:
    AreaBelow(const Axes& axes, double floor) : axes(axes), floor(floor) {}

    /** A segment that doesn't begin where the last one ended starts a new part. */
    void add(AxisPoint from, AxisPoint to);
    void fill(juce::Graphics&);

private:
    juce::Point<float> corner(AxisPoint) const;
    void closePart();

    const Axes axes;
    const double floor;
    juce::Path path;
    std::optional<AxisPoint> end;
};

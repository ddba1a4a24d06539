// The measures of points and connections.

#include "editors/views/scatter/figures.h"

namespace scatter {

namespace {

constexpr double pi = juce::MathConstants<double>::pi;

}

// Clamps each coordinate by itself, so the other one is kept: (3e6, 10) becomes (1e6, 10).
juce::Point<float> reachable(Place place)
{
    constexpr ValueRange reach{-1e6, 1e6};
    return Place(reach.clamp(place.x), reach.clamp(place.y)).toFloat();
}

// The corners are clamped separately, so a box that lies far out loses its size: with centre 5e6
// and width 100, both edges land on 1e6.
Box boxAround(Place centre, Size size)
{
    return {reachable(centre - size / 2.0), reachable(centre + size / 2.0)};
}

double Figures::scalar(Param param, int index) const
{
    const double value = cloud.value(param, index);
    // The default is returned as it is, without the scaling of mapScalar.
    return std::isfinite(value) ? mapScalar(params[param], value) : params[param].defaultValue;
}

double Figures::angleOf(int point) const
{
    const double value = cloud.value(angle, point);
    if (!std::isfinite(value)) return params[angle].defaultValue;
    // Radians. The sign is dropped after the clamping: with a range from -10 to 1, -20 becomes -10
    // and then 10.
    return std::abs(params[angle].data.isSet ? params[angle].data.range.clamp(value) : value);
}

double Figures::pixelsPerUnit(const Dimension& dimension) const
{
    return std::abs((dimension.position == x ? plot.domain : plot.value).pixelsPerUnit);
}

double Figures::side(const Dimension& dimension, int point) const
{
    const Param param = dimension.sizeIn(params);
    const double value = cloud.value(param, point);
    if (!std::isfinite(value)) return std::abs(params[param].defaultValue);
    return dimension.isFixed(params) ? mapFixedSize(params[param], value)
                                     : std::abs(mapLinearly(params[param], value));
}

Size Figures::size(int point) const
{
    const auto pixels = [&](const Dimension& dimension) {
        return side(dimension, point) * (dimension.isFixed(params) ? 1 : pixelsPerUnit(dimension));
    };
    return {pixels(domainDimension), pixels(valueDimension)};
}

Size Figures::markSize(Size size, Size fallback)
{
    // {0, 10} becomes {10, 10}. {1, 10} stays here and becomes {4, 10} by the minimum below, which
    // binds the fallback as well.
    const Size filled =
        size.isOrigin() ? fallback : Size(size.x > 0 ? size.x : size.y, size.y > 0 ? size.y : size.x);
    return {std::max(filled.x, usualSize.x), std::max(filled.y, usualSize.y)};
}

Size Figures::markSize(int point) const
{
    return markSize(size(point), {params[fixedWidth].defaultValue, params[fixedHeight].defaultValue});
}

bool Figures::isVisible(Place centre, Size size) const
{
    const auto overlaps = [](double middle, double side, int room) {
        const double start = middle - side / 2;
        // Strict at both edges: with a side of 10 and a room of 200, middles between -5 and 205
        // count, but not these two. A NaN fails the comparisons and hides the point.
        return side >= 1 && start < room && start + side > 0;
    };
    return overlaps(centre.x, size.x, plot.axes.width()) && overlaps(centre.y, size.y, plot.axes.height());
}

bool Figures::isTurned(int point) const
{
    if (angleOf(point) == 0) return false;
    const Size drawn = size(point);
    return drawn.x > 1 || drawn.y > 1;
}

juce::Path Figures::buildOutline(int point) const
{
    if (domainDimension.isFixed(params) || valueDimension.isFixed(params))
        return buildTurnedEllipse(point, centre(point), size(point));

    const Size radii = Size(side(domainDimension, point), side(valueDimension, point)) / 2.0;
    // The root mean square of both radii, in pixels. It only decides the number of vertices, about
    // one for 15 pixels of circumference: a radius of 100 gives 41.
    const double radius = radii.getDistanceFromOrigin() / std::sqrt(2.0) *
                          pixelsPerUnit(plot.axes.vertical ? valueDimension : domainDimension);
    const int vertices = int(ValueRange{30, 70}.clamp(2 * pi * radius / 15));
    const double turn = angleOf(point);

    juce::Path outline;
    for (int k = 0; k < vertices; ++k) {
        const double around = 2 * pi * k / vertices;
        const Place offset =
            Place(radii.x * std::cos(around), radii.y * std::sin(around)).rotatedAboutOrigin(turn);
        const auto vertex = reachable(
            plot.axes.toXY(plot.at(cloud.value(x, point) + offset.x, cloud.value(y, point) + offset.y)));
        k == 0 ? outline.startNewSubPath(vertex) : outline.lineTo(vertex);
    }
    outline.closeSubPath();
    return outline;
}

juce::Path Figures::buildMark(int point, Size mark) const
{
    // Equal when markSize has left both sides alone, as with {12, 6}. From {12, 0} it makes {12,
    // 12}, which the outline wouldn't fill.
    return mark == size(point) ? buildOutline(point) : buildTurnedEllipse(point, centre(point), mark);
}

juce::Path Figures::buildTurnedEllipse(int point, Place centre, Size size) const
{
    const Box box = boxAround(centre, size);
    // JUCE rotates clockwise on the screen, hence the minus for angles that run the other way.
    // fmod comes before the conversion to float, which would cost a large angle its precision.
    const double turn = (plot.axes.vertical ? pi / 2 : 0) - std::fmod(angleOf(point), 2 * pi);
    juce::Path mark;
    mark.addEllipse(box);
    mark.applyTransform(juce::AffineTransform::rotation(float(turn), box.getCentreX(), box.getCentreY()));
    return mark;
}

Figures::Loop Figures::loopOf(int point) const
{
    const Size size = markSize(this->size(point));
    // The top left quarter of the point's box: for 20 by 20 pixels around (50, 50), it reaches
    // from (40, 40) to (50, 50).
    if (size.x >= 14) return {boxAround(centre(point) - size / 2.0, size / 2.0), true};
    const double reach = std::max(8.0, size.x / 2 + 5);
    return {Box(7, 7).withPosition(reachable(centre(point).translated(-reach, -reach))), false};
}

juce::Path Figures::Loop::arc() const
{
    juce::Path path;
    // JUCE counts these angles clockwise from the top. The arc runs from the bottom over the left
    // and the top to the right, and leaves open the quarter that faces the point's centre.
    path.addArc(box.getX(), box.getY(), box.getWidth(), box.getHeight(), float(pi), float(2.5 * pi), true);
    return path;
}

}

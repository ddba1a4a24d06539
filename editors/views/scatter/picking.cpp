// The tests for hits. Each is false for a point whose place is no number.

#include "editors/views/scatter/picking.h"

namespace scatter {

namespace {

constexpr double nearEnough = 4; // pixels from a connection
constexpr float nearOutline = 2; // pixels from a turned point, which may be a mere line

/** Below 1 inside an ellipse, above 1 outside. */
double levelIn(Place centre, Size size, Place place)
{
    return ((place - centre) / (size / 2.0)).getDistanceSquaredFromOrigin();
}

Size bandSize(const Figures& figures, int point)
{
    const Size size = figures.size(point);
    return {std::max(size.x, usualSize.x), std::max(size.y, usualSize.y)};
}

bool containsPixel(juce::Rectangle<int> band, Place place)
{
    return place.isFinite() && band.contains(saturatedInt(place.x), saturatedInt(place.y));
}

std::array<juce::Line<double>, 4> edgesOf(juce::Rectangle<int> band)
{
    const juce::Rectangle<double> r = band.toDouble();
    return {{{r.getTopLeft(), r.getTopRight()},
             {r.getTopRight(), r.getBottomRight()},
             {r.getBottomRight(), r.getBottomLeft()},
             {r.getBottomLeft(), r.getTopLeft()}}};
}

}

bool Picks::toggle(Pick pick)
{
    const bool isNew = !contains(pick);
    isNew ? add(pick) : removeIf([&](Pick other) { return other == pick; });
    return isNew;
}

bool hitsPoint(const Figures& figures, int point, Place pointer)
{
    const Place centre = figures.centre(point);
    if (!figures.isTurned(point)) return levelIn(centre, figures.markSize(point), pointer) < 1;
    if (!centre.isFinite()) return false;
    const juce::Path outline = figures.buildOutline(point);
    const juce::Point<float> place = pointer.toFloat();
    if (!outline.getBounds().expanded(nearOutline).contains(place)) return false;
    juce::Point<float> nearest;
    outline.getNearestPoint(place, nearest);
    return outline.contains(place) || nearest.getDistanceFrom(place) < nearOutline;
}

bool hitsConnection(const Figures& figures, const ScatterConnection& connection, Place pointer)
{
    const Place from = figures.centre(connection.from), to = figures.centre(connection.to);
    if (!from.isFinite() || !to.isFinite()) return false;
    if (connection.from == connection.to) {
        juce::Point<float> nearest;
        figures.loopOf(connection.from).arc().getNearestPoint(pointer.toFloat(), nearest);
        return nearest.toDouble().getDistanceFrom(pointer) < nearEnough;
    }
    const auto isBetween = [](double a, double b, double place) {
        return std::abs(between(a, b).clamp(place) - place) <= nearEnough;
    };
    const Place way = to - from, aside = pointer - from;
    return isBetween(from.x, to.x, pointer.x) && isBetween(from.y, to.y, pointer.y) &&
           std::abs(way.x * aside.y - way.y * aside.x) < nearEnough * way.getDistanceFromOrigin();
}

bool bandTouchesPoint(const Figures& figures, int point, juce::Rectangle<int> band)
{
    const Place centre = figures.centre(point);
    if (containsPixel(band, centre)) return true;
    const Size size = bandSize(figures, point);
    if (!(levelIn(centre, size, band.toDouble().getConstrainedPoint(centre)) < 1)) return false;
    return std::ranges::any_of(edgesOf(band),
                               [&](const auto& edge) { return levelIn(centre, size, edge.getStart()) > 1; });
}

bool bandTouchesConnection(const Figures& figures, const ScatterConnection& connection,
                           juce::Rectangle<int> band)
{
    const Place from = figures.centre(connection.from), to = figures.centre(connection.to);
    if (!from.isFinite() || !to.isFinite() || (band.getWidth() == 0 && band.getHeight() == 0)) return false;
    if (connection.from == connection.to) {
        const Figures::Loop loop = figures.loopOf(connection.from);
        return containsPixel(band, loop.box.getCentre().toDouble()) ||
               std::ranges::any_of(edgesOf(band), [arc = loop.arc()](const auto& edge) {
                   return arc.intersectsLine(edge.toFloat());
               });
    }
    const auto isInside = [&](Place end) { return band.toDouble().getConstrainedPoint(end) == end; };
    return isInside(from) || isInside(to) || std::ranges::any_of(edgesOf(band), [&](const auto& edge) {
               return edge.intersects({from, to});
           });
}

bool lassoTouchesPoint(const Figures& figures, int point, const juce::Path& lasso)
{
    const Place centre = figures.centre(point);
    const Box box = boxAround(centre, bandSize(figures, point));
    if (!centre.isFinite() || !lasso.getBounds().expanded(1).intersects(box)) return false;
    const juce::Point<float> middle = reachable(centre);
    return lasso.contains(middle) ||
           lasso.intersectsLine({middle.withX(box.getX()), middle.withX(box.getRight())}) ||
           lasso.intersectsLine({middle.withY(box.getY()), middle.withY(box.getBottom())});
}

}

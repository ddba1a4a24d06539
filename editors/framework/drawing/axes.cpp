// Drawing with JUCE what is given in (along, across). Whatever is handed to JUCE lies within a margin around
// the area: its rasteriser counts in 24 bits, and takes time by the length of a line, visible or not.

#include "editors/framework/drawing/axes.h"

namespace {

constexpr double margin = 64; // keeps the cut ends of thick lines and rounded corners out of sight

PixelRange withMargin(int size)
{
    return {-margin, size + margin};
}

/** Moves `p` along the segment towards `other` until its coordinate is within the limits. */
void pullInside(AxisPoint& p, AxisPoint other, double AxisPoint::*cut, double AxisPoint::*rest,
                PixelRange limits)
{
    const double inside = limits.clamp(p.*cut);
    if (inside == p.*cut) return;
    // Measured from the other end: this end may be so far away that the limits would vanish in its rounding.
    p.*rest = other.*rest + (p.*rest - other.*rest) * ((inside - other.*cut) / (p.*cut - other.*cut));
    p.*cut = inside;
}

bool clipOneWay(AxisPoint& a, AxisPoint& b, double AxisPoint::*cut, double AxisPoint::*rest,
                PixelRange limits)
{
    if (std::max(a.*cut, b.*cut) < limits.lower || std::min(a.*cut, b.*cut) > limits.upper) return false;
    pullInside(a, b, cut, rest, limits);
    pullInside(b, a, cut, rest, limits);
    return true;
}

}

juce::Point<int> Axes::pixel(AxisPoint p) const
{
    const juce::Point<double> place = toXY(p);
    return {saturatedInt(place.x), saturatedInt(place.y)};
}

juce::Rectangle<float> Axes::rectangle(PixelRange along, PixelRange across) const
{
    if (!(along.lower <= along.upper && across.lower <= across.upper)) return {};
    const PixelRange lengthwise = withMargin(length), crosswise = withMargin(breadth);
    return {toXY({lengthwise.clamp(along.lower), crosswise.clamp(across.lower)}).toFloat(),
            toXY({lengthwise.clamp(along.upper), crosswise.clamp(across.upper)}).toFloat()};
}

juce::Rectangle<int> Axes::area(int along, int across, int alongSize, int acrossSize) const
{
    if (vertical) return {breadth - across - acrossSize, along, acrossSize, alongSize};
    return {along, across, alongSize, acrossSize};
}

juce::AffineTransform Axes::transform() const
{
    return vertical ? juce::AffineTransform(0, -1, float(breadth), 1, 0, 0) : juce::AffineTransform();
}

void Axes::fill(juce::Graphics& g, PixelRange along, PixelRange across) const
{
    const juce::Rectangle<float> box = rectangle(along, across);
    if (box.isEmpty()) return;
    // JUCE has a shorter way for whole pixels.
    if (const juce::Rectangle<int> whole = box.toType<int>(); whole.toFloat() == box)
        return g.fillRect(whole);
    g.fillRect(box);
}

void Axes::lineAlong(juce::Graphics& g, double across, PixelRange along) const
{
    const double edge = vertical ? breadth - std::trunc(breadth - across) - 1 : std::trunc(across);
    fill(g, along, {edge, edge + 1});
}

void Axes::lineAcross(juce::Graphics& g, double along, PixelRange across) const
{
    fill(g, {std::trunc(along), std::trunc(along) + 1}, across);
}

bool Axes::clip(AxisPoint& from, AxisPoint& to) const
{
    return std::isfinite(from.along - to.along) && std::isfinite(from.across - to.across) &&
           clipOneWay(from, to, &AxisPoint::along, &AxisPoint::across, withMargin(length)) &&
           clipOneWay(from, to, &AxisPoint::across, &AxisPoint::along, withMargin(breadth));
}

void Axes::line(juce::Graphics& g, AxisPoint from, AxisPoint to, float thickness) const
{
    if (clip(from, to)) g.drawLine({toXY(from).toFloat(), toXY(to).toFloat()}, thickness);
}

void Axes::text(juce::Graphics& g, const juce::String& line, AxisPoint baseline) const
{
    constexpr double longestText = 4096;
    if (!(std::abs(baseline.along) < length + longestText) || !withMargin(breadth).contains(baseline.across))
        return;
    const juce::Graphics::ScopedSaveState saved(g);
    g.addTransform(transform());
    g.drawSingleLineText(line, int(baseline.along), int(baseline.across));
}

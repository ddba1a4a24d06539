// Drawing the pieces of traces. Lines and bands that are level or one pixel long are drawn as rectangles,
// which is many times quicker.

#include "editors/views/traces/tracePen.h"

#include "editors/framework/drawing/colours.h"

namespace {

constexpr float bandBrightening = 0.3f;
constexpr double lastHue = 0.78; // violet: the rainbow doesn't come round to red again

}

ValueRange getBand(TracePoint point, const Parameter& parameter)
{
    double thickness = point.thickness;
    if (parameter.data.isSet) thickness = parameter.data.range.clamp(thickness);
    if (parameter.display.isSet) {
        const ValueRange to = parameter.display.range;
        thickness = to.lower + to.extent() * thickness / oneIfZero(parameter.autoRange.extent());
    }
    const double half = isFiniteValue(thickness) ? std::max(thickness, 0.0) / 2 : 0;
    return {point.value - half, point.value + half};
}

void TraceSummary::add(TracePoint point, ValueRange band)
{
    if (!isFiniteValue(point.value)) return;
    covered = covered.joined(band);
    valueSum += point.value;
    colourSum += point.colour;
    ++numPoints;
}

TracePen::TracePen(juce::Graphics& g, const WexaEditor& view, WexaData of, TraceLook look,
                   const Parameter& colour, const Parameter& thickness)
    : g(g), view(view), of(of), plot(view.getPlot()), look(look), colourRange(colour.display.range),
      thickness(thickness)
{}

juce::Colour TracePen::colourOf(const TraceFrames& frames, double value) const
{
    const double extent = oneIfZero(colourRange.extent()), inside = colourRange.clamp(value);
    const bool isFlat = look.colourScale == ColourScale::foreground;
    juce::Colour colour =
        isFlat ? view.colours.foreground
               : juce::Colour(float((colourRange.upper - inside) * lastHue / extent), 1.0f, 1.0f, 0.9f);
    if (frames.columns.colour >= 0 && look.colourScale != ColourScale::rainbow) {
        const bool isSingleValue = colourRange.extent() == 0;
        colour = colour.withAlpha(isSingleValue ? 1.0f : float(shareOf(value, colourRange)));
    }
    return view.getBufferColour(colour, of);
}

double TracePen::across(double value) const
{
    const double exact = plot.value.toPixel(value);
    return plot.axes.vertical ? std::ceil(exact) : std::floor(exact);
}

void TracePen::line(PixelRange along, double from, double to)
{
    if (from != to && along.extent() > 1) return plot.axes.line(g, {along.lower, from}, {along.upper, to});
    const PixelRange spanned = between(from, to);
    const double rim = from == to ? 0.5 : 0;
    plot.axes.fill(g, along, {spanned.lower - rim, spanned.upper + rim});
}

void TracePen::fillBand(PixelRange along, PixelRange from, PixelRange to)
{
    const Axes& axes = plot.axes;
    if (from == to || along.extent() <= 1) return axes.fill(g, along, from);
    const auto corner = [&](double place, double PixelRange::*edge) {
        constexpr ValueRange drawable{-1e6, 1e6};
        const double inside = axes.wholeLength().clamp(place);
        const double level = std::lerp(from.*edge, to.*edge, (inside - along.lower) / along.extent());
        return axes.toXY({inside, drawable.clamp(level)}).toFloat();
    };
    juce::Path band;
    band.startNewSubPath(corner(along.lower, &PixelRange::lower));
    band.lineTo(corner(along.upper, &PixelRange::lower));
    band.lineTo(corner(along.upper, &PixelRange::upper));
    band.lineTo(corner(along.lower, &PixelRange::upper));
    band.closeSubPath();
    g.fillPath(band);
}

void TracePen::drawStep(PixelRange along, TracePoint point, juce::Colour colour)
{
    constexpr double thinBand = 4; // pixels; too thin to show a line in its middle
    const ValueRange covered = getBand(point);
    const bool isThick = covered.extent() > 0;
    const PixelRange band = pixelsOf(covered);
    if (isThick) {
        g.setColour(colour.brighter(bandBrightening));
        plot.axes.fill(g, along, band);
    }
    if (!isThick || band.extent() > thinBand) g.setColour(colour);
    plot.axes.lineAlong(g, across(point.value), along);
}

void TracePen::drawSegment(const TraceFrames& frames, PixelRange along, TracePoint from, TracePoint to)
{
    if (!isFiniteValue(from.value) || !std::isfinite(along.extent())) return;
    along = {std::trunc(along.lower), std::max(std::trunc(along.upper), std::trunc(along.lower) + 1)};
    const juce::Colour colour = colourOf(frames, from.colour);
    if (look.steps) return drawStep(along, from, colour);
    if (!isFiniteValue(to.value)) return;

    const ValueRange covered = getBand(from);
    const PixelRange start = pixelsOf(covered), end = pixelsOf(getBand(to));
    const bool isBand = covered.extent() > 0 && (start.extent() != 0 || end.extent() != 0);
    if (isBand && view.colours.foregroundGradientOn) {
        const auto place = [&](double pixel, TracePoint point) {
            return plot.axes.pixel({pixel, across(point.value)}).toFloat();
        };
        g.setGradientFill(
            {colour, place(along.lower, from), colourOf(frames, to.colour), place(along.upper, to), false});
        return fillBand(along, start, end);
    }
    if (isBand) {
        g.setColour(colour.brighter(bandBrightening));
        fillBand(along, start, end);
    }
    g.setColour(colour);
    line(along, across(from.value), across(to.value));
    if (!isBand) return;
    line(along, start.lower, end.lower);
    line(along, start.upper, end.upper);
}

void TracePen::drawColumn(const TraceFrames& frames, int along, const TraceSummary& here,
                          const TraceSummary& next)
{
    if (here.isEmpty()) return;
    const Axes& axes = plot.axes;
    const juce::Colour colour = colourOf(frames, here.meanColour());
    g.setColour(colour.brighter(look.steps && axes.vertical ? 0.5f : bandBrightening));
    axes.lineAcross(g, along, pixelsOf(here.covered));

    const TraceSummary& onward = next.isEmpty() ? here : next;
    const std::pair<double, double> marks[] = {{here.meanValue(), onward.meanValue()},
                                               {here.covered.upper, onward.covered.upper},
                                               {here.covered.lower, onward.covered.lower}};
    const PixelRange column{double(along), along + 1.0};
    g.setColour(colour);
    for (const auto& [from, to] : marks)
        look.steps ? axes.lineAlong(g, across(from), column) : line(column, across(from), across(to));
}

// Drawing the pieces of traces. Lines and bands that are level or one pixel long are drawn as rectangles,
// which is many times quicker.

#include "editors/views/traces/tracePen.h"

namespace {

constexpr float bandBrightening = 0.3f;
constexpr double lastHue = 0.78; // violet: the rainbow doesn't come round to red again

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
        const bool countsDownFromOpaque = isFlat && colourRange.upper <= 0 && inside / extent < 0;
        colour = colour.withAlpha(float(ValueRange{0, 1}.clamp(inside / extent + countsDownFromOpaque)));
    }
    return view.getBufferColour(colour, of);
}

double TracePen::mapThickness(double value) const
{
    if (thickness.data.isSet) value = thickness.data.range.clamp(value);
    if (!thickness.display.isSet) return value;
    const ValueRange to = thickness.display.range;
    return to.lower + to.extent() * value / oneIfZero(thickness.autoRange.extent());
}

double TracePen::across(double value) const
{
    const double exact = plot.value.toPixel(value);
    return plot.axes.vertical ? std::ceil(exact) : std::floor(exact);
}

PixelRange TracePen::bandOf(TracePoint point) const
{
    const double mapped = mapThickness(point.thickness), half = isFiniteValue(mapped) ? mapped / 2 : 0;
    return {across(point.value + half), across(point.value - half)};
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
    const bool isThick = mapThickness(point.thickness) > 0;
    const PixelRange band = bandOf(point);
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

    const PixelRange start = bandOf(from), end = bandOf(to);
    const bool isBand = mapThickness(from.thickness) > 0 && (start.extent() != 0 || end.extent() != 0);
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
                          const std::optional<TraceSummary>& next)
{
    if (!here.isFinite()) return;
    const Axes& axes = plot.axes;
    const juce::Colour colour = colourOf(frames, here.meanColour);
    g.setColour(colour.brighter(look.steps && axes.vertical ? 0.5f : bandBrightening));
    axes.lineAcross(g, along, {across(here.covered.upper), across(here.covered.lower)});

    const TraceSummary& onward = next && next->isFinite() ? *next : here;
    const std::pair<double, double> marks[] = {{here.meanValue, onward.meanValue},
                                               {here.covered.upper, onward.covered.upper},
                                               {here.covered.lower, onward.covered.lower}};
    const PixelRange column{double(along), along + 1.0};
    g.setColour(colour);
    for (const auto& [from, to] : marks)
        look.steps ? axes.lineAlong(g, across(from), column) : line(column, across(from), across(to));
}

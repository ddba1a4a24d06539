// Points and connections. Their markers and labels are in lettering.cpp.

#include "editors/views/scatter/drawing.h"

#include "editors/framework/editor/editor.h"
#include "editors/views/scatter/lettering.h"

namespace scatter {

namespace {

using juce::Colour;
using juce::Graphics;

constexpr float headWidth = 5, headLength = 10;
constexpr int thickestLine = 1000;

struct Paint
{
    Colour fill, edge;
};

/** The colours of the points of one cloud. */
class Palette
{
public:
    Palette(const WexaEditor& view, const Figures& figures)
        : view(view), figures(figures),
          hasColumns(std::ranges::any_of(std::array{edgeColour, edgeOpacity, fillColour, fillOpacity},
                                         [&](Param param) { return figures.params.hasColumn(param); })),
          plain{withoutColumns(fillColour), withoutColumns(edgeColour)}
    {
        const EditorBuffers& buffers = view.buffers;
        const int buffer = figures.cloud.buffer();
        if (std::ranges::count(buffers.inactiveIndices, buffer) > 0) {
            replacement = buffers.inactiveColour.withAlpha(1 - buffers.otherFade);
        } else if (!figures.cloud.isShown ||
                   (buffers.referenceIndex >= 0 && buffers.referenceIndex != buffer)) {
            const Colour faded = view.getBufferColour(juce::Colours::black, figures.cloud.data());
            if (!figures.cloud.isShown && buffers.useInvisibleColour) replacement = faded;
            fade = faded.getFloatAlpha();
        }
    }

    Paint of(int point) const
    {
        const Paint paint = replacement ? Paint{*replacement, *replacement} : own(point);
        if (figures.cloud.codeOf(active) < 0 || figures.cloud.value(active, point) > 0) return paint;
        const auto& [inactive, isAutomatic] = view.colours.inactive;
        return isAutomatic ? Paint{greyed(paint.fill), greyed(paint.edge)}
                           : Paint{inactive, inactive.darker(0.4f)};
    }

private:
    static Colour greyed(Colour colour)
    {
        return colour.interpolatedWith(EditorColours::lightGrey, 0.7f).withAlpha(0.3f);
    }

    Colour withoutColumns(Param param) const
    {
        const bool hasOpacity = figures.params[param + 1].defaultValue != 1;
        return hasOpacity ? colourOf(figures, param, -1, view.colours.foreground)
                          : getDefaultColour(figures.params[param], view.colours.foreground);
    }

    Paint own(int point) const
    {
        const Paint paint = !hasColumns
                                ? plain
                                : Paint{colourOf(figures, fillColour, point, view.colours.foreground),
                                        colourOf(figures, edgeColour, point, view.colours.foreground)};
        return fade == 1 ? paint
                         : Paint{paint.fill.withMultipliedAlpha(fade), paint.edge.withMultipliedAlpha(fade)};
    }

    const WexaEditor& view;
    const Figures& figures;
    const bool hasColumns;
    const Paint plain;
    std::optional<Colour> replacement;
    float fade = 1;
};

void drawPoint(Dots& dots, const Figures& figures, int point, Place centre, Size size, Paint paint)
{
    if (!figures.isTurned(point)) {
        const Box box = boxAround(centre, size);
        return dots.draw(box.withPosition(float(int(box.getX())), float(int(box.getY()))), paint.fill,
                         paint.edge);
    }
    const juce::Path outline = figures.buildOutline(point);
    Graphics& g = dots.graphics();
    g.setColour(paint.fill);
    g.fillPath(outline);
    g.setColour(paint.edge);
    g.strokePath(outline, juce::PathStrokeType(1));
}

/** The part of a line that is near the view. Nothing if there is none, or if the line has no direction. */
std::optional<juce::Line<float>> clippedLine(const Axes& axes, Place from, Place to)
{
    AxisPoint start = axes.fromXY(from), end = axes.fromXY(to);
    if (!axes.clip(start, end)) return std::nullopt;
    const juce::Line line(axes.toXY(start).toFloat(), axes.toXY(end).toFloat());
    return line.getLength() > 0 ? std::optional(line) : std::nullopt;
}

std::span<const float> dashesOf(int style)
{
    static constexpr float dashes[] = {4, 4, 2, 4};
    if (style == 1) return std::span(dashes).first(2);
    if (style == 2) return std::span(dashes).last(2);
    return std::span(dashes).first(style == 3 ? 4 : 0);
}

void drawConnection(Graphics& g, const Figures& figures, const ScatterConnection& connection)
{
    const int thickness = thicknessOf(figures, connection);
    if (connection.from == connection.to) return drawLoop(g, figures.loopOf(connection.from), thickness);

    const Axes& axes = figures.plot.axes;
    const Place from = figures.centre(connection.from), to = figures.centre(connection.to);
    const int style = saturatedInt(figures.scalar(connectionStyle, connection.frame));
    if (const auto dashes = dashesOf(style); dashes.empty())
        drawArrow(g, axes, from, to, thickness);
    else if (const auto line = clippedLine(axes, from, to); line && thickness > 0)
        g.drawDashedLine(*line, dashes.data(), int(dashes.size()), float(thickness));
    if (style != 0)
        drawArrow(g, axes, to + (from - to) * ((headLength - 2) / from.getDistanceFrom(to)), to, thickness);
}

}

Colour colourOf(const Figures& figures, Param param, int index, Colour foreground)
{
    const Parameter &hue = figures.params[param], &opacity = figures.params[param + 1];
    const double hueValue = figures.cloud.value(param, index);
    const double opacityValue = figures.cloud.value(Param(param + 1), index);
    const Colour colour =
        std::isfinite(hueValue) ? mapColour(hue, hueValue) : getDefaultColour(hue, foreground);
    const double alpha =
        std::isfinite(opacityValue) ? mapLinearly(opacity, opacityValue) : opacity.defaultValue;
    return colour.withAlpha(float(ValueRange{0, 1}.clamp(alpha)));
}

int thicknessOf(const Figures& figures, const ScatterConnection& connection)
{
    return std::clamp(saturatedInt(figures.scalar(connectionThickness, connection.frame)), 0, thickestLine);
}

void drawArrow(Graphics& g, const Axes& axes, Place from, Place to, int thickness)
{
    if (const auto line = clippedLine(axes, from, to))
        g.drawArrow(*line, float(thickness), headWidth, headLength);
}

void drawLoop(Graphics& g, const Figures::Loop& loop, int thickness)
{
    if (!g.getClipBounds().toFloat().intersects(loop.box.expanded(float(thickness) + headWidth))) return;
    juce::PathStrokeType stroke{float(thickness)};
    juce::Path path = loop.arc();
    if (loop.isLarge) stroke.createStrokeWithArrowheads(path, loop.arc(), 5, 5, 1, 1);
    g.strokePath(path, stroke);
}

void drawTrackPoints(Dots& dots, const WexaEditor& view, const Figures& figures)
{
    const Cloud& cloud = figures.cloud;
    const Colour foreground = view.colours.foreground;
    const Palette palette(view, figures);
    Graphics& g = dots.graphics();
    for (int point = 0; point < cloud.size(); ++point) {
        const Place centre = figures.centre(point);
        const Size own = figures.size(point), size{std::max(own.x, 1.0), std::max(own.y, 1.0)};
        if (!figures.isVisible(centre, size)) continue;
        drawPoint(dots, figures, point, centre, size, palette.of(point));
        if (const int shape = saturatedInt(figures.scalar(type, point)); shape != 0) {
            g.setColour(foreground);
            drawTypeMarker(g, reachable(centre), shape, figures.plot.axes.vertical);
        }
    }
    for (const ScatterConnection& connection : cloud.connections()) {
        g.setColour(colourOf(figures, connectionColour, connection.frame, foreground));
        drawConnection(g, figures, connection);
    }
    for (int point = 0; point < int(cloud.labels().size()); ++point) {
        g.setColour(colourOf(figures, labelColour, point, foreground));
        drawPointLabel(g, figures, point);
    }
}

}

// Drawing markers. The vertical picture is the horizontal one turned, but for a few things that are named
// where they happen: texts and outlines keep the track's colour, and the rows of text may begin one further
// in.

#include "editors/views/markers/shapes.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/interfaces/container.h"

namespace {

constexpr float cornerSize = 2;
constexpr double blockInset = 4;
constexpr double leastCue = -2147483647.0;

PixelRange acrossOf(const Axes& axes, MarkerShape shape)
{
    if (shape == MarkerShape::slight) return axes.wholeBreadth();
    return {blockInset, std::max(axes.breadth - blockInset, blockInset + 1)};
}

/** A block is at least a pixel long where the marker has no length. */
PixelRange blockOf(const MarkerPixels& at)
{
    const PixelRange extent = at.extent();
    return {extent.lower, extent.extent() == 0 ? extent.lower + 1 : extent.upper};
}

PixelRange inWholePixels(PixelRange range)
{
    return {std::trunc(range.lower), std::trunc(range.lower) + std::trunc(range.extent())};
}

}

MarkerPixels::MarkerPixels(const Marker& marker, const Scale& domain)
    : time(domain.toPixel(marker.time)),
      end(marker.duration > 0 ? domain.toPixel(marker.time + marker.duration) : time),
      offset(std::isnan(marker.offset) ? time : domain.toPixel(marker.time + marker.offset))
{}

MarkerPixels MarkerPixels::shifted(double pixels) const
{
    MarkerPixels moved = *this;
    for (double* along : {&moved.time, &moved.end, &moved.offset}) *along = std::trunc(*along + pixels);
    return moved;
}

void fillMarkerBand(juce::Graphics& g, const Axes& axes, MarkerShape shape, PixelRange along)
{
    const juce::Rectangle<float> box = axes.rectangle(along, acrossOf(axes, shape));
    if (!box.isEmpty()) g.fillRoundedRectangle(box, cornerSize);
}

void fillMarkerShape(juce::Graphics& g, const Axes& axes, MarkerShape shape, const MarkerPixels& at)
{
    if (shape == MarkerShape::solid) return fillMarkerBand(g, axes, shape, blockOf(at));
    fillMarkerBand(g, axes, shape, {at.time - 1, at.time + 2});
    fillMarkerBand(g, axes, shape, {at.time - 1, at.end - 1});
    fillMarkerBand(g, axes, shape, between(at.time - 1, at.offset - 1));
}

MarkerPainter::MarkerPainter(juce::Graphics& g, const WexaEditor& view, WexaData of, const MarkerLook& look,
                             int numMarkers)
    : g(g), view(view), look(look), plot(view.getPlot()), axes(plot.axes),
      isSolid(look.shape == MarkerShape::solid), isThick(!isSolid && view.style.thickness > 1),
      isDense(numMarkers > axes.length), halfThickness(isThick ? (view.style.thickness - 1) / 2 : 0),
      trackColour(view.getBufferColour(view.colours.foreground, of))
{
    if (trackColour != view.colours.foreground) bandAlpha = trackColour.getFloatAlpha();
    g.setFont(look.font);
}

void MarkerPainter::draw(const Marker& marker, bool selected)
{
    if (!isFiniteValue(marker.time)) return;
    MarkerPixels at(marker, plot.domain);
    // The end of the domain is the first pixel outside, and the last marker often lies there.
    if (std::floor(at.time) == axes.length) at = at.shifted(-1);
    if (isDense && !joinCrowd(at, selected)) return;
    const Colours colours = coloursOf(marker, selected);
    if (isSolid) {
        drawBlock(at, colours);
    } else {
        drawBands(at, colours);
        drawLine(at.time, colours.line);
        if (selected) drawSelectionMark(at.time, colours.band);
    }
    drawTexts(marker, at.time, axes.vertical ? trackColour : colours.line,
              textBoxColour(at, colours, selected));
}

/** Notes what a marker adds to its pixel. False if the pixel shows all of that already. */
bool MarkerPainter::joinCrowd(const MarkerPixels& at, bool selected)
{
    const auto pixelOf = [&](double along) {
        return PixelRange{-1, double(axes.length)}.clamp(std::floor(along));
    };
    const PixelRange extent{pixelOf(at.extent().lower), pixelOf(at.extent().upper)};
    const Crowd before = crowd;
    if (pixelOf(at.time) != crowd.pixel) {
        crowd = {pixelOf(at.time), extent, selected};
        return true;
    }
    crowd = {crowd.pixel, crowd.extent.joined(extent), crowd.hasSelected || selected};
    return crowd.extent != before.extent || crowd.hasSelected != before.hasSelected;
}

MarkerPainter::Colours MarkerPainter::coloursOf(const Marker& marker, bool selected) const
{
    const bool hasHue = look.colour != nullptr;
    const juce::Colour line =
        hasHue ? juce::Colour(colourValueToHue(*look.colour, marker.color), 1.0f, 1.0f, 0.9f) : trackColour;
    if (marker.active == 0) {
        const DerivedColour& inactive = view.colours.inactive;
        const juce::Colour grey = inactive.isAutomatic
                                      ? line.interpolatedWith(EditorColours::lightGrey, 0.7f).withAlpha(0.3f)
                                      : inactive.colour;
        const juce::Colour band = grey.withAlpha(selected ? 0.25f : 0.15f);
        return {grey, band, band};
    }
    if (selected) {
        const juce::Colour plain = view.colours.foreground.withAlpha(0.4f);
        const juce::Colour fill = hasHue ? line.interpolatedWith(plain, 0.6f) : plain;
        return {line, fill.withAlpha(0.4f), fill.withAlpha(0.3f)};
    }
    const float alpha = hasHue ? 1 : bandAlpha;
    return {line, line.withAlpha(0.2f * alpha), line.withAlpha(0.1f * alpha)};
}

void MarkerPainter::drawBands(const MarkerPixels& at, const Colours& colours) const
{
    g.setColour(colours.band);
    axes.fill(g, inWholePixels({at.time, at.end}), axes.wholeBreadth());
    if (at.offset == at.time) return;
    g.setColour(colours.offsetBand);
    axes.fill(g, inWholePixels(between(at.time, at.offset)), axes.wholeBreadth());
    g.setColour(colours.line);
    drawDashes(at.offset, axes.wholeBreadth());
}

/** While the zoom is dragged, lines glide instead of jumping from pixel to pixel. */
void MarkerPainter::drawLine(double along, juce::Colour colour)
{
    const bool glides = view.container.isZoomDragging();
    if (std::exchange(lastLine, std::trunc(along)) == std::trunc(along) && !glides) return;
    g.setColour(colour);
    if (!glides && !isThick) return axes.lineAcross(g, along);
    const double middle = glides ? along + 0.5 : along, half = view.style.thickness / 2.0;
    axes.fill(g, {middle - half, middle + half}, axes.wholeBreadth());
}

void MarkerPainter::drawSelectionMark(double along, juce::Colour colour) const
{
    const double start = along - (isThick ? halfThickness + 2 : 1);
    g.setColour(colour);
    fillMarkerBand(g, axes, look.shape, {start, start + (isThick ? view.style.thickness + 3 : 3)});
}

void MarkerPainter::drawBlock(const MarkerPixels& at, const Colours& colours) const
{
    const PixelRange across = acrossOf(axes, look.shape);
    const juce::Rectangle<float> box = axes.rectangle(blockOf(at), across);
    if (box.isEmpty()) return;
    g.setColour(colours.band);
    g.fillRoundedRectangle(box, cornerSize);
    g.setColour(axes.vertical ? trackColour : colours.line);
    g.drawRoundedRectangle(box, cornerSize, 1);
    if (at.offset > at.time) drawDashes(at.offset, across);
    if (at.offset < at.time) axes.fill(g, {at.time, at.time + 1}, across);
}

void MarkerPainter::drawDashes(double along, PixelRange across) const
{
    constexpr double dash = 2;
    if (!PixelRange{-1, axes.length + 1.0}.contains(along)) return;
    // The dashes are filled one by one: for a list of rectangles, JUCE takes memory by the square of the
    // view's height.
    for (double start = across.lower; start < across.upper; start += 2 * dash)
        axes.fill(g, {along - 0.5, along + 0.5}, {start, std::min(start + dash, across.upper)});
}

juce::StringArray MarkerPainter::textsOf(const Marker& marker) const
{
    juce::StringArray texts;
    const bool emptyLabelKeepsItsRow = isSolid || isThick || axes.vertical;
    if (!marker.label.empty() || emptyLabelKeepsItsRow)
        texts.add(juce::String::fromUTF8(marker.label.c_str()));
    for (const double cue : {marker.cue, marker.cue2})
        if (cue > leastCue) texts.add(numberText(cue));
    return texts;
}

/** A box hides the texts of earlier markers, or shows that this one is selected. */
std::optional<juce::Colour> MarkerPainter::textBoxColour(const MarkerPixels& at, const Colours& colours,
                                                         bool selected) const
{
    if (isSolid && !(selected && blockOf(at).extent() <= 1)) return std::nullopt;
    if (lastTextEnd > at.time)
        return (selected ? view.getSelectionColour() : view.colours.background).withAlpha(1.0f);
    return selected ? std::optional(colours.band) : std::nullopt;
}

void MarkerPainter::drawTexts(const Marker& marker, double along, juce::Colour ink,
                              std::optional<juce::Colour> box)
{
    const double start = std::trunc(along) + halfThickness, rowHeight = std::trunc(look.font.getHeight());
    const double coveredEnd = lastTextEnd;
    double top = axes.vertical && (isSolid || isThick) ? rowHeight + 1 : isSolid ? blockInset + 1 : 1;
    for (bool isFirst = true; const juce::String& text : textsOf(marker)) {
        const int width = look.font.getStringWidth(text) + 2;
        const PixelRange row{top, top + rowHeight};
        top = row.upper;
        lastTextEnd = std::max(lastTextEnd, start + width);
        if (box) {
            g.setColour(*box);
            axes.fill(g, {start + 1, start + width + 3}, row);
            g.setColour(view.colours.background.withAlpha(1.0f));
            if (std::exchange(isFirst, false)) axes.fill(g, {start + width + 3, coveredEnd}, row);
        }
        if (text.isEmpty() || start + width < -2 || start > axes.length) continue;
        g.setColour(ink);
        axes.text(g, text, {start + 2, std::round(row.lower + look.font.getAscent())});
    }
}

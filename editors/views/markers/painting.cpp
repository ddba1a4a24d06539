// What the markers view paints: the markers into its cached picture, and over that the selected range, the
// preview of a drag and the highlighted markers.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/views/markers/markersEditor.h"

void MarkersEditor::drawInDisplayMode(Graphics& g, WexaData of)
{
    const ValueRange shown = getPlot().shownDomain();
    const FrameRange around = getMarkersAround(of, shown);
    MarkerPainter painter(
        g, *this, of, {shape, params.hasColumn(colourRole) ? &params[colourRole] : nullptr, getMarkerFont()},
        around.count);
    const bool isOwn = of == data;
    markers().visitMarkers(of, around, fields, [&](int i, const Marker& marker) {
        painter.draw(marker, isOwn && selection.contains(i));
    });
}

void MarkersEditor::drawRangeRuler(Graphics& g)
{
    fillRuler(g, *this);
    const Axes axes = getRulerAxes(*this);
    g.setColour(colours.background.darker(0.2f));
    axes.lineAcross(g, axes.length - 1);
}

void MarkersEditor::drawSelection(Graphics& g)
{
    const Axes axes = getAxes();
    const Colour light = getSelectionColour().brighter(0.7f).withAlpha(0.3f);
    if (!band.isEmpty()) {
        const PixelRange along = between(pixelOfDomain(band.range.lower), pixelOfDomain(band.range.upper));
        g.setColour(light);
        axes.fill(g, {std::trunc(along.lower), std::trunc(along.upper)}, axes.wholeBreadth());
    } else if (band.anchor && !isAreaSelecting()) {
        g.setColour(light.brighter(0.4f));
        axes.lineAcross(g, pixelOfDomain(*band.anchor));
    }
}

template <typename Draw>
void MarkersEditor::drawEach(WexaData of, const IndexSelection& some, double shift, Draw draw) const
{
    const Scale scale = getPlot().domain;
    std::optional<MarkerPixels> last;
    visitMarkers(of, some, [&](int, const Marker& marker) {
        const MarkerPixels at = MarkerPixels(marker, scale).shifted(shift);
        if (std::exchange(last, at) != at) draw(at);
    });
}

bool MarkersEditor::drawGesture(Graphics& g)
{
    if (!isDragging()) {
        if (gestures.hover) drawTimeReadOut(g, domainAt(*gestures.hover));
        return gestures.hover.has_value();
    }
    const double pressed = pixelOfDomain(markers().getMarkerTime(data, drag.pressed));
    drawTimeReadOut(g, domainAtPixel(pressed + drag.pending));
    g.setColour(getSelectionColour().withAlpha(0.3f));
    if (drag.grip == Grip::time)
        drawMovePreview(g);
    else
        drawStretchPreview(g);
    return true;
}

void MarkersEditor::drawTimeReadOut(Graphics& g, double time) const
{
    drawReadOut(g, positionText(time));
}

void MarkersEditor::drawMovePreview(Graphics& g) const
{
    if (shape == MarkerShape::solid) {
        if (drag.pending == 0) return;
        g.setColour(colours.foreground.withAlpha(0.4f));
    }
    const Axes axes = getAxes();
    drawEach(data, selection.ascending(), drag.pending,
             [&](const MarkerPixels& at) { fillMarkerShape(g, axes, shape, at); });
}

void MarkersEditor::drawStretchPreview(Graphics& g) const
{
    const Axes axes = getAxes();
    drawEach(data, selection.ascending(), -1, [&](const MarkerPixels& at) {
        fillMarkerBand(g, axes, shape,
                       drag.grip == Grip::duration ? PixelRange{at.time, at.end + drag.pending}
                                                   : between(at.time, at.offset + drag.pending));
    });
}

void MarkersEditor::setHighlightedIndices(const Indices& indices, int buffer)
{
    const DataRead read(markers(), data);
    highlighted.assign(indices, false, getNumElements(data.with(markers().getTrackOfBuffer(data, buffer))));
    highlightBuffer = buffer;
}

void MarkersEditor::drawHighlight(Graphics& g)
{
    const DataRead read(markers(), data);
    const Axes axes = getAxes();
    g.setColour(colours.background.overlaidWith(colours.highlight).withAlpha(0.8f));
    for (const ShownTrack& shown : getShownTracks())
        if (shown.buffer == highlightBuffer)
            drawEach(shown.data, highlighted, 0,
                     [&](const MarkerPixels& at) { fillMarkerShape(g, axes, shape, at); });
}

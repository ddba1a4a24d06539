// What a scatter plot paints: the picture of its clouds, and over it the selection, the previews of drags, and the
// points that the patch marks. Only the first renders points; the rest visit what they mark.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/views/scatter/drawing.h"
#include "editors/views/scatter/scatterplotEditor.h"

using namespace scatter;

namespace {

// The thickness is also the width of the stroke in fillAndStroke, so noRim leaves an outline
// merely filled.
constexpr Rim markRim{3, 1}, nearestRim{2, 0}, noRim{0, 0};
const juce::Colour selectedGrey = juce::Colour(0xff808080).withAlpha(0.5f);

juce::Rectangle<int> areaOf(const WexaEditor& view)
{
    return {view.getDrawingAreaWidth(), view.getDrawingAreaHeight()};
}

// Rounds towards zero, so 0.5 and -0.5 both become 0.
Place truncated(Place place)
{
    return {std::trunc(place.x), std::trunc(place.y)};
}

void fillAndStroke(juce::Graphics& g, const juce::Path& outline, juce::Colour colour, Rim rim)
{
    g.setColour(colour);
    g.fillPath(outline);
    // The stroke is centred on the outline, so half of its thickness lies outside the filled
    // shape.
    if (rim.thickness > 0) g.strokePath(outline, juce::PathStrokeType(rim.thickness));
}

/** Where or how large a point is going to be. */
void drawPreview(Dots& dots, const Figures& figures, int point, Place centre, Size size, juce::Colour colour)
{
    if (!figures.isVisible(centre, size)) return;
    // Asks about the point's present size, not the previewed one: a point of at most one pixel is
    // previewed without its turn, even while it is being enlarged.
    if (!figures.isTurned(point)) return dots.draw(boxAround(centre, size), colour, colour);
    fillAndStroke(dots.graphics(), figures.buildTurnedEllipse(point, centre, size), selectedGrey, noRim);
}

}

// The picture

void ScatterplotEditor::drawTrackContents(Graphics& g)
{
    readData();
    // This picture was made from the earlier data. Emptying it makes liftBuffer render it again at
    // the next highlight.
    liftedBuffer = {};
    drawBackground(g);

    size_t count = 0;
    // Counts the points of all clouds, including those that the loop over the shown tracks leaves
    // out.
    for (const auto& [buffer, cloud] : clouds) count += size_t(cloud->size());
    // All tracks share this one instance. It exists only during the loop, and drawInDisplayMode
    // draws nothing without it.
    dots.emplace(g, areaOf(*this), count, Rim());
    for (const ShownTrack& shown : getShownTracks(buffers.drawInvisible)) drawInDisplayMode(g, shown.data);
    dots.reset();

    drawTexts(g);
}

void ScatterplotEditor::drawInDisplayMode(Graphics&, WexaData of)
{
    if (const Cloud* cloud = findCloud(of); cloud && dots) drawTrackPoints(*dots, *this, figuresOf(*cloud));
}

void ScatterplotEditor::drawBackground(Graphics& g)
{
    WexaEditor::drawBackground(g);
    // Needs the same kind of ticks as drawRangeRuler, or the lines of the grid wouldn't meet the
    // marks of the ruler.
    drawValueGrid(g, *this, ValueTicks::fromBelow);
}

void ScatterplotEditor::drawRangeRuler(Graphics& g)
{
    drawValueRuler(g, *this, ValueTicks::fromBelow);
}

// The selection and the gestures

template <typename Draw>
void ScatterplotEditor::forEachSelected(Draw draw) const
{
    const Plot plot = getPlot();
    // Picks may belong to different clouds, so each gets its own Figures, while the plot is
    // computed once. Every selected buffer must still have a cloud here, because at() doesn't
    // tolerate a missing key.
    for (const Pick pick : selectedPoints) draw(Figures(*clouds.at(pick.buffer), params, plot), pick.index);
}

void ScatterplotEditor::drawSelection(Graphics& g)
{
    Dots marks(g, areaOf(*this), selectedPoints.size(), markRim);
    forEachSelected([&](const Figures& figures, int point) {
        const Place centre = figures.centre(point);
        // Falls back to usualSize, unlike the highlight: a point without any size is marked with 4
        // by 4 pixels, not with the defaults of the fixed sizes.
        const Size size = Figures::markSize(figures.size(point));
        // Leaves only the lambda, so the next selected point is still visited.
        if (!figures.isVisible(centre, size)) return;
        if (!figures.isTurned(point)) return marks.draw(boxAround(centre, size), selectedGrey, selectedGrey);
        fillAndStroke(marks.graphics(), figures.buildMark(point, size), selectedGrey, noRim);
    });

    Graphics& over = marks.graphics();
    for (const Pick pick : selectedConnections) {
        const Figures figures = figuresOf(pick);
        const ScatterConnection& connection = figures.cloud.connections()[size_t(pick.index)];
        const int thickness = thicknessOf(figures, connection);
        over.setColour(colourOf(figures, connectionColour, connection.frame, colours.foreground));
        // An arrow between equal ends would have no length, so a point connected to itself gets a
        // loop.
        if (connection.from == connection.to)
            drawLoop(over, figures.loopOf(connection.from), thickness + 1);
        else
            drawArrow(over, figures.plot.axes, figures.centre(connection.from), figures.centre(connection.to),
                      thickness + 2);
    }
}

bool ScatterplotEditor::drawGesture(Graphics& g)
{
    // The branch order below matters: selecting an area comes first, then connecting, and only
    // then a drag that moves or resizes. Returns true if one of them has painted, and otherwise
    // leaves the answer to the base class.
    g.setColour(getSelectionColour().withAlpha(gestures.areaSelecting ? 0.3f : 0.2f));
    if (gestures.areaSelecting) {
        g.fillRect(selectionRectangle);
    } else if (isConnecting()) {
        drawConnectionDrag(g);
    } else if (drag && gestures.dragging) {
        // The read-out follows the point that the drag is anchored to, not the pointer. reachable
        // comes before toInt, so a point zoomed far away still fits into an int.
        const Pixel landing =
            reachable(figuresOf(drag->anchor).centre(drag->anchor.index)).toInt() + drag->pending();
        drawReadOut(g, positionText(domainAt(landing), valueAt(landing)));
        drag->kind == Drag::resize ? drawResizePreview(g) : drawMovePreview(g);
    } else {
        return WexaEditor::drawGesture(g);
    }
    return true;
}

void ScatterplotEditor::drawMovePreview(Graphics& g) const
{
    const Place offset = drag->pending().toDouble();
    if (offset.isOrigin()) return;
    const Colour colour = getSelectionColour().withAlpha(0.5f);
    Dots previews(g, areaOf(*this), selectedPoints.size(), markRim);
    forEachSelected([&](const Figures& figures, int point) {
        drawPreview(previews, figures, point, figures.centre(point) + offset,
                    Figures::markSize(figures.size(point)), colour);
    });

    // Set again because a turned preview leaves selectedGrey in the context.
    previews.graphics().setColour(colour);
    for (const auto& entry : clouds) {
        const Figures figures = figuresOf(*entry.second);
        const auto moves = [&](int point) { return selectedPoints.contains({entry.first, point}); };
        const auto end = [&](int point) {
            // Only a selected end is shifted. A connection with one selected end is thus previewed
            // as stretching, and one with two as moving along.
            return truncated(figures.centre(point) + (moves(point) ? offset : Place()));
        };
        for (const ScatterConnection& connection : figures.cloud.connections())
            if (moves(connection.from) || moves(connection.to))
                drawArrow(previews.graphics(), figures.plot.axes, end(connection.from), end(connection.to),
                          thicknessOf(figures, connection) + 2);
    }
}

void ScatterplotEditor::drawResizePreview(Graphics& g) const
{
    const auto grown = [&](const Dimension& dimension, double side, int by) {
        // A size without a column has nothing to edit, so its side keeps its length in the
        // preview.
        const bool canGrow = params.hasColumn(dimension.sizeIn(params));
        // Never less than 4 pixels: a side of 10 that is dragged by -8 is shown with 4 instead of
        // 2.
        return std::max(canGrow ? side + by : side, usualSize.x);
    };
    const Pixel offset = drag->pending();
    Dots previews(g, areaOf(*this), selectedPoints.size(), noRim);
    forEachSelected([&](const Figures& figures, int point) {
        const Size size = figures.size(point);
        drawPreview(previews, figures, point, figures.centre(point),
                    {grown(domainDimension, size.x, offset.x), grown(valueDimension, size.y, offset.y)},
                    getSelectionColour().withAlpha(0.5f));
    });
}

void ScatterplotEditor::drawConnectionDrag(Graphics& g) const
{
    const Colour colour = getSelectionColour().withAlpha(0.5f);
    const Pixel pointer = drag->press + drag->offset;
    Place end = pointer.toDouble();
    if (const std::optional<Pick> target = findConnectionTarget()) {
        const Figures figures = figuresOf(*target);
        // Over a possible target, the arrow snaps to the centre of that point instead of ending at
        // the pointer.
        end = figures.centre(target->index);
        Dots(g, {}, 1, markRim)
            .draw(boxAround(end, Figures::markSize(figures.size(target->index))), colour, colour);
    }
    // Replaces the fainter colour that drawGesture has set before the call.
    g.setColour(colour);
    drawArrow(g, getAxes(), figuresOf(drag->anchor).centre(drag->anchor.index), end, 1);
}

// What the patch marks

void ScatterplotEditor::setHighlightedIndices(const Indices& indices, int buffer)
{
    const DataRead read(points(), data);
    const int count = getNumElements(data.with(points().getTrackOfBuffer(data, buffer)));
    // The lifted picture shows a single buffer, so it is of no use for another one. New indices in
    // the same buffer keep it.
    if (buffer != highlighted.buffer) liftedBuffer = {};
    highlighted = {{}, buffer};
    std::set<int> seen;
    for (const int index : indices)
        if (0 <= index && index < count && seen.insert(index).second) highlighted.indices.push_back(index);
}

/** Null for a buffer that isn't drawn: there is nothing to mark. */
const Cloud* ScatterplotEditor::cloudToMark(int buffer) const
{
    // A negative number stands for the view's own cloud, if there is one.
    const auto found = clouds.find(buffer < 0 && ownCloud ? ownCloud->buffer() : buffer);
    if (found == clouds.end() || !(found->second->isShown || buffers.drawInvisible)) return nullptr;
    return found->second.get();
}

/** Veils all buffers, and draws this one again. */
void ScatterplotEditor::liftBuffer(Graphics& g, const Cloud& cloud)
{
    const juce::Rectangle<int> area = areaOf(*this);
    if (area.isEmpty()) return;
    // Rendered once and then reused while the highlight moves within the buffer. drawTrackContents
    // and setHighlightedIndices empty it when it no longer fits.
    if (!liftedBuffer.isValid()) {
        // The image is cleared to transparent, so that the veiled buffers remain visible between
        // the lifted points.
        liftedBuffer = {juce::Image::ARGB, area.getWidth(), area.getHeight(), true,
                        juce::SoftwareImageType()};
        Graphics alone(liftedBuffer);
        Dots lifted(alone, area, size_t(cloud.size()), Rim());
        drawTrackPoints(lifted, *this, figuresOf(cloud));
    }
    g.fillAll(colours.background.withAlpha(buffers.otherFade));
    // JUCE draws images with the opacity of the current colour, which may be translucent from
    // earlier drawing.
    g.setOpacity(1);
    g.drawImageAt(liftedBuffer, 0, 0);
}

void ScatterplotEditor::drawHighlight(Graphics& g)
{
    const Cloud* cloud = cloudToMark(highlighted.buffer);
    if (!cloud) return;
    // Has to come before the marks, or the veil would cover them.
    if (getAllBuffersVisible() && overlays.highlightMode == HighlightMode::index) liftBuffer(g, *cloud);

    // Mixing with the background first gives the mark its alpha of 0.8, however translucent the
    // highlight colour itself is.
    const Colour colour = colours.background.overlaidWith(colours.highlight).withAlpha(0.8f);
    const Figures figures = figuresOf(*cloud);
    Dots marks(g, areaOf(*this), highlighted.indices.size(), markRim);
    for (const int point : highlighted.indices) {
        const Place centre = truncated(figures.centre(point));
        const Size size = figures.markSize(point);
        if (!figures.isVisible(centre, size)) continue;
        if (!figures.isTurned(point))
            marks.draw(boxAround(centre, truncated(size)), colour, colour);
        else
            fillAndStroke(marks.graphics(), figures.buildMark(point, size), colour, markRim);
    }
}

void ScatterplotEditor::drawNearestMarks(Graphics& g, Pixel cursor, Colour colour)
{
    Dots marks(g, {}, 1, nearestRim);
    for (size_t i = 0; i < nearest.indices.size(); ++i) {
        // The points may come from different buffers. An index without an entry in
        // nearestBufferIndices belongs to nearest.buffer.
        const Cloud* cloud =
            cloudToMark(i < nearestBufferIndices.size() ? nearestBufferIndices[i] : nearest.buffer);
        if (!cloud) continue;
        const Figures figures = figuresOf(*cloud);
        const int point = nearest.indices[i];
        const Place centre = truncated(figures.centre(point));
        const Size size = figures.markSize(point);
        // Skips the line from the cursor as well as the mark.
        if (!figures.isVisible(centre, size)) continue;
        if (!figures.isTurned(point))
            marks.draw(boxAround(centre, size), colour, colour);
        else
            fillAndStroke(g, figures.buildTurnedEllipse(point, centre, size), colour, nearestRim);
        g.setColour(colours.background.overlaidWith(colour).withAlpha(0.8f));
        // No line is drawn while the cursor is outside the view, but the mark stays.
        if (areaOf(*this).contains(cursor)) g.drawLine({cursor.toFloat(), reachable(centre)});
    }
}

// The ranges of a view of points, and its selection.
//
// The selection has two sides: the indices, and a range of time. Clicks on points set the indices and the range
// follows; the rubber band sets the range, and the indices follow when it is let go.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/interfaces/statistics.h"
#include "editors/framework/properties/text.h"
#include "editors/views/curves/pointEditor.h"

Curve PointEditor::getCurve(const FrameData& frames, int curve) const
{
    const Plot plot = getPlot();
    return {frames, points().getCurveElement(frames, curve), plot, plot.axes.wholeBreadth()};
}

int PointEditor::getNumElements(WexaData of) const
{
    const FrameAccess frames(points(), of);
    return frames.timeTags ? frames.numFrames : 0;
}

ValueRange PointEditor::getDomainRange(WexaData of)
{
    const FrameAccess frames(points(), of);
    int first = 0, last = getNumElements(of) - 1;
    while (first <= last && !isFiniteValue(frames.time(first))) ++first;
    while (first <= last && !isFiniteValue(frames.time(last))) --last;
    if (first > last) return {0, 1};
    return {frames.timeOffset > 0 ? frames.timeOffset : std::min(frames.time(first), 0.0),
            frames.time(last) > 0 ? frames.time(last) : 1};
}

ValueRange PointEditor::getValueRange(WexaData of)
{
    const FrameAccess frames(points(), of);
    const Curve curve = getEdited(frames);
    return asBounds(curve.valuesOf({0, curve.size()}));
}

ValueRange PointEditor::asBounds(ValueRange values)
{
    if (values == noValues) return {0, 1};
    return {values.lower, values.extent() == 0 ? values.lower + 1 : values.upper};
}

void PointEditor::setTrack(void* newTrack, const WexaGuiInterface* newTable, bool retain)
{
    const bool beginsAnew = newTrack != data.track && !getAllBuffersVisible();
    WexaEditor::setTrack(newTrack, newTable, retain);
    if (beginsAnew && boundsFollowData() && !isMultiColumn()) bounds.shown = bounds.data;
}

void PointEditor::handleTrackChange(TrackChange change, bool retain)
{
    selection.prune(getNumElements(data));
    WexaEditor::handleTrackChange(change, retain);
    if (!boundsFollowData() || isMultiColumn()) return;
    if (isEmpty() && change != TrackChange::domainOnly) bounds.shown = bounds.data;
    if (bounds.shown.joined(bounds.data) == bounds.shown) return;
    const FrameAccess frames(points(), data);
    const Curve curve = getEdited(frames);
    if (const ValueRange values = curve.valuesOf({0, curve.size()}); values != noValues)
        bounds.shown = bounds.shown.joined(values);
}

juce::StringArray PointEditor::getOwnAttributes() const
{
    StringArray modified;
    if (style.pointDiameter != EditorStyle().pointDiameter) modified.add(attributeItem(*this, "pointdiam"));
    if (!style.showPoints) modified.add(attributeItem(*this, "pointsinshape"));
    return modified;
}

void PointEditor::drawValueLines(Graphics& g, ValueTicks ticks) const
{
    drawValueGrid(g, *this, ticks);
    const Plot plot = getPlot();
    g.setColour(colours.background.brighter(0.2f).withAlpha(1.0f));
    plot.axes.lineAlong(g, plot.value.toPixel(0));
}

void PointEditor::drawSelection(Graphics& g)
{
    g.setColour(getSelectionColour().withAlpha(0.2f));
    if (!band.isEmpty())
        drawSelectionBand(g, {pixelOfDomain(band.range.lower), pixelOfDomain(band.range.upper)});
    else if (band.anchor && !isAreaSelecting())
        drawSelectionBand(g, {pixelOfDomain(*band.anchor), pixelOfDomain(*band.anchor)});
}

bool PointEditor::drawGesture(Graphics& g)
{
    if (!isDragging()) return WexaEditor::drawGesture(g);
    const FrameAccess frames(points(), data);
    if (const Curve curve = getEdited(frames); curve.has(draggedIndex)) {
        const CurvePoint landing = curve.moved(curve.point(draggedIndex), dragOffset);
        drawReadOut(g, positionText(landing.time, landing.value));
    }
    g.setOpacity(0.5f);
    drawDragPreview(g, frames);
    return true;
}

const IndexSelection& PointEditor::getSelectionIn(WexaData of) const
{
    static const IndexSelection none;
    return of == data ? selection : none;
}

void PointEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    selection.assign(indices, asRanges, getNumElements(data));
    refresh(Stale::data);
}

void PointEditor::setSelection(ValueRange times)
{
    band.range = times;
    if (times.extent() > 0)
        selectPointsInRange(false);
    else
        band.anchor = times.lower;
}

void PointEditor::clearSelection()
{
    if (!selection.empty()) markStale(Stale::data);
    selection.clear();
    band.range = {};
}

void PointEditor::selectPointsInRange(bool add)
{
    const FrameAccess frames(points(), data);
    if (!add) selection.clear();
    if (!frames.timeTags) return;
    const ValueRange times = between(band.range.lower, band.range.upper);
    int first = frames.firstAtOrAfter(times.lower);
    if (pointsAreSteps() && first > 0) --first;
    selection.add(FrameRange{first, frames.firstAfter(times.upper) - first});
    markStale(Stale::data);
}

void PointEditor::updateSelectionRange()
{
    const FrameAccess frames(points(), data);
    selection.prune(getEdited(frames).size());
    band.range = selection.empty()
                     ? ValueRange{}
                     : ValueRange{frames.time(selection.first()), frames.time(selection.last())};
    if (band.anchor && !selection.empty() && band.isEmpty()) band.anchor = band.range.lower;
}

void PointEditor::selectNeighbour(int direction, bool extend)
{
    const int count = getNumElements(data);
    selection.prune(count);
    if (count < 1) return;
    const Interval<int> all{0, count - 1};
    int index = direction > 0 ? all.lower : all.upper;
    if (!selection.empty())
        index = all.clamp((direction > 0 ? selection.last() : selection.first()) + direction);
    if (!extend) clearSelection();
    selection.add(index);
    updateSelectionRange();
}

bool PointEditor::toolHitTest(Pixel pixel)
{
    return findPointAt(FrameAccess(points(), data), pixel).has_value();
}

void PointEditor::toolSelectAt(const MouseDrag& drag)
{
    drawn.reset();
    lockedToDomain.reset();
    const std::optional<int> index = findPointAt(FrameAccess(points(), data), drag.press);
    if (index) {
        selectPointAt(*index, drag);
    } else {
        if (!drag.shift) clearSelection();
        band.press(domainAt(drag.press), drag.shift);
        gestures.areaSelecting = true;
    }
    refresh(index.has_value() ? Stale::data : Stale::nothing);
}

/** Shift adds a point or takes it out. With alt it locks a drag to one axis, and selected points stay selected. */
void PointEditor::selectPointAt(int index, const MouseDrag& drag)
{
    const bool wasSelected = selection.contains(index);
    if (drag.shift && wasSelected) {
        if (drag.alt) return beginDrag(index);
        selection.remove(index);
        return updateSelectionRange();
    }
    if (!drag.shift && !wasSelected) clearSelection();
    selection.add(index);
    updateSelectionRange();
    if (drag.shift) {
        selection.add(FrameRange{selection.first(), selection.last() - selection.first() + 1});
    } else if (const FrameAccess frames(points(), data); frames.has(index)) {
        band.anchor = frames.time(index);
    }
    beginDrag(index);
}

void PointEditor::toolDoubleClickAt(Pixel, bool, bool)
{
    clearSelection();
    resetSelectionAnchor();
    refresh(Stale::nothing);
}

void PointEditor::setSelectionRectangle(const MouseDrag& drag)
{
    band.drag(domainAt(drag.pointer()));
    refresh(Stale::nothing);
}

void PointEditor::endAreaSelection()
{
    WexaEditor::endAreaSelection();
    if (band.isEmpty())
        selection.clear();
    else
        selectPointsInRange(false);
    refresh(Stale::data);
}

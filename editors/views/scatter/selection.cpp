// Selecting the points and connections of a scatter plot: by a press, a rubber band, the lasso or a message.

#include "editors/views/scatter/scatterplotEditor.h"

using namespace scatter;

/** Lists the same part of each selected point. The lists of two parts are in the same order. */
Indices ScatterplotEditor::listSelection(int Pick::*part) const
{
    std::vector<Pick> picks(selectedPoints.begin(), selectedPoints.end());
    std::ranges::sort(picks, {}, [](Pick pick) { return std::pair(pick.index, pick.buffer); });
    Indices list;
    std::ranges::transform(picks, std::back_inserter(list), part);
    return list;
}

SelectionRecord ScatterplotEditor::getSelection() const
{
    if (isRectangleSelected) {
        const Pixel start = selectionRectangle.getTopLeft(), end = selectionRectangle.getBottomRight();
        // The values are those of the two corners. As values grow upwards, the range comes out falling, and
        // patches get no bounds for it.
        return {{domainAt(start), domainAt(end)}, {valueAt(start), valueAt(end)}};
    }
    ValueRange places = noValues;
    for (const auto [buffer, point] : selectedPoints)
        if (const double place = clouds.at(buffer)->value(x, point); isFiniteValue(place))
            places = places.joined({place, place});
    return {places == noValues ? ValueRange() : places, {}};
}

void ScatterplotEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    if (asRanges) return;
    readData();
    clearSelection();
    for (const int index : indices)
        if (ownCloud && ownCloud->has(index)) selectedPoints.add({ownCloud->buffer(), index});
}

void ScatterplotEditor::clearSelection()
{
    isRectangleSelected = false;
    selectedPoints.clear();
    selectedConnections.clear();
}

void ScatterplotEditor::selectAll()
{
    readData();
    isRectangleSelected = false;
    if (!ownCloud) return;
    for (int i = 0; i < ownCloud->size(); ++i) selectedPoints.add({ownCloud->buffer(), i});
    for (int i = 0; i < int(ownCloud->connections().size()); ++i)
        selectedConnections.add({ownCloud->buffer(), i});
}

void ScatterplotEditor::followSelectedFrames(FollowMoves moves)
{
    for (const auto& [buffer, cloud] : clouds) {
        const auto isOfBuffer = [of = buffer](Pick pick) { return pick.buffer == of; };
        Indices selected;
        for (const Pick pick : selectedPoints)
            if (isOfBuffer(pick)) selected.push_back(pick.index);
        if (!cloud->follow(selected, moves)) continue;
        selectedPoints.removeIf(isOfBuffer);
        for (const int point : selected) selectedPoints.add({buffer, point});
    }
}

/** The view's own comes first. */
std::vector<const Cloud*> ScatterplotEditor::getPickableClouds() const
{
    std::vector<const Cloud*> pickable;
    for (const auto& [buffer, cloud] : clouds)
        if (cloud->isShown)
            pickable.insert(cloud.get() == ownCloud ? pickable.begin() : pickable.end(), cloud.get());
    return pickable;
}

std::optional<Pick> ScatterplotEditor::hitTestPoint(Pixel pixel) const
{
    for (const Cloud* cloud : getPickableClouds()) {
        const Figures figures = figuresOf(*cloud);
        for (int point = cloud->size() - 1; point >= 0; --point)
            if (hitsPoint(figures, point, pixel.toDouble())) return Pick{cloud->buffer(), point};
    }
    return std::nullopt;
}

std::optional<Pick> ScatterplotEditor::hitTestConnection(Pixel pixel) const
{
    for (const Cloud* cloud : getPickableClouds()) {
        const Figures figures = figuresOf(*cloud);
        for (size_t i = 0; i < cloud->connections().size(); ++i)
            if (hitsConnection(figures, cloud->connections()[i], pixel.toDouble()))
                return Pick{cloud->buffer(), int(i)};
    }
    return std::nullopt;
}

bool ScatterplotEditor::toolHitTest(Pixel pixel)
{
    readData();
    return hitTestConnection(pixel) || hitTestPoint(pixel);
}

void ScatterplotEditor::pressPoint(Pick point, const MouseDrag& mouse)
{
    const bool withBoth = mouse.shift && mouse.alt;
    if (withBoth && points().isNodeTrack(data)) {
        drag = Drag{.kind = Drag::connect, .anchor = point, .press = mouse.press};
        return;
    }
    if (mouse.shift && !withBoth && !selectedPoints.toggle(point)) return;
    if (!mouse.shift && !selectedPoints.contains(point)) clearSelection();
    selectedPoints.add(point);
    drag = Drag{.kind = Drag::move, .anchor = point, .keepsToAxis = withBoth};
    gestures.dragging = true;
}

void ScatterplotEditor::pressConnection(Pick connection, bool extend)
{
    if (!extend && selectedConnections.contains(connection)) return;
    if (!extend) clearSelection();
    selectedConnections.toggle(connection);
}

void ScatterplotEditor::toolSelectAt(const MouseDrag& mouse)
{
    readData();
    forgetGesture();
    if (const std::optional<Pick> point = hitTestPoint(mouse.press)) {
        pressPoint(*point, mouse);
    } else if (const std::optional<Pick> connection = hitTestConnection(mouse.press)) {
        pressConnection(*connection, mouse.shift);
    } else {
        if (!mouse.shift) clearSelection();
        gestures.areaSelecting = true;
        setSelectionRectangle(mouse);
    }
    refresh(Stale::nothing);
}

void ScatterplotEditor::setSelectionRectangle(const MouseDrag& mouse)
{
    selectionRectangle = {mouse.press, mouse.pointer()};
    isRectangleSelected = true;
}

void ScatterplotEditor::endAreaSelection()
{
    readData();
    for (const Cloud* cloud : getPickableClouds()) {
        const Figures figures = figuresOf(*cloud);
        for (int point = 0; point < cloud->size(); ++point)
            if (bandTouchesPoint(figures, point, selectionRectangle))
                selectedPoints.add({cloud->buffer(), point});
        for (size_t i = 0; i < cloud->connections().size(); ++i)
            if (bandTouchesConnection(figures, cloud->connections()[i], selectionRectangle))
                selectedConnections.add({cloud->buffer(), int(i)});
    }
    isRectangleSelected = true;
    gestures.areaSelecting = false;
    refresh(Stale::nothing);
}

void ScatterplotEditor::selectInLasso(const juce::Path& lasso, bool extend)
{
    readData();
    isRectangleSelected = false;
    if (!extend) selectedPoints.clear();
    for (const Cloud* cloud : getPickableClouds()) {
        const Figures figures = figuresOf(*cloud);
        for (int point = 0; point < cloud->size(); ++point)
            if (lassoTouchesPoint(figures, point, lasso)) selectedPoints.add({cloud->buffer(), point});
    }
}

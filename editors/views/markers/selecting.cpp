// How markers are selected, by mouse, keys, messages and in the inspector.
//
// The open inspector always shows the selection. The selection listeners hear only of what the user does to
// single markers, since the buffer chooser changes the current buffer for it.

#include "editors/views/markers/markersEditor.h"

void MarkersEditor::showSelection()
{
    if (isInspectorOpen()) inspector->getTable().setSelectedIndices(selection.inOrder(), false);
    refresh(Stale::data);
}

void MarkersEditor::selectedIndicesChanged(const Indices& rows)
{
    selection.assign(rows, false, getNumElements(data));
    updateSelectionRange();
    refresh(Stale::data);
}

void MarkersEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    selection.assign(indices, asRanges, getNumElements(data));
    showSelection();
}

void MarkersEditor::selectMovedFrames(const Indices& indices)
{
    selection.follow(indices, getNumElements(data));
    showSelection();
}

void MarkersEditor::addSelectedIndex(int index)
{
    if (index < 0 || selection.contains(index)) return;
    selection.add(index);
    updateSelectionRange();
    showSelection();
    callSelectionListeners(selection.inOrder());
}

void MarkersEditor::clearSelection()
{
    band.range = {};
    if (selection.empty()) return;
    selection.clear();
    showSelection();
    callSelectionListeners({});
}

void MarkersEditor::updateSelectionRange()
{
    const DataRead read(markers(), data);
    selection.prune(getNumElements(data));
    band.range = {};
    if (selection.empty()) return;
    const int firstIndex = selection.ascending().first(), lastIndex = selection.ascending().last();
    const Marker first = getMarker(firstIndex).value_or(Marker());
    const Marker last = getMarker(lastIndex).value_or(first);
    const double start = first.time + std::min(0.0, first.offset);
    band.range = {start, lastIndex == firstIndex ? start : last.time + std::max(0.0, last.duration)};
}

void MarkersEditor::setSelection(ValueRange times)
{
    band.range = times;
    if (times.extent() > 0)
        selectMarkersInRange();
    else
        band.anchor = times.lower;
}

void MarkersEditor::selectAll()
{
    band.range = domain.data;
    setSelectedIndices({0, getNumElements(data)}, true);
}

void MarkersEditor::selectMarkersInRange()
{
    const ValueRange times = between(band.range.lower, band.range.upper);
    const DataRead read(markers(), data);
    selection.clear();
    markers().visitMarkers(data, getMarkersAround(data, times), fields, [&](int i, const Marker& marker) {
        if (marker.time + std::max({0.0, marker.duration, marker.offset}) >= times.lower &&
            marker.time + std::min(0.0, marker.offset) <= times.upper)
            selection.add(i);
    });
    showSelection();
}

void MarkersEditor::selectNeighbour(int direction, bool extend)
{
    const IndexSelection& selected = selection.ascending();
    const int neighbour = (direction > 0 ? selected.last() : selected.first()) + direction;
    if (!extend) clearSelection();
    addSelectedIndex(Interval<int>{0, getNumElements(data) - 1}.clamp(neighbour));
}

void MarkersEditor::pressMarker(int index, bool add)
{
    if (!add && !selection.contains(index)) clearSelection();
    addSelectedIndex(index);
    gestures.dragging = true;
    drag = {.pressed = index};
}

void MarkersEditor::toolSelectAt(const MouseDrag& mouse)
{
    if (const std::optional<int> index = getMarkerAt(mouse.press)) return pressMarker(*index, mouse.shift);
    if (!mouse.shift) clearSelection();
    band.press(domainAt(mouse.press), mouse.shift);
    gestures.areaSelecting = true;
}

void MarkersEditor::toolDoubleClickAt(Pixel pixel, bool, bool)
{
    clearSelection();
    resetSelectionAnchor();
    if (const std::optional<int> index = getMarkerAt(pixel)) {
        addSelectedIndex(*index);
        setInspectorState(true, usualInspectorShare);
    }
    refresh(Stale::nothing);
}

void MarkersEditor::setSelectionRectangle(const MouseDrag& mouse)
{
    band.drag(domainAt(mouse.pointer()));
}

void MarkersEditor::endAreaSelection()
{
    WexaEditor::endAreaSelection();
    selectMarkersInRange();
}

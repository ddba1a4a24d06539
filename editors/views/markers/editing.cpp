// How markers are made, moved, stretched and deleted, by mouse, keys and messages.
//
// All markers of one step are written under one lock, so the track commits once. The patch is told
// afterwards, in a message that makes the same edit when another view is given it.

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/editing/domainEnd.h"
#include "editors/framework/editing/editMessage.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/editing/startOfTime.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/views/markers/markersEditor.h"

#include <ranges>

namespace {

/** The indices of the moved markers after all moves, in the order in which the markers stood before. Each
    move holds the index that its marker got at once, which later moves may have changed. When markers move
    forwards, the last one has moved first. */
Indices indicesAfter(const std::vector<MarkerMove>& moves, bool forwards)
{
    Indices indices;
    for (const MarkerMove& move : moves) {
        // A marker that lands on the time of markers moved before goes behind them: their indices drop by
        // one.
        const bool pushes = forwards && !indices.empty() && move.index >= indices.back();
        indices.push_back(pushes ? indices.back() - 1 : move.index);
    }
    if (forwards) std::ranges::reverse(indices);
    return indices;
}

}

std::optional<int> MarkersEditor::insertMarker(double time)
{
    return markers().insertMarker(data, {.time = time, .cue = 0, .cue2 = 0}, fields);
}

void MarkersEditor::toolDrawAt(Pixel pixel, bool extend)
{
    if (!extend) clearSelection();
    const double time = domainAt(pixel), end = markers().getEndTime(data, fields);
    const std::optional<int> index = insertMarker(time);
    if (!index) return;
    selection.renumber(getNumElements(data), [&](int old) { return old + (old >= *index); });
    updateDomainAfterEdit(end);
    handleTrackChange(TrackChange::inserted, true);
    pressMarker(*index, true);

    EditMessage message(*this, {"add"});
    message.add({*index, time});
    message.post();
}

void MarkersEditor::toolClickAt(Pixel pixel, bool shift)
{
    const std::optional<int> index = getMarkerAt(pixel);
    if (index)
        pressMarker(*index, shift);
    else
        toolDrawAt(pixel, shift);
    if (!index || !shift)
        drag.grip = Grip::duration;
    else if (fields.offset != markerColumnNone)
        drag.grip = Grip::offset;
}

double MarkersEditor::limitMove(double distance) const
{
    const Indices selected = getSelectionData();
    if (selected.empty()) return distance;
    return stopAtStart(getMarker(std::ranges::min(selected)).value_or(Marker()).time, distance);
}

double MarkersEditor::limitDrag(double pixels) const
{
    const double pixelsPerMs = oneIfZero(getPlot().domain.pixelsPerUnit);
    return drag.grip == Grip::time ? limitMove(pixels / pixelsPerMs) * pixelsPerMs : pixels;
}

void MarkersEditor::dragSelectionTo(const MouseDrag& mouse)
{
    drag.pending = limitDrag(getAxes().distance(mouse.distance).along);
}

void MarkersEditor::toolDragAt(const MouseDrag& mouse)
{
    if (!isDragging()) return;
    const double step = limitDrag(getAxes().distance(mouse.distance).along - drag.written);
    drag.written += step;
    writeDrag(step);
}

void MarkersEditor::endDragging()
{
    WexaEditor::endDragging();
    writeDrag(std::exchange(drag.pending, 0));
}

void MarkersEditor::writeDrag(double pixels)
{
    if (pixels == 0 || selection.empty()) return;
    const double end = markers().getEndTime(data, fields);
    changeSelected(drag.grip, pixels);
    updateDomainAfterEdit(end);
}

void MarkersEditor::changeSelected(Grip grip, double pixels)
{
    const double distance = pixels / oneIfZero(getPlot().domain.pixelsPerUnit);
    if (grip == Grip::time)
        moveSelectedMarkers(distance);
    else
        stretchSelectedMarkers(grip, distance);
    updateMarkerColumns();
    updateSelectionRange();
    showSelection();
}

void MarkersEditor::moveSelectedMarkers(double distance)
{
    EditMessage message(*this, {"set"});
    {
        const DataEdit edit(markers(), data);
        selection.prune(getNumElements(data));
        distance = limitMove(distance);
        std::vector<MarkerMove> moves;
        visitMarkers(data, selection.ascending(), [&](int i, const Marker& marker) {
            moves.push_back({i, marker.time + distance});
        });
        // The markers in front move first, so that none changes the index of a marker that is still to move.
        if (distance > 0) std::ranges::reverse(moves);
        for (const MarkerMove& move : moves) message.add({move.index, move.time});

        const auto pressed = std::ranges::find(moves, drag.pressed, &MarkerMove::index);
        markers().moveMarkers(data, moves);
        if (pressed != moves.end()) drag.pressed = pressed->index;
        const Indices before = selection.ascending().indices(), after = indicesAfter(moves, distance > 0);
        selection.renumber(getNumElements(data), [&](int old) {
            return after[size_t(std::ranges::lower_bound(before, old) - before.begin())];
        });
    }
    followFromHere();
    callSelectionListeners(selection.inOrder());
    message.post();
}

void MarkersEditor::stretchSelectedMarkers(Grip grip, double distance)
{
    const bool ofDuration = grip == Grip::duration;
    const int column = ofDuration ? fields.duration : fields.offset;
    if (column < 0) return;
    EditMessage message(*this, {"set", ofDuration ? "duration" : "offset"});
    {
        const DataEdit edit(markers(), data);
        std::vector<std::pair<int, double>> values;
        visitMarkers(data, selection.ascending(), [&](int i, const Marker& marker) {
            values.emplace_back(i, ofDuration ? std::max(0.0, marker.duration + distance)
                                              : marker.offset + distance);
        });
        for (const auto& [index, value] : values | std::views::reverse) {
            markers().setMarkerValue(data, index, value, column);
            message.add({index, value});
        }
    }
    message.post();
}

void MarkersEditor::updateDomainAfterEdit(double oldEnd)
{
    const double end = markers().getEndTime(data, fields);
    if (end != oldEnd) keepLastElementInPlace(*this, end);
}

bool MarkersEditor::keyPressed(const juce::KeyPress& key)
{
    selection.prune(getNumElements(data));
    if (key.isKeyCode(juce::KeyPress::spaceKey)) {
        setInspectorState(!isInspectorOpen(), usualInspectorShare);
    } else if (isDeleteKey(key)) {
        if (!selection.empty()) deleteSelection();
    } else if (const std::optional<Pixel> arrow = getArrow(key)) {
        const int direction = int(getAxes().distance(*arrow).along);
        if (direction != 0 && !selection.empty()) stepWithArrow(direction, key);
    } else {
        return handleClipboardKey(
            *this, key, [this, end = markers().getEndTime(data, fields)] { updateDomainAfterEdit(end); });
    }
    return true;
}

void MarkersEditor::stepWithArrow(int direction, const juce::KeyPress& key)
{
    const juce::ModifierKeys modifiers = key.getModifiers();
    if (modifiers.isCommandDown())
        changeSelected(modifiers.isAltDown() ? Grip::duration : Grip::time, direction * getNudgeStep(key));
    else
        selectNeighbour(direction, modifiers.isShiftDown());
}

void MarkersEditor::removeMarkers(const IndexSelection& doomed)
{
    if (doomed.empty()) return;
    markers().removeMarkers(data, doomed.runsFromLast());
    selection.clear();
    updateSelectionRange();
    handleTrackChange(TrackChange::removed, true);
    showSelection();
}

void MarkersEditor::deleteSelection()
{
    EditMessage message(*this, {"delete"});
    for (const int index : selection.ascending().indices() | std::views::reverse) message.add({index});
    removeMarkers(selection.ascending());
    message.post();
}

void MarkersEditor::removeElements(EditorAtoms atoms)
{
    IndexSelection listed;
    listed.assign(indicesIn(atoms), false, getNumElements(data));
    removeMarkers(listed);
}

void MarkersEditor::addElements(EditorAtoms atoms)
{
    const DataEdit edit(markers(), data);
    for (const EditorAtom& atom : atoms)
        if (atom.isNumber()) insertMarker(atom.number());
}

void MarkersEditor::editElements(EditorAtoms atoms)
{
    if (!atoms.empty() && atoms[0].isText()) return setFields(atoms[0].text, atoms.subspan(1));
    std::vector<MarkerMove> moves;
    for (; atoms.size() >= 2; atoms = atoms.subspan(2))
        if (const auto index = indexIn(atoms[0]); index && atoms[1].isNumber())
            moves.push_back({*index, atoms[1].number()});
    markers().moveMarkers(data, moves);
}

void MarkersEditor::setFields(const String& role, EditorAtoms pairs)
{
    const ParameterTable& roles = params.findKeyword(role) >= 0 ? params : activeRole;
    const int row = roles.findKeyword(role);
    const DataEdit edit(markers(), data);
    for (; row >= 0 && pairs.size() >= 2; pairs = pairs.subspan(2)) {
        const std::optional<int> index = indexIn(pairs[0]);
        const EditorAtom& value = pairs[1];
        if (!index || !(value.isText() || isFiniteValue(value.number()))) continue;
        const int column = roles[row].column;
        const bool isText = role == "label" && column < 0;
        if (value.isNumber() && !isText)
            markers().setMarkerValue(data, *index, value.number(), column);
        else if (role == "label" && (value.isText() || value.isNumber()))
            markers().setMarkerLabel(
                data, *index, (value.isText() ? value.text : numberText(value.number())).toRawUTF8(), column);
    }
}

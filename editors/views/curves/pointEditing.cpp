// How points are drawn, moved and deleted, by mouse, keys and messages.
//
// All points of one step are written under one lock, so the track commits once. The patch is told afterwards.

#include "editors/framework/editing/domainEnd.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/properties/values.h"
#include "editors/views/curves/pointEditor.h"

#include <ranges>

namespace {

/** How far the selection may go each way, in whole pixels. */
struct Room
{
    PixelRange along, across;
};

/**
    The distance to the unselected neighbour of a point on one side, or from the end of the curve to the edge
    of the view.
*/
double distanceToObstacle(const Curve& curve, int index, int side)
{
    const int neighbour = index + side;
    if (!curve.has(neighbour))
        return side < 0 ? curve.along(index) : curve.plot.axes.length - curve.along(index);
    if (!isFiniteValue(curve.time(neighbour))) return 0;
    return side * (std::trunc(curve.along(neighbour)) - curve.along(index));
}

Room measureRoom(const Curve& curve, const IndexSelection& selection)
{
    double back = curve.plot.axes.length, forth = back;
    PixelRange taken{curve.band.upper, curve.band.lower};
    for (const int i : selection) {
        if (!curve.has(i)) break;
        if (isFiniteValue(curve.value(i))) taken = taken.joined({curve.at(i).across, curve.at(i).across});
        if (!isFiniteValue(curve.time(i))) continue;
        if (!selection.contains(i - 1)) back = std::min(back, distanceToObstacle(curve, i, -1));
        if (!selection.contains(i + 1)) forth = std::min(forth, distanceToObstacle(curve, i, 1));
    }
    // What is outside already may stay there, but go no further.
    const auto whole = [](double pixels) { return std::trunc(std::max(pixels, 0.0) + 1e-3); };
    return {{-whole(back), whole(forth)},
            {-whole(taken.lower - curve.band.lower), whole(curve.band.upper - taken.upper)}};
}

}

EditMessage PointEditor::beginMessage(const char* name) const
{
    return messagesNameCurve() ? EditMessage(*this, {name, getEditedCurve()}) : EditMessage(*this, {name});
}

void PointEditor::beginHandEdit()
{
    if (auto* outer = dynamic_cast<PointEditor*>(getEditContext())) outer->beginHandEdit();
}

void PointEditor::toolDrawAt(Pixel pixel, bool extend)
{
    beginHandEdit();
    drawn.reset();
    if (!extend) clearSelection();
    CurvePoint point;
    std::optional<int> index;
    {
        const DataEdit edit(points(), data);
        point = getEdited(FrameAccess(points(), data)).pointAt(getAxes().fromXY(pixel));
        index = points().insertPoint(data, getEditedCurve(), point);
        if (index) pointDrawn(*index);
    }
    if (!index) return;

    drawn = DrawnPoint{pixel, *index, points().holdElement(data, *index)};
    selection.makeRoomAt(*index);
    selection.add(*index);
    updateSelectionRange();
    if (*index == 0 || *index == getNumElements(data) - 1) followLastPoint();
    lockedToDomain.reset();
    beginDrag(*index);
    handleTrackChange(TrackChange::everything, true);

    EditMessage message = beginMessage("add");
    message.add({point.time, point.value});
    message.post();
}

void PointEditor::takeBackClick(Pixel pixel)
{
    const std::optional<DrawnPoint> last = std::exchange(drawn, std::nullopt);
    if (!last || !areOneClick(last->press, pixel) || !last->grip->isInPlace()) return;
    setSelectedIndices({last->index}, false);
    deleteSelection();
}

void PointEditor::followLastPoint()
{
    std::optional<double> end;
    if (const FrameAccess frames(points(), data); getEdited(frames).size() > 0)
        end = frames.time(frames.numFrames - 1);
    if (end) keepLastElementInPlace(*this, *end);
}

void PointEditor::followSelectedEnds()
{
    if (selection.contains(0) || selection.contains(getNumElements(data) - 1)) followLastPoint();
}

void PointEditor::beginDrag(int index)
{
    gestures.dragging = true;
    draggedIndex = index;
    dragOffset = {};
}

AxisPoint PointEditor::constrain(AxisPoint way, const MouseDrag& drag)
{
    if (timesAreFixed()) return {0, way.across};
    if (!drag.shift || !drag.alt) {
        lockedToDomain.reset();
        return way;
    }
    const AxisPoint whole = getAxes().distance(drag.distance);
    if (!lockedToDomain && !drag.distance.isOrigin())
        lockedToDomain = std::abs(whole.across) < std::abs(whole.along);
    return lockedToDomain.value_or(false) ? AxisPoint{way.along, 0} : AxisPoint{0, way.across};
}

AxisPoint PointEditor::limit(AxisPoint way) const
{
    const FrameAccess frames(points(), data);
    const Room room = measureRoom(getEdited(frames), selection);
    return {room.along.clamp(way.along), room.across.clamp(way.across)};
}

void PointEditor::dragSelectionTo(const MouseDrag& drag)
{
    dragOffset = limit(constrain(getAxes().distance(drag.distance), drag));
}

void PointEditor::endDragging()
{
    WexaEditor::endDragging();
    draggedIndex = -1;
    const AxisPoint way = std::exchange(dragOffset, {});
    if (way == AxisPoint{} || selection.empty()) return;
    moveSelectedPoints(way);
    followSelectedEnds();
}

void PointEditor::dropEdit()
{
    drawn.reset();
    WexaEditor::dropEdit();
}

CurvePoint PointEditor::movePoint(const Curve& curve, int index, AxisPoint by)
{
    points().setPoint(data, getEditedCurve(), index, curve.moved(curve.point(index), by));
    return curve.point(index);
}

void PointEditor::moveSelectedPoints(AxisPoint by)
{
    if (by == AxisPoint{}) return;
    beginHandEdit();
    EditMessage message = beginMessage("set");
    {
        const DataEdit edit(points(), data);
        const FrameAccess frames(points(), data);
        const Curve curve = getEdited(frames);
        selection.prune(curve.size());
        // The points in front move first, or they would block the others.
        Indices order = selection.indices();
        if (by.along >= 0) std::ranges::reverse(order);
        for (const int index : order) {
            const CurvePoint point = movePoint(curve, index, by);
            message.add({index, point.time, point.value});
        }
    }
    updateSelectionRange();
    refresh(Stale::data);
    message.post();
}

void PointEditor::nudge(AxisPoint by)
{
    if (!selection.empty()) moveSelectedPoints({by.along, limit(by).across});
}

void PointEditor::navigate(Pixel arrow, bool extend)
{
    if (arrow.x != 0 && !selection.empty()) selectNeighbour(arrow.x, extend);
}

bool PointEditor::keyPressed(const juce::KeyPress& key)
{
    if (isDeleteKey(key)) {
        deleteSelection();
        return true;
    }
    const std::optional<Pixel> arrow = getArrow(key);
    if (!arrow) return handleClipboardKey(*this, key, [this] { followLastPoint(); });
    if (key.getModifiers().isCommandDown())
        nudge(getAxes().distance(*arrow * getNudgeStep(key)));
    else
        navigate(*arrow, key.getModifiers().isShiftDown());
    refresh(Stale::dataAndRuler);
    return true;
}

void PointEditor::removePoints(const IndexSelection& doomed)
{
    {
        const DataEdit edit(points(), data);
        for (const FrameRange run : doomed.runsFromLast()) points().removePoints(data, run);
    }
    clearSelection();
    handleTrackChange(TrackChange::everything, true);
}

void PointEditor::deleteSelection()
{
    selection.prune(getNumElements(data));
    if (selection.empty()) return;
    EditMessage message(*this, {"delete"});
    for (const int index : selection.indices() | std::views::reverse) message.add({index});
    removePoints(selection);
    message.post();
}

void PointEditor::removeElements(EditorAtoms atoms)
{
    IndexSelection listed;
    listed.assign(indicesIn(atoms), false, getNumElements(data));
    removePoints(listed);
}

std::optional<int> PointEditor::takeCurve(EditorAtoms& atoms) const
{
    if (!messagesNameCurve()) return getEditedCurve();
    return atoms.empty() ? std::nullopt : indexIn(std::exchange(atoms, atoms.subspan(1))[0]);
}

void PointEditor::editElements(EditorAtoms atoms)
{
    const std::optional<int> curve = takeCurve(atoms);
    const DataEdit edit(points(), data);
    for (; curve && atoms.size() >= 3; atoms = atoms.subspan(3))
        if (const auto index = indexIn(atoms[0]); index && beginsWithNumbers(atoms, 3))
            points().setPoint(data, *curve, *index, {atoms[1].number(), atoms[2].number()});
}

void PointEditor::addElements(EditorAtoms atoms)
{
    const std::optional<int> curve = takeCurve(atoms);
    const DataEdit edit(points(), data);
    for (; curve && atoms.size() >= 2; atoms = atoms.subspan(2)) {
        if (!atoms[0].isNumber() || !atoms[1].isNumber()) continue;
        const CurvePoint point{atoms[0].number(), atoms[1].number()};
        if (const std::optional<int> index = points().insertPoint(data, *curve, point))
            pointAdded(*index, point);
    }
}

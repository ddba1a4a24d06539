// The names of the shapes, and the hooks of continuous editing.

#include "editors/views/curves/breakPointEditor.h"

namespace {

struct ShapeName
{
    const char* name;
    CurveShape shape;
    std::optional<bool> showsPoints = {}; // if given, it holds until another name gives one
};

// Where a shape has two names, the first is the one that is answered.
constexpr ShapeName shapeNames[] = {
    {"bpf", CurveShape::lines},           {"lines", CurveShape::lines, false},
    {"steps", CurveShape::steps},         {"fixedsteps", CurveShape::fixedSteps},
    {"envelope", CurveShape::envelope},   {"envelopebpf", CurveShape::envelope, true},
    {"linesteps", CurveShape::lineSteps}, {"peaks", CurveShape::peaks},
    {"zeropeaks", CurveShape::zeroPeaks},
};

}

void BreakPointEditor::setDefaultAttributes()
{
    PointEditor::setDefaultAttributes();
    shape = CurveShape::lines;
}

void BreakPointEditor::copyLook(const WexaEditor& from)
{
    PointEditor::copyLook(from);
    shape = static_cast<const BreakPointEditor&>(from).shape;
}

bool BreakPointEditor::setDisplayMode(const String& name)
{
    PointEditor::setDisplayMode(name);
    const ShapeName* row = std::ranges::find(shapeNames, name, &ShapeName::name);
    if (row == std::end(shapeNames)) return false;
    style.showPoints = row->showsPoints.value_or(style.showPoints);
    refresh(Stale::data);
    return std::exchange(shape, row->shape) != row->shape;
}

juce::String BreakPointEditor::getDisplayModeName() const
{
    return std::ranges::find(shapeNames, shape, &ShapeName::shape)->name;
}

CurveLook BreakPointEditor::getLook() const
{
    CurveLook look;
    look.shape = shape;
    look.selection = getSelectionColour();
    look.background = colours.background;
    look.thickness = std::min(style.thickness, getAxes().length + getAxes().breadth + 1);
    look.pointDiameter = style.pointDiameter;
    look.showPoints = style.showPoints;
    return look;
}

void BreakPointEditor::toolDrawAt(Pixel pixel, bool extend)
{
    dragged = AxisPoint{};
    PointEditor::toolDrawAt(pixel, extend);
}

void BreakPointEditor::toolEditAt(const MouseDrag& drag)
{
    dragged = AxisPoint{};
    if (timesAreFixed()) return setStepAt(drag.press, drag.shift);
    toolSelectAt(drag);
    if (!isDragging()) dragged.reset();
    gestures.dragging = false;
}

void BreakPointEditor::setStepAt(Pixel pixel, bool add)
{
    beginHandEdit();
    if (!add) clearSelection();
    EditMessage message = beginMessage("set");
    {
        const DataEdit edit(points(), data);
        const FrameAccess frames(points(), data);
        const Curve curve = getEdited(frames);
        const CurvePoint pressed = curve.pointAt(getAxes().fromXY(pixel));
        if (curve.size() > 0) selection.add(frames.firstAfter(pressed.time) - 1);
        selection.prune(curve.size());
        band.range = {pressed.time, pressed.time};
        for (const int index : selection) {
            points().setPoint(data, getEditedCurve(), index, {curve.time(index), pressed.value});
            message.add({index, curve.time(index), pressed.value});
        }
    }
    refresh(Stale::data);
    message.post();
}

void BreakPointEditor::toolDragAt(const MouseDrag& drag)
{
    gestures.dragging = false;
    if (!dragged || selection.empty()) return;
    const AxisPoint distance = getAxes().distance(drag.distance);
    const AxisPoint wanted = constrain(distance - *dragged, drag);
    const AxisPoint allowed = limit(wanted);
    dragged = distance - (wanted - allowed); // a part that had no room is caught up on later
    if (allowed == AxisPoint{}) return;
    moveSelectedPoints(allowed);
    followSelectedEnds();
}

void BreakPointEditor::endDragging()
{
    dragged.reset();
    PointEditor::endDragging();
}

std::vector<WexaEditor::Element> BreakPointEditor::getHeldElements() const
{
    if (!dragged || selection.empty()) return PointEditor::getHeldElements();
    return {{data, selection.last()}};
}

void BreakPointEditor::dropEdit()
{
    if (dragged) clearSelection();
    dragged.reset();
    PointEditor::dropEdit();
}

// The modes of the spline view, its samples, and the editing of control points.

#include "editors/views/curves/splineEditor.h"

#include "editors/framework/properties/text.h"

namespace {

// Each name stands for two switches, which are the two bits of its index in the list.
const juce::StringArray displayModes{"spline", "envelope", "splinerect", "enveloperect"};
const juce::StringArray interpolations{"quadratic", "cubic", "quadraticlocked", "cubiclocked"};

constexpr int mostNumbersInAnswer = 2045; // a patch gets 2048 atoms at most, with the names in front

bool setSwitches(const juce::StringArray& names, const juce::String& name, bool& low, bool& high)
{
    const int place = names.indexOf(name);
    if (place < 0 || place == low + 2 * high) return false;
    low = place % 2;
    high = place / 2;
    return true;
}

bool isNear(const Axes& axes, AxisPoint p, juce::Point<int> pixel, int reach)
{
    if (!isFiniteValue(p.along) || !isFiniteValue(p.across)) return false;
    const juce::Point<int> miss = axes.pixel(p) - pixel;
    return std::abs(miss.x) <= reach && std::abs(miss.y) <= reach;
}

ControlPoint opposite(ControlPoint which)
{
    return which == ControlPoint::first ? ControlPoint::second : ControlPoint::first;
}

/** 1 for the control point behind its point in time, -1 for the one before it. */
int sideOf(ControlPoint which)
{
    return which == ControlPoint::first ? 1 : -1;
}

}

std::unique_ptr<WexaEditor> createSplineEditor(const ViewBinding& binding)
{
    return std::make_unique<SplineEditor>(binding);
}

SplineEditor::SplineEditor(const ViewBinding& binding) : PointEditor(binding)
{
    updateDomainFromData(true);
    updateBoundsFromDataWith(true, 1);
}

void SplineEditor::setDefaultAttributes()
{
    PointEditor::setDefaultAttributes();
    filled = squareHandles = cubic = locked = false;
}

juce::StringArray SplineEditor::getOwnAttributes() const
{
    StringArray modified = PointEditor::getOwnAttributes();
    if (cubic || locked) modified.add(attributeItem(*this, "mode"));
    return modified;
}

void SplineEditor::copyLook(const WexaEditor& from)
{
    PointEditor::copyLook(from);
    setDisplayMode(from.getDisplayModeName());
    setInterpolationMode(from.getInterpolationModeName());
}

bool SplineEditor::setDisplayMode(const String& name)
{
    PointEditor::setDisplayMode(name);
    return setSwitches(displayModes, name, filled, squareHandles);
}

juce::String SplineEditor::getDisplayModeName() const
{
    return displayModes[filled + 2 * squareHandles];
}

bool SplineEditor::setInterpolationMode(const String& name)
{
    return setSwitches(interpolations, name, cubic, locked);
}

juce::String SplineEditor::getInterpolationModeName() const
{
    return interpolations[cubic + 2 * locked];
}

Spline SplineEditor::getSpline(const FrameData& frames) const
{
    return {getEdited(frames), splines(), getEditedCurve(), cubic};
}

void SplineEditor::setControl(Handle handle, CurvePoint point) const
{
    splines().setControlPoint(data, getEditedCurve(), handle.index, handle.which, point);
}

std::vector<float> SplineEditor::getSplineCurveRange(int count, bool withTimes)
{
    const FrameAccess frames(points(), data);
    if (getEdited(frames).size() < 1) return {};
    return getSplineHandleRange(count, withTimes, {frames.time(0), frames.time(frames.numFrames - 1)});
}

std::vector<float> SplineEditor::getSplineHandleRange(int count, bool withTimes, ValueRange times)
{
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    count = spline.curve.size() < 1 ? 0 : std::min(count, mostNumbersInAnswer / (withTimes ? 2 : 1));
    std::vector<float> samples;
    for (int k = 0; k < count; ++k) {
        const double time = std::lerp(times.lower, times.upper, double(k) / std::max(count - 1, 1));
        if (withTimes) samples.push_back(float(time));
        samples.push_back(float(spline.valueAt(time)));
    }
    return samples;
}

std::optional<int> SplineEditor::findPointAt(const FrameData& frames, Pixel pixel) const
{
    const Curve curve = getEdited(frames);
    const int reach = isCrowded(curve) ? 1 : saturatedInt(style.pointDiameter);
    const FrameRange visible = curve.visible();
    for (int i = visible.end() - 1; i >= visible.first; --i)
        if (isNear(curve.plot.axes, curve.at(i), pixel, reach)) return i;
    return std::nullopt;
}

std::optional<SplineEditor::Handle> SplineEditor::findHandleAt(const FrameData& frames, Pixel pixel) const
{
    const Spline spline = getSpline(frames);
    const FrameRange visible = spline.curve.isPacked() ? FrameRange{} : spline.curve.visible();
    for (const ControlPoint which : {ControlPoint::first, ControlPoint::second})
        for (int i = visible.end() - 1; i >= visible.first; --i)
            if (spline.isInUse(i, which) && isNear(spline.curve.plot.axes, *spline.knot(i).control(which),
                                                   pixel, saturatedInt(style.pointDiameter)))
                return Handle{i, which};
    return std::nullopt;
}

void SplineEditor::clearSelection()
{
    PointEditor::clearSelection();
    if (std::exchange(grabbed, std::nullopt)) markStale(Stale::data);
}

void SplineEditor::deleteSelection()
{
    if (grabbed && selection.empty()) selection.assign({grabbed->index}, false, getNumElements(data));
    PointEditor::deleteSelection();
}

void SplineEditor::dropEdit()
{
    PointEditor::dropEdit();
    if (std::exchange(grabbed, std::nullopt)) refresh(Stale::data);
}

bool SplineEditor::toolHitTest(Pixel pixel)
{
    return findHandleAt(FrameAccess(points(), data), pixel) || PointEditor::toolHitTest(pixel);
}

void SplineEditor::toolSelectAt(const MouseDrag& drag)
{
    const std::optional<Handle> handle = findHandleAt(FrameAccess(points(), data), drag.press);
    if (handle || grabbed) clearSelection();
    if (!handle) return PointEditor::toolSelectAt(drag);
    grabbed = handle;
    beginDrag(-1);
    refresh(Stale::data);
}

void SplineEditor::toolDrawAt(Pixel pixel, bool extend)
{
    if (grabbed) clearSelection();
    PointEditor::toolDrawAt(pixel, extend);
}

void SplineEditor::dragSelectionTo(const MouseDrag& drag)
{
    if (!grabbed) return PointEditor::dragSelectionTo(drag);
    dragOffset = getAxes().distance(drag.distance);
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    const auto [index, which] = *grabbed;
    if (!locked || !spline.isInUse(index, which)) return;
    const double start = spline.knot(index).control(which)->along;
    const PixelRange room = between(spline.curve.along(index), spline.curve.along(index + sideOf(which)));
    dragOffset.along = std::trunc(room.clamp(start + dragOffset.along) - start);
}

void SplineEditor::endDragging()
{
    if (grabbed && dragOffset != AxisPoint{}) {
        moveHandle();
        grabbed.reset();
        dragOffset = {};
        refresh(Stale::data);
    }
    PointEditor::endDragging();
}

void SplineEditor::moveHandle()
{
    const DataEdit edit(points(), data);
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    const auto [index, which] = *grabbed;
    if (!spline.isInUse(index, which)) return;
    const CurvePoint moved = spline.curve.moved(*spline.control(index, which), dragOffset);
    const CurvePoint centre = spline.curve.point(index);
    setControl(*grabbed, moved);
    if (isMirrored())
        setControl({index, opposite(which)}, {2 * centre.time - moved.time, 2 * centre.value - moved.value});
}

Knot SplineEditor::getDraggedKnot(const Spline& spline, int index) const
{
    Knot knot = spline.knot(index);
    if (grabbed && grabbed->index == index && spline.isInUse(index, grabbed->which)) {
        const AxisPoint moved = *knot.control(grabbed->which) + dragOffset;
        knot.control(grabbed->which) = moved;
        if (auto& other = knot.control(opposite(grabbed->which)); other && isMirrored())
            other = knot.point - (moved - knot.point);
    } else if (selection.contains(index)) {
        knot.point = knot.point + dragOffset;
        for (std::optional<AxisPoint>* control : {&knot.first, &knot.second})
            if (*control && isMirrored()) *control = **control + dragOffset;
    }
    return knot;
}

/** Mirrored control points go as far as their point, which may be stopped by its neighbour. */
CurvePoint SplineEditor::movePoint(const Curve& curve, int index, AxisPoint by)
{
    const CurvePoint before = curve.point(index), after = PointEditor::movePoint(curve, index, by);
    for (const ControlPoint which : {ControlPoint::first, ControlPoint::second})
        if (const auto control = getSpline(curve.frames).control(index, which); control && isMirrored())
            setControl({index, which}, {control->time + after.time - before.time,
                                        control->value + after.value - before.value});
    return after;
}

/** The times of control points stand in columns, so they don't move with the time tags of their frames. */
void SplineEditor::framesMoved(FrameRange moved, double ms)
{
    if (ms == 0) return;
    const DataEdit edit(points(), data);
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    moved = frames.clip(moved);
    for (int i = moved.first; i < moved.end(); ++i)
        for (const ControlPoint which : {ControlPoint::first, ControlPoint::second})
            if (const auto control = spline.control(i, which))
                setControl({i, which}, {control->time + ms, control->value});
}

void SplineEditor::pointAdded(int index, CurvePoint point)
{
    setControl({index, ControlPoint::first}, point);
    setControl({index, ControlPoint::second}, point);
}

/** The new point gets level control points, halfway to its nearer neighbour, and those of the neighbours make room. */
void SplineEditor::pointDrawn(int index)
{
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    const Curve& curve = spline.curve;
    const CurvePoint point = curve.point(index);
    const auto halfWayTo = [&](int i) {
        return curve.has(i) ? std::abs(curve.time(i) - point.time) / 2 : HUGE_VAL;
    };
    const double reach = curve.size() < 2 ? 0 : std::min(halfWayTo(index - 1), halfWayTo(index + 1));
    const auto setTime = [&](Handle handle, double time) {
        if (const auto control = spline.control(handle.index, handle.which))
            setControl(handle, {time, control->value});
    };

    for (const ControlPoint outer : {ControlPoint::first, ControlPoint::second}) {
        const int side = sideOf(outer), neighbour = index + side;
        setControl({index, outer}, {point.time + side * reach, point.value});
        if (!curve.has(neighbour)) continue;
        const double time = curve.time(neighbour), half = halfWayTo(neighbour);
        const std::optional<CurvePoint> far = spline.control(neighbour, outer);
        if (!curve.has(neighbour + side)) {
            setTime({neighbour, opposite(outer)}, point.time + side * reach);
        } else if (far && side * (far->time - time) > half) {
            setTime({neighbour, ControlPoint::first}, time + half);
            setTime({neighbour, ControlPoint::second}, time - half);
        }
    }
}

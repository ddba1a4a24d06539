// The picture of a spline and the previews of its drags. Where there are more points than pixels, no segment is wide
// enough to bend, and it is drawn as any other curve.

#include "editors/framework/drawing/colours.h"
#include "editors/views/curves/marks.h"
#include "editors/views/curves/shapes.h"
#include "editors/views/curves/splineEditor.h"

namespace {

constexpr double squareHandleSize = 7, circleHandleSize = 5;

/** A value that can't be drawn is put in the middle of a filled quadratic curve; other curves have a gap there. */
Knot knotInSight(const Spline& spline, int index)
{
    Knot knot = spline.knot(index);
    if (!spline.cubic && !isFiniteValue(spline.curve.value(index)))
        knot.point.across = spline.curve.plot.axes.breadth / 2;
    return knot;
}

void flatten(const Spline& spline, FrameRange points, const std::function<Knot(int)>& knotOf,
             const std::function<void(AxisPoint, AxisPoint)>& take)
{
    for (int i = std::max(points.first, 0); i + 1 < std::min(points.end(), spline.curve.size()); ++i)
        Bezier::between(knotOf(i), knotOf(i + 1), spline.cubic).flatten(spline.curve.plot.axes, take);
}

}

void SplineEditor::drawRangeRuler(Graphics& g)
{
    if (isEmpty()) return fillRuler(g, *this);
    drawValueRuler(g, *this, ValueTicks::fromBelow);
}

void SplineEditor::drawBackground(Graphics& g)
{
    PointEditor::drawBackground(g);
    drawValueLines(g, ValueTicks::fromBelow);
}

void SplineEditor::drawInDisplayMode(Graphics& g, WexaData of)
{
    const FrameAccess frames(points(), of);
    const Spline spline = getSpline(frames);
    const Curve& curve = spline.curve;
    g.setColour(faintContrast(colours.background));
    curve.plot.axes.lineAlong(g, curve.zero());

    CurveLook look;
    look.shape = filled ? CurveShape::envelope : CurveShape::lines;
    look.line = getBufferColour(colours.foreground, of);
    look.fill = getBufferColour(colours.envelope.colour, of);
    if (curve.isPacked()) return drawCurve(g, curve, look, getSelectionIn(of));

    const FrameRange visible = curve.visible();
    const bool crowded = isCrowded(curve);
    if (filled) fillArea(g, spline, look.fill);
    for (int i = visible.first; i < visible.end(); ++i) {
        const bool isFaint = filled && !cubic && !curve.has(i + 1);
        g.setColour(isFaint ? look.line.withAlpha(0.8f) : look.line);
        if (!crowded || isFaint)
            drawMarker(g, curve.plot.axes, curve.at(i), style.pointDiameter, getSelectionIn(of).contains(i));
        g.setColour(look.line.withMultipliedAlpha(0.5f));
        drawHandles(g, spline, i, spline.knot(i));
    }
    g.setColour(look.line);
    drawSegments(g, spline, visible, [&](int i) { return filled ? knotInSight(spline, i) : spline.knot(i); });
}

void SplineEditor::fillArea(Graphics& g, const Spline& spline, Colour colour) const
{
    AreaBelow area(spline.curve.plot.axes, spline.curve.band.upper);
    flatten(
        spline, spline.curve.visible(), [&](int i) { return knotInSight(spline, i); },
        [&](AxisPoint from, AxisPoint to) { area.add(from, to); });
    g.setColour(colour);
    area.fill(g);
}

void SplineEditor::drawSegments(Graphics& g, const Spline& spline, FrameRange range,
                                const std::function<Knot(int)>& knotOf) const
{
    const Axes& axes = spline.curve.plot.axes;
    juce::Path path;
    std::optional<AxisPoint> end;
    flatten(spline, range, knotOf, [&](AxisPoint from, AxisPoint to) {
        if (!axes.clip(from, to)) return;
        if (std::exchange(end, to) != from) path.startNewSubPath(axes.toXY(from).toFloat());
        path.lineTo(axes.toXY(to).toFloat());
    });
    g.strokePath(path, juce::PathStrokeType(1));
}

void SplineEditor::drawHandles(Graphics& g, const Spline& spline, int index, Knot knot) const
{
    const Axes& axes = spline.curve.plot.axes;
    for (const ControlPoint which : {ControlPoint::first, ControlPoint::second}) {
        if (!spline.isInUse(index, which)) continue;
        const AxisPoint control = *knot.control(which);
        axes.line(g, knot.point, control);
        if (!isFiniteValue(control.along) || !isFiniteValue(control.across)) continue;
        const AxisPoint place = axes.fromXY(axes.pixel(control));
        const bool ringed = grabbed == Handle{index, which};
        if (!squareHandles) {
            drawMarker(g, axes, place, circleHandleSize, ringed);
        } else if (const auto box = markerBox(axes, place, squareHandleSize); !box.isEmpty()) {
            g.fillRect(box);
            if (ringed) g.drawRect(box.expanded(2));
        }
    }
}

bool SplineEditor::drawGesture(Graphics& g)
{
    if (!grabbed) return PointEditor::drawGesture(g);
    const FrameAccess frames(points(), data);
    const Spline spline = getSpline(frames);
    const auto [index, which] = *grabbed;
    if (!spline.isInUse(index, which)) return true;
    const FrameRange around =
        isMirrored() ? FrameRange{index - 1, 3} : FrameRange{index - (which == ControlPoint::second), 2};
    drawSegments(g, spline, around, [&](int i) { return getDraggedKnot(spline, i); });
    drawHandles(g, spline, index, getDraggedKnot(spline, index));
    return true;
}

void SplineEditor::drawDragPreview(Graphics& g, const FrameData& frames) const
{
    const Spline spline = getSpline(frames);
    const Curve& curve = spline.curve;
    if (curve.isPacked()) return drawDraggedPoints(g, curve, {}, selection, dragOffset);

    const FrameRange reach =
        curve.around({-std::abs(dragOffset.along), curve.plot.axes.length + std::abs(dragOffset.along)});
    const auto knotOf = [&](int i) { return getDraggedKnot(spline, i); };
    for (const int i : selection) {
        if (i < reach.first || i >= reach.end()) continue;
        drawMarker(g, curve.plot.axes, knotOf(i).point, style.pointDiameter, true);
        drawHandles(g, spline, i, knotOf(i));
        drawSegments(g, spline, selection.contains(i - 1) ? FrameRange{i, 2} : FrameRange{i - 1, 3}, knotOf);
    }
}

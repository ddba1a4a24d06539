// The break-point view, "bpf": one column of a time-tagged track as a curve through points.

#include "editors/framework/drawing/colours.h"
#include "editors/views/curves/breakPointEditor.h"

namespace {

class BpfEditor : public BreakPointEditor
{
public:
    explicit BpfEditor(const ViewBinding& binding) : BreakPointEditor(binding)
    {
        colours.selectionAlpha = 0.7f;
        deriveColours();
        updateDomainFromData(true);
        updateBoundsFromDataWith(true, 1);
    }

    void drawRangeRuler(Graphics& g) override { drawValueRuler(g, *this, ValueTicks::fromBelow); }

    void drawBackground(Graphics& g) override
    {
        BreakPointEditor::drawBackground(g);
        drawValueLines(g, ValueTicks::fromBelow);
    }

    void drawInDisplayMode(Graphics& g, WexaData of) override
    {
        const FrameAccess frames(points(), of);
        const Curve curve = getEdited(frames);
        g.setColour(faintContrast(colours.background));
        curve.plot.axes.lineAlong(g, curve.zero());

        CurveLook look = getLook();
        look.line = getBufferColour(
            shape == CurveShape::envelope ? colours.foreground.withAlpha(0.8f) : colours.foreground, of);
        look.fill = getBufferColour(colours.envelope.colour, of);
        drawCurve(g, curve, look, getSelectionIn(of));
    }

    void selectInLasso(const juce::Path& lasso, bool extend) override
    {
        if (!extend) selection.clear();
        const FrameAccess frames(points(), data);
        const Curve curve = getEdited(frames);
        const Axes& axes = curve.plot.axes;
        const juce::Rectangle<float> box = lasso.getBounds();
        const FrameRange near =
            curve.around({axes.fromXY(box.getTopLeft()).along, axes.fromXY(box.getBottomRight()).along + 1});
        for (int i = near.first; i < near.end(); ++i)
            if (isFiniteValue(curve.value(i)) && lasso.contains(axes.pixel(curve.at(i)).toFloat()))
                selection.add(i);
        updateSelectionRange();
    }

private:
    bool messagesNameCurve() const override { return isOpenedColumn(*this); }

    std::optional<int> findPointAt(const FrameData& frames, Pixel pixel) const override
    {
        const auto hits = findPointsAt(getEdited(frames), shape, pixel);
        return hits ? std::optional(hits->upper) : std::nullopt;
    }

    void drawDragPreview(Graphics& g, const FrameData& frames) const override
    {
        drawDraggedPoints(g, getEdited(frames), getLook(), selection, dragOffset);
    }

    /** The first point keeps its time. The others stay behind it, and between the neighbours of the selection. */
    CurvePoint movePoint(const Curve& curve, int index, AxisPoint by) override
    {
        const auto timeOr = [&](int i, double none) {
            return curve.has(i) && isFiniteValue(curve.time(i)) ? curve.time(i) : none;
        };
        const ValueRange allowed{timeOr(std::max(selection.first() - 1, 0), -HUGE_VAL),
                                 timeOr(selection.last() + 1, HUGE_VAL)};
        if (index == 0) by.along = 0;
        CurvePoint point = curve.moved(curve.point(index), by);
        if (by.along != 0) point.time = allowed.clamp(point.time);
        points().setPoint(data, getEditedCurve(), index, point);
        return curve.point(index);
    }
};

}

std::unique_ptr<WexaEditor> createBpfEditor(const ViewBinding& binding)
{
    return std::make_unique<BpfEditor>(binding);
}

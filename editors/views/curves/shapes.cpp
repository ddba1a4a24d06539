// Drawing curves in their shapes. All shapes share one walk over the visible points, and differ in what they
// draw of a single point and of a crowd.
//
// A crowd is a run of points in one pixel column: more than 21, or any two where the whole view is packed. It is drawn
// as one line over its values, so the work for JUCE is bounded by the pixels whatever the number of points.

#include "editors/views/curves/shapes.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/interfaces/statistics.h"
#include "editors/views/curves/marks.h"

namespace {

constexpr int longestRunOfSingles = 21;
constexpr float haloAlpha = 0.1f;

PixelRange grown(PixelRange range, double by)
{
    return {range.lower - by, range.upper + by};
}

void fillRounded(juce::Graphics& g, const Axes& axes, PixelRange along, PixelRange across)
{
    if (const auto box = axes.rectangle(along, across); !box.isEmpty()) g.fillRoundedRectangle(box, 2);
}

/** Where the points of a curve lie in a look. Values that can't be drawn are given a place too. */
struct Geometry
{
    const Curve& curve;
    const CurveLook& look;
    const Axes& axes = curve.plot.axes;

    double across(double value) const
    {
        const double pixel = curve.plot.value.toPixel(value);
        return look.banded ? std::round(pixel) : pixel;
    }
    double inBand(double pixel) const { return look.banded ? curve.band.clamp(pixel) : pixel; }
    double pinned() const { return axes.vertical ? curve.band.upper - 3 : curve.band.lower + 3; }
    double middle() const { return curve.band.lower + int(curve.band.extent()) / 2; }
    bool isTimed(int i) const { return curve.has(i) && isFiniteValue(curve.time(i)); }
    bool isFinite(int i) const { return isFiniteValue(curve.value(i)); }

    AxisPoint at(int i) const { return {curve.along(i), isFinite(i) ? across(curve.value(i)) : pinned()}; }
    /** The end of a point's bar. */
    double top(int i) const
    {
        if (isFinite(i)) return inBand(across(curve.value(i)));
        const bool isInnerStep = isStepShape(look.shape) && curve.has(i + 1);
        return look.banded || isInnerStep ? middle() : pinned();
    }
    /** The place that bars stand on. */
    double base() const { return look.shape == CurveShape::peaks ? curve.band.upper : inBand(across(0)); }
    PixelRange bar(double end) const
    {
        return look.shape == CurveShape::peaks ? PixelRange{end, base()} : between(end, base());
    }
};

class Painter : Geometry
{
public:
    Painter(juce::Graphics& g, const Curve& curve, const CurveLook& look, const IndexSelection& selection)
        : Geometry{curve, look}, g(g), selection(selection)
    {}

    void draw()
    {
        if (look.shape == CurveShape::envelope) fillEnvelope();
        g.setColour(look.line);
        if (isStepShape(look.shape))
            walk([this](int i) { step(i); }, [this](FrameRange run, bool) { crowdedBars(run); });
        else if (look.shape == CurveShape::peaks || look.shape == CurveShape::zeroPeaks)
            walk([this](int i) { peak(i); }, [this](FrameRange run, bool) { crowdedPeaks(run); });
        else
            walk([this](int i) { segment(i); },
                 [this](FrameRange run, bool joins) { crowdedLine(run, joins); });
    }

private:
    /** The last point of a crowd is also drawn singly, unless the next column joins on. */
    template <typename Single, typename Crowd>
    void walk(Single single, Crowd crowd) const
    {
        for (int first = visible.first; first < visible.end();) {
            const int last = curve.lastInColumn(first, visible.end());
            const FrameRange run{first, last - first + 1};
            if (run.count > (packed ? 1 : longestRunOfSingles)) {
                const bool joins = packed && curve.has(last + 1) &&
                                   curve.along(last + 1) < std::floor(curve.along(last)) + 2;
                crowd(run, joins);
                if (!joins) single(last);
            } else {
                for (int i = first; i <= last; ++i) single(i);
            }
            first = last + 1;
        }
    }

    std::optional<PixelRange> spanOf(FrameRange run) const
    {
        const ValueRange values = curve.valuesOf(run);
        if (values == noValues) return std::nullopt;
        return PixelRange{across(values.upper), across(values.lower)};
    }

    template <typename Draw>
    void inColour(juce::Colour colour, Draw draw) const
    {
        g.setColour(colour);
        draw();
        g.setColour(look.line);
    }

    void label(int i, double along, double baseline) const
    {
        g.setFont(getValueFont());
        axes.text(g, nonFiniteText(curve.value(i)), {along - (curve.value(i) < 0 ? 7 : 5), baseline});
    }

    /**
        The baseline of the text at a value that is pinned to the edge: below the value or, in the vertical
        orientation, on its other side.
    */
    double pinnedBaseline() const
    {
        return pinned() + (axes.vertical ? -2 - look.thickness / 2 : 11 + look.thickness / 2);
    }

    void marker(int i, juce::Colour colour) const
    {
        if (!isFinite(i)) return;
        const bool selected = selection.contains(i);
        const AxisPoint p = look.banded ? AxisPoint{std::trunc(at(i).along), at(i).across} : at(i);
        if (look.showPoints && !tooDense) {
            const double diameter = look.thickness == 1 ? look.pointDiameter
                                                        : std::trunc(look.pointDiameter + look.thickness - 1);
            if (look.glows)
                inColour(halo, [&] { drawMarker(g, axes, p, diameter + (selected ? 6 : 4), false); });
            inColour(colour, [&] { drawMarker(g, axes, p, diameter, selected); });
        } else if (look.thickness > (look.banded ? 3 : 1) && !packed) {
            drawMarker(g, axes, p, look.thickness, false); // rounds the corner of a thick line
        }
    }

    /** Bars end at the edge of their band. The marker of a value beyond it would lie among other curves. */
    void markerOnBar(int i, juce::Colour colour) const
    {
        const bool isInBand = !look.banded || curve.band.contains(across(curve.value(i)));
        if (look.showPoints && isInBand) marker(i, colour);
    }

    void segment(int i) const
    {
        if (!isTimed(i)) return;
        if (!isFinite(i)) label(i, curve.along(i), pinnedBaseline());
        marker(i, look.line);
        if (!isTimed(i + 1)) return;
        constexpr AxisPoint lift{0, 1};
        const float thickness = float(look.thickness);
        if (look.glows)
            inColour(halo, [&] {
                axes.line(g, at(i) - lift, at(i + 1) - lift, thickness + (thickness > 1 ? 4 : 3));
            });
        axes.line(g, at(i), at(i + 1), thickness);
    }

    void crowdedLine(FrameRange run, bool joins) const
    {
        const std::optional<PixelRange> span = spanOf({run.first, run.count + joins});
        if (!span) return;
        const double column = std::floor(curve.along(run.first)),
                     spread = packed ? (look.thickness - 1) / 2.0 : 0;
        const PixelRange rows{std::floor(span->lower),
                              std::max(std::floor(span->upper), std::floor(span->lower) + 1)};
        axes.fill(g, grown({column, column + 1}, spread), grown(rows, spread));
    }

    void fillEnvelope() const
    {
        AreaBelow area(axes, curve.band.upper);
        const auto single = [&](int i) {
            if (isTimed(i) && isTimed(i + 1)) area.add(at(i), at(i + 1));
        };
        bool followsCrowd = false;
        g.setColour(look.fill);
        walk(single, [&](FrameRange run, bool joins) {
            const int next = run.end();
            const bool meetsCrowd = joins && curve.lastInColumn(next, visible.end()) > next;
            if (joins && !meetsCrowd) single(next - 1);
            const bool isBetweenCrowds = std::exchange(followsCrowd, meetsCrowd) && meetsCrowd;
            const std::optional<PixelRange> span = spanOf(run);
            if (!span) return;
            const double column = std::floor(curve.along(run.first));
            // The area beside a crowded column overlaps it. When both are added to one path, nothing is
            // filled twice.
            if (isBetweenCrowds)
                axes.lineAcross(g, column, {span->lower, curve.band.upper});
            else
                area.add({column, span->lower}, {column + 1, span->lower});
        });
        area.fill(g);
    }

    void step(int i) const
    {
        const bool isLast = !curve.has(i + 1);
        if (!isTimed(i) || (!isLast && !isTimed(i + 1))) return;
        const double start = curve.along(i);
        const PixelRange along{start, isLast ? std::max<double>(axes.length, start + 1) : curve.along(i + 1)};
        PixelRange rows = bar(top(i));
        if (isLast && look.shape != CurveShape::lineSteps && rows.extent() == 0) rows.upper += 1;
        if (!isFinite(i)) label(i, start + 6, top(i) == middle() ? middle() - 2 : pinnedBaseline());
        if (along.extent() <= 1 && !isLast) return axes.lineAcross(g, start, rows);

        const bool selected = selection.contains(i);
        if (look.shape == CurveShape::lineSteps) {
            inColour(look.line.withAlpha(0.02f), [&] { axes.fill(g, along, rows); });
            axes.lineAcross(g, start, rows);
        } else {
            if (look.glows && !selected && !isLast && curve.value(i) > 0)
                inColour(halo, [&] { axes.fill(g, along, {rows.lower - 2, rows.upper}); });
            axes.fill(g, along, rows);
        }
        if (selected)
            inColour(look.selection.withAlpha(0.2f),
                     [&] { fillRounded(g, axes, grown(along, 1), grown(rows, 1)); });
        if (!isLast) markerOnBar(i, look.shape == CurveShape::lineSteps ? look.line : contrast);
    }

    void peak(int i) const
    {
        if (!isTimed(i)) return;
        if (!isFinite(i)) label(i, curve.along(i), look.banded ? middle() - 2 : pinnedBaseline());
        axes.lineAcross(g, curve.along(i), bar(top(i)));
        markerOnBar(i, look.line);
        if (selection.contains(i)) highlightPeak(curve.along(i), bar(top(i)));
    }

    void highlightPeak(double along, PixelRange rows) const
    {
        const double start = std::trunc(along - 2);
        inColour(look.selection.withAlpha(0.4f), [&] {
            fillRounded(g, axes, {start, start + 5}, grown(rows, 1));
        });
    }

    PixelRange crowdedBars(FrameRange run) const
    {
        const std::optional<PixelRange> span = spanOf(run);
        if (!span) return {};
        const PixelRange rows = bar(inBand(span->lower)).joined(bar(inBand(span->upper)));
        axes.lineAcross(g, curve.along(run.first), rows);
        return rows;
    }

    void crowdedPeaks(FrameRange run) const
    {
        const PixelRange rows = crowdedBars(run);
        const auto selected = std::ranges::lower_bound(selection, run.first);
        if (selected != selection.end() && *selected < run.end()) highlightPeak(curve.along(run.first), rows);
    }

    juce::Graphics& g;
    const IndexSelection& selection;
    const FrameRange visible = curve.visible();
    const bool packed = curve.isPacked();
    const bool tooDense = isTooDenseForPoints(curve);
    const juce::Colour halo = look.line.withAlpha(haloAlpha);
    const juce::Colour contrast =
        isStepShape(look.shape) ? juce::Colour::contrasting(look.line, look.background) : look.line;
};

class DragPreview : Geometry
{
public:
    DragPreview(juce::Graphics& g, const Curve& curve, const CurveLook& look, const IndexSelection& selection,
                AxisPoint offset)
        : Geometry{curve, look}, g(g), selection(selection), offset(offset)
    {}

    /** Draws the selected points at their new places, and only one of those that share a pixel column. */
    void draw() const
    {
        if (look.shape == CurveShape::lineSteps) g.setOpacity(0.2f);
        const FrameRange reach = curve.around(grown(axes.wholeLength(), std::abs(offset.along)));
        const bool thinOut = curve.isPacked();
        for (auto i = std::ranges::lower_bound(selection, reach.first);
             i != selection.end() && *i < reach.end();) {
            if (isTimed(*i)) point(*i);
            i = std::upper_bound(i, selection.end(), thinOut ? curve.lastInColumn(*i, reach.end()) : *i);
        }
    }

private:
    AxisPoint landing(int i) const
    {
        if (!selection.contains(i)) return at(i);
        return at(i) + AxisPoint{offset.along, isFinite(i) ? offset.across : 0};
    }

    void point(int i) const
    {
        const AxisPoint p = landing(i);
        if (isStepShape(look.shape))
            return axes.fill(g, {p.along, curve.has(i + 1) ? landing(i + 1).along : axes.length},
                             bar(top(i) + offset.across));

        const bool isPeak = look.shape == CurveShape::peaks || look.shape == CurveShape::zeroPeaks;
        if (isPeak) fillRounded(g, axes, {p.along - 1, p.along + 2}, grown(bar(p.across), 1));
        if (look.showPoints && isFinite(i) && (!isPeak || look.banded)) drawMarker(g, axes, p, 5, true);
        if (isPeak) return;
        if (isFinite(i) && isTimed(i - 1) && !selection.contains(i - 1)) axes.line(g, at(i - 1), p);
        if (isTimed(i + 1)) axes.line(g, p, landing(i + 1));
    }

    juce::Graphics& g;
    const IndexSelection& selection;
    const AxisPoint offset;
};

bool holds(PixelRange range, double pixel)
{
    return range.lower <= pixel && pixel < range.upper;
}

bool isHit(const Curve& curve, CurveShape shape, int i, AxisPoint pointer, int reach)
{
    const Axes& axes = curve.plot.axes;
    const AxisPoint p = axes.fromXY(axes.pixel(curve.at(i)));
    const PixelRange fromZero = between(p.across, curve.zero());
    if (isStepShape(shape)) {
        const double end = curve.has(i + 1) ? std::trunc(curve.along(i + 1)) : axes.length;
        const double missing = std::max(2 * reach - fromZero.extent(), 0.0); // a step at 0 has no height
        return holds({p.along, end}, pointer.along) && holds(grown(fromZero, missing / 2), pointer.across);
    }
    const AxisPoint miss = pointer - p;
    if (shape == CurveShape::lines || shape == CurveShape::envelope)
        return std::abs(miss.along) <= reach && std::abs(miss.across) <= reach;
    const PixelRange bar = shape == CurveShape::peaks ? PixelRange{p.across, curve.band.upper} : fromZero;
    return std::abs(miss.along) <= 2 && holds(grown(bar, 2), pointer.across);
}

}

void drawCurve(juce::Graphics& g, const Curve& curve, const CurveLook& look, const IndexSelection& selection)
{
    Painter(g, curve, look, selection).draw();
}

void drawDraggedPoints(juce::Graphics& g, const Curve& curve, const CurveLook& look,
                       const IndexSelection& selection, AxisPoint offset)
{
    DragPreview(g, curve, look, selection, offset).draw();
}

std::optional<Interval<int>> findPointsAt(const Curve& curve, CurveShape shape, juce::Point<int> pixel)
{
    const AxisPoint pointer = curve.plot.axes.fromXY(pixel);
    const int reach = isTooDenseForPoints(curve) ? 1 : 4;
    const FrameRange near = curve.around(grown({pointer.along, pointer.along}, 5));
    std::optional<Interval<int>> hits;
    for (int i = near.first; i < near.end(); ++i)
        if (isFiniteValue(curve.time(i)) && isFiniteValue(curve.value(i)) &&
            isHit(curve, shape, i, pointer, reach))
            hits = {hits ? hits->lower : i, i};
    return hits;
}

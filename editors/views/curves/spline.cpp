// Finding places on a spline, and cutting it into straight pieces. JUCE isn't used for that, because it
// counts in floats: zoomed in, the ends of a segment lie millions of pixels away.

#include "editors/views/curves/spline.h"

#include <numeric>

namespace {

AxisPoint mix(AxisPoint a, AxisPoint b, double share)
{
    return {std::lerp(a.along, b.along, share), std::lerp(a.across, b.across, share)};
}

std::pair<Bezier, Bezier> split(const Bezier& segment, double share)
{
    const auto [a, b, c, d] = segment.points;
    const AxisPoint ab = mix(a, b, share), bc = mix(b, c, share), cd = mix(c, d, share);
    const AxisPoint left = mix(ab, bc, share), right = mix(bc, cd, share), middle = mix(left, right, share);
    return {{{a, ab, left, middle}}, {{middle, right, cd, d}}};
}

bool isStraight(const Bezier& segment)
{
    constexpr double tolerance = 0.2; // pixels
    const auto [a, b, c, d] = segment.points;
    const auto isNear = [](AxisPoint miss) {
        return !(std::abs(miss.along) + std::abs(miss.across) > tolerance);
    };
    return isNear(b - mix(a, d, 1.0 / 3)) && isNear(c - mix(a, d, 2.0 / 3));
}

bool isOutside(const Bezier& segment, double AxisPoint::*axis, int size)
{
    const auto [least, greatest] = std::ranges::minmax(segment.points, {}, axis);
    return greatest.*axis < -1 || least.*axis > size + 1;
}

void flattenPart(const Bezier& segment, const Axes& axes,
                 const std::function<void(AxisPoint, AxisPoint)>& take, int depth)
{
    constexpr int deepest = 40;
    if (depth == deepest || isStraight(segment) || isOutside(segment, &AxisPoint::along, axes.length) ||
        isOutside(segment, &AxisPoint::across, axes.breadth))
        return take(segment.points.front(), segment.points.back());
    const auto [left, right] = split(segment, 0.5);
    flattenPart(left, axes, take, depth + 1);
    flattenPart(right, axes, take, depth + 1);
}

}

Bezier Bezier::between(const Knot& from, const Knot& to, bool cubic)
{
    const AxisPoint leaving = from.first.value_or(from.point);
    if (cubic) return {{from.point, leaving, to.second.value_or(to.point), to.point}};
    return {{from.point, mix(from.point, leaving, 2.0 / 3), mix(to.point, leaving, 2.0 / 3), to.point}};
}

AxisPoint Bezier::at(double share) const
{
    return split(*this, share).second.points.front();
}

double Bezier::acrossAt(double along) const
{
    // Control points can make a segment turn back, so it is walked to the first crossing before that is narrowed down.
    constexpr int strides = 32, halvings = 40;
    ValueRange shares{0, 1.0 / strides};
    while (shares.upper < 1 && at(shares.upper).along < along)
        shares = {shares.upper, shares.upper + 1.0 / strides};
    for (int i = 0; i < halvings; ++i) {
        const double middle = std::midpoint(shares.lower, shares.upper);
        (at(middle).along < along ? shares.lower : shares.upper) = middle;
    }
    return at(shares.upper).across;
}

void Bezier::flatten(const Axes& axes, const std::function<void(AxisPoint, AxisPoint)>& take) const
{
    const auto isFinite = [](AxisPoint p) { return isFiniteValue(p.along) && isFiniteValue(p.across); };
    if (std::ranges::all_of(points, isFinite)) flattenPart(*this, axes, take, 0);
}

Knot Spline::knot(int index) const
{
    Knot knot{curve.at(index), {}, {}};
    for (const ControlPoint which : {ControlPoint::first, ControlPoint::second})
        if (const std::optional<CurvePoint> point = control(index, which))
            knot.control(which) = curve.at(*point);
    return knot;
}

bool Spline::isInUse(int index, ControlPoint which) const
{
    const bool hasSegment = which == ControlPoint::first ? curve.has(index + 1) : cubic && index > 0;
    return hasSegment && control(index, which);
}

double Spline::valueAt(double time) const
{
    const int next = curve.size() > 0 ? curve.frames.firstAtOrAfter(time) : 0;
    if (!curve.has(next)) return 0;
    if (curve.time(next) == time) return curve.value(next);
    if (next == 0) return 0;
    Spline inData = *this;
    inData.curve.plot = {}; // whose scales change nothing
    return Bezier::between(inData.knot(next - 1), inData.knot(next), cubic).acrossAt(time);
}

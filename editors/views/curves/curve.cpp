// The searches of a curve.

#include "editors/views/curves/curve.h"

#include "editors/framework/drawing/visibleRange.h"
#include "editors/framework/interfaces/statistics.h"

CurvePoint Curve::moved(CurvePoint p, AxisPoint by) const
{
    const CurvePoint there = pointAt(at(p) + by);
    return {by.along == 0 ? p.time : there.time, by.across == 0 ? p.value : there.value};
}

FrameRange Curve::around(PixelRange pixels) const
{
    const ValueRange times{plot.domain.toValue(pixels.lower), plot.domain.toValue(pixels.upper)};
    return getVisibleRange(size(), times, [this](int i) { return time(i); });
}

int Curve::lastInColumn(int i, int end) const
{
    const double nextColumn = std::floor(along(i)) + 1;
    const auto inColumn = [&](int k) { return along(k) < nextColumn; };
    if (i + 1 >= end || !inColumn(i + 1)) return i;
    const auto rest = std::views::iota(i + 1, end);
    return i + int(std::ranges::partition_point(rest, inColumn) - rest.begin());
}

ValueRange Curve::valuesOf(FrameRange points) const
{
    if (element < 0) return points.count > 0 ? ValueRange{} : noValues;
    float least = float(noValues.lower), greatest = float(noValues.upper);
    const std::ptrdiff_t stride = frames.stride();
    frames.forEachRun(points, [&](FrameRange run) {
        const float* values = frames.frame(run.first) + element;
        for (int i = 0; i < run.count; ++i) {
            const float x = values[i * stride];
            if (!std::isfinite(x)) continue;
            least = std::min(least, x);
            greatest = std::max(greatest, x);
        }
    });
    return {least, greatest};
}

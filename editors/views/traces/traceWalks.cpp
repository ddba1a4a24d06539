// Walking over the frames in sight. Segments are drawn from each frame to the next, so a trace that is in one
// frame only is not seen.

#include "editors/views/traces/traceWalks.h"

#include "editors/framework/drawing/visibleRange.h"

namespace {

class SegmentWalk
{
public:
    SegmentWalk(TracePen& pen, const TraceFrames& frames) : pen(pen), frames(frames) {}

    void drawFrame(int frame, PixelRange along)
    {
        list(frame);
        forEachSharedTrace(here, next, [&](TraceRow from, TraceRow to) {
            pen.drawSegment(frames, along, frames.point(frame, from.row), frames.point(frame + 1, to.row));
        });
    }

    /** Draws one segment, in its mean colour, for each trace that lasts from a frame to a much later one. */
    void drawBridges(int first, int last, PixelRange along)
    {
        list(first);
        bridges.clear();
        forEachSharedTrace(here, next, [&](TraceRow from, TraceRow) {
            bridges.push_back({from.trace, frames.point(first, from.row)});
        });
        if (frames.columns.colour >= 0)
            for (int frame = first + 1; frame < last; ++frame) sumColours(frame);
        list(last - 1);
        forEachSharedTrace(bridges, next, [&](Bridge& bridge, TraceRow to) {
            bridge.start.colour = bridge.colourSum / std::max(bridge.numColours, 1);
            pen.drawSegment(frames, along, bridge.start, frames.point(last, to.row));
        });
    }

private:
    struct Bridge
    {
        int trace;
        TracePoint start;
        double colourSum = 0;
        int numColours = 0;
    };

    /** Lists the traces of a frame and of the one behind it. */
    void list(int frame)
    {
        if (frame == listed) return;
        if (listed && frame == *listed + 1)
            here.swap(next);
        else
            frames.listTraces(frame, here);
        frames.listTraces(frame + 1, next);
        listed = frame;
    }

    void sumColours(int frame)
    {
        list(frame);
        forEachSharedTrace(bridges, here, [&](Bridge& bridge, TraceRow passed) {
            bridge.colourSum += frames.point(frame, passed.row).colour;
            ++bridge.numColours;
        });
    }

    TracePen& pen;
    const TraceFrames& frames;
    std::optional<int> listed;
    TraceRows here, next;
    std::vector<Bridge> bridges;
};

std::optional<TraceSummary> summarise(const TraceFrames& frames, int row, FrameRange range)
{
    TraceSummary summary;
    int count = 0;
    for (int frame = range.first; frame < range.end(); ++frame) {
        if (frames.numRows(frame) <= row) continue;
        const auto [value, colour, thickness] = frames.point(frame, row);
        summary.covered =
            summary.covered.joined({value, value}).joined({value - thickness / 2, value + thickness / 2});
        summary.meanValue += value;
        summary.meanColour += colour;
        ++count;
    }
    if (count == 0) return std::nullopt;
    summary.meanValue /= count;
    summary.meanColour /= count;
    return summary;
}

/** Draws one column of a trace for each pixel. Every frame is in exactly one column. */
void drawColumns(TracePen& pen, const TraceFrames& frames, int row, Scale scale, int length)
{
    const auto firstFrameOf = [&](int pixel) { return saturatedInt(std::ceil(scale.toValue(pixel))); };
    const auto columnAt = [&](int pixel) {
        return summarise(frames, row,
                         frames.clip({firstFrameOf(pixel), firstFrameOf(pixel + 1) - firstFrameOf(pixel)}));
    };
    std::optional<TraceSummary> next = columnAt(0);
    for (int pixel = 0; pixel < length; ++pixel)
        if (const auto here = std::exchange(next, columnAt(pixel + 1)))
            pen.drawColumn(frames, pixel, *here, next);
}

}

void drawTaggedTraces(TracePen& pen, const TraceFrames& frames, const Plot& plot)
{
    constexpr int leastBridged = 3;
    const auto along = [&](int frame) { return std::trunc(plot.domain.toPixel(frames.time(frame))); };
    const FrameRange shown =
        getVisibleRange(frames.size(), plot.shownDomain(), [&](int frame) { return frames.time(frame); });
    SegmentWalk walk(pen, frames);
    int first = shown.first; // of the frames that begin on one pixel
    for (int frame = first; frame + 1 < shown.end(); ++frame) {
        if (along(frame) == along(frame + 1)) continue;
        if (frame - first >= leastBridged) {
            walk.drawBridges(first, frame + 1, {along(first), along(frame + 1)});
            first = frame;
        }
        for (; first <= frame; ++first) walk.drawFrame(first, {along(first), along(first + 1)});
    }
}

void drawSampledTraces(TracePen& pen, const TraceFrames& frames, Scale scale, int length)
{
    if (frames.size() == 0 || !(scale.pixelsPerUnit > 0)) return;
    const int first = saturatedInt(scale.toValue(0)) - 1, last = saturatedInt(scale.toValue(length)) + 1;
    if (double(last) - first >= 2.0 * length) {
        for (int row = 0; row < frames.rows; ++row) drawColumns(pen, frames, row, scale, length);
        return;
    }
    SegmentWalk walk(pen, frames);
    for (int frame = std::max(first, 0); frame < std::min(last, frames.size() - 1); ++frame)
        walk.drawFrame(frame, {scale.toPixel(frame), scale.toPixel(frame + 1)});
}

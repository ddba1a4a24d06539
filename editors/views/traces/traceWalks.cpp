// Walking over the frames in sight. Segments are drawn from each frame to the next, so a trace that is in one
// frame only is not seen, unless many frames share its pixel.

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

    /** Draws what the traces cover in the frames from `first` to before `end`, which share a pixel. */
    void drawColumn(int first, int end, int along)
    {
        column.clear();
        for (int frame = first; frame < end; ++frame) summarise(frame);
        for (const auto& [trace, summary] : column) pen.drawColumn(frames, along, summary, {});
    }

private:
    struct SummarisedTrace
    {
        int trace;
        TraceSummary summary;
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

    /** Adds the points of a frame to `column`, which stays in the order of the traces. */
    void summarise(int frame)
    {
        list(frame);
        const size_t numKnown = column.size();
        size_t known = 0;
        for (const auto [trace, row] : here) {
            while (known < numKnown && column[known].trace < trace) ++known;
            const bool isKnown = known < numKnown && column[known].trace == trace;
            if (!isKnown) column.push_back({trace, {}});
            const TracePoint point = frames.point(frame, row);
            (isKnown ? column[known] : column.back()).summary.add(point, pen.getBand(point));
        }
        if (column.size() > numKnown)
            std::ranges::inplace_merge(column, column.begin() + ptrdiff_t(numKnown), {},
                                       &SummarisedTrace::trace);
    }

    TracePen& pen;
    const TraceFrames& frames;
    std::optional<int> listed;
    TraceRows here, next;
    std::vector<SummarisedTrace> column;
};

TraceSummary summarise(const TracePen& pen, const TraceFrames& frames, int row, FrameRange range)
{
    TraceSummary summary;
    for (int frame = range.first; frame < range.end(); ++frame) {
        if (frames.numRows(frame) <= row) continue;
        const TracePoint point = frames.point(frame, row);
        summary.add(point, pen.getBand(point));
    }
    return summary;
}

/** Draws one column of a trace for each pixel. Every frame is in exactly one column. */
void drawColumns(TracePen& pen, const TraceFrames& frames, int row, Scale scale, int length)
{
    const auto firstFrameOf = [&](int pixel) { return saturatedInt(std::ceil(scale.toValue(pixel))); };
    const auto columnAt = [&](int pixel) {
        return summarise(pen, frames, row,
                         frames.clip({firstFrameOf(pixel), firstFrameOf(pixel + 1) - firstFrameOf(pixel)}));
    };
    TraceSummary next = columnAt(0);
    for (int pixel = 0; pixel < length; ++pixel) {
        const TraceSummary here = std::exchange(next, columnAt(pixel + 1));
        pen.drawColumn(frames, pixel, here, next);
    }
}

}

void drawTaggedTraces(TracePen& pen, const TraceFrames& frames, const Plot& plot)
{
    constexpr int mostSegments = 3; // of frames that share a pixel; more are drawn as a column
    const auto along = [&](int frame) { return std::trunc(plot.domain.toPixel(frames.time(frame))); };
    const FrameRange shown =
        getVisibleRange(frames.size(), plot.shownDomain(), [&](int frame) { return frames.time(frame); });
    SegmentWalk walk(pen, frames);
    int first = shown.first; // of the frames that begin on one pixel
    for (int next = first + 1; next < shown.end(); ++next) {
        if (along(next) == along(first) && next + 1 < shown.end()) continue;
        if (next - first > mostSegments) {
            walk.drawColumn(first, next, saturatedInt(along(first)));
            first = next - 1;
        }
        for (; first < next; ++first) walk.drawFrame(first, {along(first), along(first + 1)});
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

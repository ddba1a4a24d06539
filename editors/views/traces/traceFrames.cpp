// Reading the points of a frame. If several rows have the same trace number, the first row is that trace's
// point.

#include "editors/views/traces/traceFrames.h"

#include "editors/framework/drawing/axes.h"

namespace {

TraceColumns existing(TraceColumns wanted, const FrameData& frames)
{
    const auto checked = [&](int column, int missing) {
        return column >= 0 && column < frames.cols ? column : missing;
    };
    return {checked(wanted.value, 0), checked(wanted.colour, -1), checked(wanted.thickness, -1),
            frames.timeTags ? checked(wanted.index, -1) : -1};
}

}

TraceFrames::TraceFrames(const WexaTracesInterface& table, WexaData data, TraceColumns wanted)
    : FrameAccess(table, data), columns(existing(wanted, *this))
{}

TracePoint TraceFrames::point(int index, int row) const
{
    const float* numbers = frame(index) + row * cols;
    const auto read = [=](int column) { return column < 0 ? 0.0 : numbers[column]; };
    return {read(columns.value), read(columns.colour), read(columns.thickness)};
}

void TraceFrames::listTraces(int index, TraceRows& traces) const
{
    traces.clear();
    for (int row = 0, used = numRows(index); row < used; ++row) {
        const double number = columns.index < 0 ? double(row) : value(index, row * cols + columns.index);
        if (isFiniteValue(number)) traces.push_back({saturatedInt(number), row});
    }
    if (columns.index < 0) return;
    const auto key = [](TraceRow entry) { return std::pair(entry.trace, entry.row); };
    if (!std::ranges::is_sorted(traces, {}, key)) std::ranges::sort(traces, {}, key);
    traces.erase(std::ranges::unique(traces, {}, &TraceRow::trace).begin(), traces.end());
}

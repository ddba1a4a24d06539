// The points of a track of traces, and which of them belong together.
//
// Every row that a frame uses is a point. Its trace is the number in its column "Index", or else its row. Two
// frames are joined by sorting their points by trace and walking both lists side by side, so the cost goes with the
// rows and not with their square.
#pragma once

#include "editors/framework/interfaces/tracesInterface.h"

/** The columns that hold the fields of a point; -1 for a field without one. */
struct TraceColumns
{
    int value = 0;
    int colour = -1;
    int thickness = -1;
    int index = -1;
};

struct TracePoint
{
    double value = 0;
    double colour = 0;
    double thickness = 0;
};

struct TraceRow
{
    int trace;
    int row;
};

/** Each trace of one frame once, in ascending order. */
using TraceRows = std::vector<TraceRow>;

/** The frames of a track of traces, locked as long as this lives. */
class TraceFrames : public FrameAccess
{
public:
    TraceFrames(const WexaTracesInterface&, WexaData, TraceColumns wanted);

    int size() const { return values ? numFrames : 0; }
    /** The frame and the row must exist. Missing columns read as 0. */
    TracePoint point(int frame, int row) const;
    void listTraces(int frame, TraceRows&) const;

    /**
        The columns that this track has. In place of a missing value column the first is used. Without time
        tags there is no index column.
    */
    const TraceColumns columns;
};

/** Calls `visit(a, b)` with the two entries of each trace that is in both lists. */
template <typename First, typename Visit>
void forEachSharedTrace(First& first, const TraceRows& second, Visit visit)
{
    auto other = second.begin();
    for (auto& one : first) {
        while (other != second.end() && other->trace < one.trace) ++other;
        if (other == second.end()) return;
        if (other->trace == one.trace) visit(one, *other);
    }
}

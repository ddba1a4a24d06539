// The table of traces: every row of a frame is a point, and points of neighbouring frames are joined when
// they carry the same number in the column "Index", or else stand in the same row.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <optional>

/** -1 is no column. */
struct TraceColumns
{
    int value = 0;
    int color = -1;
    int thickness = -1;
    int index = -1;
};

struct TracePoint
{
    double time = 0; // ms
    double value = 0;
    double color = 0;
    double thickness = 0;
};

/** From a frame to the next; at the last frame both ends are one point. */
struct TraceSegment
{
    TracePoint from;
    TracePoint to;
};

struct WexaTracesInterface : WexaGuiInterface
{
    int (*getNumFrames)(WexaData) = nullptr;
    int (*getNumRows)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    /** The last time tag; without time tags, the number of frames. */
    double (*getDomainEnd)(WexaData) = nullptr;
    TraceColumns (*getColumnIndices)(WexaData, const char* value, const char* color,
                                     const char* thickness) = nullptr;

    /** The times of a frame and the next. */
    std::optional<ValueRange> (*getFrameTimes)(WexaData, int frame) = nullptr;
    std::optional<TraceSegment> (*getTraceSegment)(WexaData, int frame, int trace, TraceColumns) = nullptr;
    void (*setTracePoint)(WexaData, int frame, int row, TraceColumns, TracePoint) = nullptr;

    /** What the traces cover with their thickness; 0 to 1 without any. */
    ValueRange (*getTraceValueRange)(WexaData, TraceColumns, FrameRange) = nullptr;
    /** Over all rows; 0 to 1 without any. */
    ValueRange (*getColumnRange)(WexaData, int column) = nullptr;
    /** Over the first row of each frame. */
    ValueRange (*getValueRange)(WexaData, int column) = nullptr;
};

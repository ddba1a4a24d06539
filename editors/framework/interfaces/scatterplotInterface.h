// The table of scatter plots: every frame is a point, whose place, size, colours and label come from columns
// that the view chooses. The points of a node track are joined by the connections in a second, linked track.
//
// Members that read parameters take a list of column codes and a list of as many values. They write each
// value for which the code gives one and leave the others, so the caller fills in its defaults first. To edit
// a point of another buffer, pass that buffer's track.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <optional>
#include <span>

/** What can stand for a column's index. */
enum ScatterColumnCode : int
{
    scatterColumnNone = -1,
    scatterColumnTime = -2,
    scatterColumnLabel = -3,
    scatterColumnBuffer = -4,   // counted from 1
    scatterColumnDuration = -5, // the time to the next frame
    scatterColumnNode = -6,     // the frame's index, counted from 1
};

/** One coordinate of a point, and the column that holds it. */
struct ScatterValue
{
    double value = 0;
    int code = scatterColumnNone;
};

/** The points that reach lowest and highest along an axis. */
struct ScatterExtent
{
    ValueRange centres;
    double widthAtLower = 0;
    double widthAtUpper = 0;
};

struct WexaScatterplotInterface : WexaGuiInterface
{
    using Codes = std::span<const int>;
    using Values = std::span<double>;

    int (*getNumPoints)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    /** The column of a name, or the code of "time", "bufferindex", "duration" or "nodeindex". */
    int (*findColumn)(WexaData, const char* name) = nullptr;
    void (*getPointParams)(WexaData, int frame, Codes, Values) = nullptr;
    std::string (*getPointLabel)(WexaData, TrackSlot linked, int frame, int code) = nullptr;
    /** Of the linked track, when one is named. */
    ValueSummary (*getColumnStats)(WexaData, TrackSlot linked, int code) = nullptr;
    ScatterExtent (*getColumnRange)(WexaData, int code, int widthCode, bool centreOnly) = nullptr;

    /** Appends a point, with the columns' means in `meanColumns`. Answers nothing when the track is full. */
    std::optional<int> (*insertPoint)(WexaData, ScatterValue x, ScatterValue y, Codes meanColumns) = nullptr;
    void (*setPoint)(WexaData, int frame, ScatterValue x, ScatterValue y) = nullptr;
    void (*setPointParam)(WexaData, int frame, ScatterValue) = nullptr;
    /** The frames come in rising order. */
    void (*removePoints)(WexaData, std::span<const int> frames) = nullptr;

    // Graphs. The k-th connection that leaves or reaches a node answers the node at its other end, or -1.
    bool (*isNodeTrack)(WexaData) = nullptr;
    TrackSlot (*getTrackIndexByName)(WexaData, const char* name) = nullptr;
    int (*getConnectionColumn)(WexaData, TrackSlot linked, const char* name) = nullptr;
    int (*getNumConnections)(WexaData, TrackSlot linked, int node) = nullptr;
    int (*getNumIncoming)(WexaData, TrackSlot linked, int node) = nullptr;
    int (*getConnection)(WexaData, TrackSlot linked, int node, int k, Codes, Values) = nullptr;
    int (*getIncoming)(WexaData, TrackSlot linked, int node, int k, Codes, Values) = nullptr;
    void (*connect)(WexaData, int from, int to) = nullptr;
    void (*disconnect)(WexaData, int from, int to) = nullptr;
};

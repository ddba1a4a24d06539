// The table of scatter plots: every frame is a point, whose place, size, colours and label come from columns
// that the view chooses. The points of a node track are joined by the connections in a second, linked track.
//
// To read or edit a point of another buffer, pass that buffer's track; to read the columns of connections, pass
// the linked track.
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

struct ScatterConnection
{
    int from, to; // frames of the node track
    int frame;    // its own, in the linked track
};

struct WexaScatterplotInterface : WexaGuiInterface
{
    int (*getNumPoints)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    /** The column of a name, or the code of "time", "bufferindex", "duration" or "nodeindex". */
    int (*findColumn)(WexaData, const char* name) = nullptr;
    /** Of the frames from `first` on. Where the code gives no value, the caller's stays. */
    void (*getPointParams)(WexaData, int code, int first, std::span<double> values) = nullptr;
    std::string (*getPointLabel)(WexaData, int code, int frame) = nullptr;
    /** The range from `first` on. Those of buffer and node indices count from 0, unlike their values. */
    ValueRange (*getColumnStats)(WexaData, int code, int first) = nullptr;

    // Numbers that a track can't hold are not written.

    /** Appends a point, with the columns' means in `meanColumns`. Answers nothing when the track is full. */
    std::optional<int> (*insertPoint)(WexaData, ScatterValue x, ScatterValue y,
                                      std::span<const int> meanColumns) = nullptr;
    void (*setPointParam)(WexaData, int frame, ScatterValue) = nullptr;
    void (*removePoints)(WexaData, FrameRange) = nullptr;

    // Graphs

    bool (*isNodeTrack)(WexaData) = nullptr;
    TrackSlot (*getTrackIndexByName)(WexaData, const char* name) = nullptr;
    /** The track in a slot of the same buffer, or null unless the two make a graph. Two free ones are bound. */
    void* (*getConnectionTrack)(WexaData, TrackSlot linked) = nullptr;
    /** Node by node, those that leave it. */
    std::vector<ScatterConnection> (*getConnections)(WexaData) = nullptr;
    void (*connect)(WexaData, int from, int to) = nullptr;
    void (*disconnect)(WexaData, int from, int to) = nullptr;
};

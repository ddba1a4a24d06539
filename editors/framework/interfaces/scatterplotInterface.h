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

/** Codes that can be given in place of a column's index. */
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
    int frame;    // the connection's own frame, in the linked track
};

struct WexaScatterplotInterface : WexaGuiInterface
{
    int (*getNumPoints)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    /** The column of a name, or the code of "time", "bufferindex", "duration" or "nodeindex". */
    int (*findColumn)(WexaData, const char* name) = nullptr;
    /** Fills in a value for each frame from `first` on, except where a frame has no such value. */
    void (*getPointParams)(WexaData, int code, int first, std::span<double> values) = nullptr;
    std::string (*getPointLabel)(WexaData, int code, int frame) = nullptr;
    /**
        The range of the values from frame `first` on. For buffers and nodes it counts from 0, though the
        values count from 1.
    */
    ValueRange (*getColumnStats)(WexaData, int code, int first) = nullptr;

    // Numbers that a track can't hold are not written.

    /**
        Appends a point. Each of the `meanColumns` gets its mean over the other points, and then the values are
        written. Answers nothing when the track is full.
    */
    std::optional<int> (*insertPoint)(WexaData, std::span<const ScatterValue>,
                                      std::span<const int> meanColumns) = nullptr;
    void (*setPointParam)(WexaData, int frame, ScatterValue) = nullptr;
    void (*removePoints)(WexaData, FrameRange) = nullptr;

    // Graphs

    bool (*isNodeTrack)(WexaData) = nullptr;
    TrackSlot (*getTrackIndexByName)(WexaData, const char* name) = nullptr;
    /**
        The connection track in a slot of the same buffer, or null if the two tracks don't form a graph. If
        neither belongs to a graph yet, this call joins them.
    */
    void* (*getConnectionTrack)(WexaData, TrackSlot linked) = nullptr;
    /** All connections, ordered by the node that they start from. */
    std::vector<ScatterConnection> (*getConnections)(WexaData) = nullptr;
    void (*connect)(WexaData, int from, int to) = nullptr;
    void (*disconnect)(WexaData, int from, int to) = nullptr;
};

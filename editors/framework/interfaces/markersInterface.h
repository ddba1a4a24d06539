// The tables of markers: "markers" for the frames of a time-tagged track, "bufferchooser_markers" for the
// buffers of a container, one behind the other on a line of time.
//
// The view says which column holds each field of a marker. A field without a column has its default.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <optional>

/** What can stand for a column's index. */
enum MarkerColumnCode : int
{
    markerColumnNone = -1,
    markerColumnTime = -2,
    markerColumnIndex = -3,
    markerColumnBuffer = -4,
};

template <typename T>
struct MarkerFields
{
    T duration, offset, cue, cue2, label, color, active;
};

using MarkerColumnNames = MarkerFields<const char*>;
using MarkerColumns = MarkerFields<int>;

struct Marker
{
    static constexpr double absent = std::numeric_limits<double>::lowest();

    double time = 0; // ms
    double duration = 0;
    double offset = 0;
    double cue = absent;
    double cue2 = absent;
    std::string label;
    double color = absent;
    double active = 1;
};

struct WexaMarkersInterface : WexaGuiInterface
{
    int (*getNumMarkers)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    MarkerColumns (*getColumnIndices)(WexaData, const MarkerColumnNames&) = nullptr;
    Marker (*getMarker)(WexaData, int index, const MarkerColumns&) = nullptr;
    double (*getMarkerTime)(WexaData, int index) = nullptr;
    double (*getEndTime)(WexaData, const MarkerColumns&) = nullptr;
    ValueRange (*getColumnRange)(WexaData, int column) = nullptr;

    /** Answers the new marker's index, or nothing when there is no room. */
    std::optional<int> (*insertMarker)(WexaData, const Marker&, const MarkerColumns&) = nullptr;
    /** Answers the index that the marker has afterwards. */
    int (*moveMarker)(WexaData, int index, double time) = nullptr;
    void (*removeMarker)(WexaData, int index) = nullptr;
    void (*setMarkerLabel)(WexaData, int index, const char* label, int labelColumn) = nullptr;
    /** Sets the duration, the offset, a cue, the colour or the active flag: whichever the column holds. */
    void (*setMarkerValue)(WexaData, int index, double value, int column) = nullptr;

    /** The table that shows the same markers as rows. Null where there is none. */
    const WexaGuiInterface* (*getInspectorInterface)() = nullptr;
};

// The tables of markers: "markers" for the frames of a time-tagged track, "bufferchooser_markers" for the
// buffers of a container, one behind the other on a line of time.
//
// The view says which column holds each field of a marker. A field without a column has its default.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <functional>
#include <optional>
#include <span>

/** Codes that can be given in place of a column's index. */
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
    std::string label{};
    double color = absent;
    double active = 1;
};

using MarkerVisitor = std::function<void(int index, const Marker&)>;

struct MarkerMove
{
    int index;
    double time;
};

struct WexaMarkersInterface : WexaGuiInterface
{
    int (*getNumMarkers)(WexaData) = nullptr;
    MarkerColumns (*getColumnIndices)(WexaData, const MarkerColumnNames&) = nullptr;
    /**
        Visits the markers of a range that exist, in order. The visitor may set fields of markers, but neither
        move nor remove them.
    */
    void (*visitMarkers)(WexaData, FrameRange, const MarkerColumns&, const MarkerVisitor&) = nullptr;
    double (*getMarkerTime)(WexaData, int index) = nullptr;
    double (*getEndTime)(WexaData, const MarkerColumns&) = nullptr; // the latest end of any marker
    int (*getNumColumns)(WexaData) = nullptr;
    /** The range of the values of a column, or of what a code stands for; `noValues` if there are none. */
    ValueRange (*getColumnRange)(WexaData, int column) = nullptr;

    /** Answers the new marker's index, or nothing when there is no room. Without a colour it gets a usual one. */
    std::optional<int> (*insertMarker)(WexaData, const Marker&, const MarkerColumns&) = nullptr;
    /** Moves markers one after the other. Each entry gets the index of its marker right after that move. */
    void (*moveMarkers)(WexaData, std::span<MarkerMove>) = nullptr;
    /** Removes one run of markers after the other, so pass the run with the highest indices first. */
    void (*removeMarkers)(WexaData, std::span<const FrameRange>) = nullptr;
    void (*setMarkerLabel)(WexaData, int index, const char* label, int labelColumn) = nullptr;
    /** Sets the duration, the offset, a cue, the colour or the active flag: whichever the column holds. */
    void (*setMarkerValue)(WexaData, int index, double value, int column) = nullptr;

    /** The table that shows the same markers as rows, or null. */
    const WexaGuiInterface* (*getInspectorInterface)() = nullptr;
};

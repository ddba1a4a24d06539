// What a scatter plot keeps of one track: for each parameter that has a column, its values and their range.
//
// Values are kept as they are in the track and mapped when they are drawn, so a new range or colour reads nothing
// again, and neither do frames that are appended, however they widen the ranges.
#pragma once

#include "editors/framework/interfaces/scatterplotInterface.h"
#include "editors/views/scatter/parameters.h"

#include <array>
#include <map>

namespace scatter {

using Codes = std::array<int, numParams>;

class Cloud
{
public:
    /** The cloud keeps its track alive. */
    Cloud(const WexaScatterplotInterface&, WexaData);

    /** Reads what has changed, under the caller's lock. True if the connections are no longer the same ones. */
    bool update(int bufferIndex, const Codes&, TrackSlot linked);

    /** See `FrameFollower`. */
    bool follow(std::vector<int>& selected, FollowMoves moves) const
    {
        return follower && follower->follow(selected, moves);
    }

    bool goesOnIn(const void* otherTrack) const { return follower && follower->goesOnIn(otherTrack); }

    WexaData data() const { return track; }
    int buffer() const { return bufferIndex; }
    int size() const { return int(columns[x].values.size()); }
    bool has(int point) const { return 0 <= point && point < size(); }
    int codeOf(Param param) const { return columns[param].code; }
    ValueRange rangeOf(Param param) const { return columns[param].range; }

    /**
        The value of a parameter for a point or, if it is a parameter of connections, for a frame of the
        linked track. NaN where there is none.
    */
    double value(Param param, int index) const
    {
        const std::vector<double>& values = columns[param].values;
        return size_t(index) < values.size() ? values[size_t(index)] : NAN;
    }
    /** One label for each point, or an empty list if points have no labels. */
    const std::vector<juce::String>& labels() const { return texts; }
    /** The connections between points of the cloud. */
    const std::vector<ScatterConnection>& connections() const { return links; }

    bool isShown = true; // else it counts for no range and can't be picked

private:
    struct Column
    {
        int code = scatterColumnNone;
        std::vector<double> values;
        ValueRange range = noValues;
    };

    void readColumn(Param, WexaData from, FrameRange);
    void readLabels(FrameRange);
    bool updateConnections(const Codes&, TrackSlot linked, bool nodesChanged);

    const WexaScatterplotInterface& table;
    const WexaData track;
    const std::unique_ptr<ChangeWatch> watch;
    const std::unique_ptr<FrameFollower> follower;
    int bufferIndex = -1;
    std::array<Column, numParams> columns;
    std::vector<juce::String> texts;

    void* linkedTrack = nullptr;
    std::unique_ptr<ChangeWatch> linkedWatch;
    std::vector<ScatterConnection> links;
};

/** The clouds of a view, by their buffers. */
using Clouds = std::map<int, std::unique_ptr<Cloud>>;

}

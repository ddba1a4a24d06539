// The table "scatterplot". The values of a point are columns in the first row of its frame, or follow from
// the frame itself: its time, its duration, its index and its buffer.

#include "core/graph/edit.h"
#include "core/support/atomText.h"
#include "core/track/extraTypes.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/fullTrack.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/statistics.h"

#include <cmath>

namespace {

constexpr std::pair<std::string_view, int> specialColumns[] = {
    {"time", scatterColumnTime},
    {"bufferindex", scatterColumnBuffer},
    {"duration", scatterColumnDuration},
    {"nodeindex", scatterColumnNode},
};

int findColumn(WexaData data, const char* name)
{
    if (const int column = itavo_findColumn(trackOf(data), name); column >= 0) return column;
    for (const auto& [special, code] : specialColumns)
        if (special == name) return code;
    return scatterColumnNone;
}

bool isColumn(const FrameData& frames, int code)
{
    return frames.values && 0 <= code && code < frames.cols;
}

std::optional<double> getColumnValue(const TavoTrack* track, const FrameData& frames, int code, int frame)
{
    switch (code) {
    case scatterColumnNode: return frame + 1;
    case scatterColumnBuffer: return track->bufferIndex + 1;
    case scatterColumnTime: return tavoTrack_getFrameTime(track, frame);
    case scatterColumnDuration:
        if (!frames.has(frame + 1)) return 0;
        return tavoTrack_getFrameTime(track, frame + 1) - tavoTrack_getFrameTime(track, frame);
    }
    if (!isColumn(frames, code) || frames.numRows(frame) < 1) return std::nullopt;
    return frames.value(frame, code);
}

void getPointParams(WexaData data, int code, int first, std::span<double> values)
{
    const TrackRead frames(data);
    const FrameRange range = frames.clip({first, int(values.size())});
    for (int frame = range.first; frame < range.end(); ++frame)
        if (const auto value = getColumnValue(trackOf(data), frames, code, frame))
            values[size_t(frame - first)] = *value;
}

ValueRange getColumnStats(WexaData data, int code, int first)
{
    const TrackRead frames(data);
    const TavoTrack* track = trackOf(data);
    const int last = frames.numFrames - 1;
    if (!frames.has(first)) return noValues;
    switch (code) {
    case scatterColumnNode: return {first + 1.0, last + 1.0};
    case scatterColumnBuffer: return {track->bufferIndex + 1.0, track->bufferIndex + 1.0};
    case scatterColumnTime:
        return {tavoTrack_getFrameTime(track, first), tavoTrack_getFrameTime(track, last)};
    }
    if (isColumn(frames, code) && !frames.rowCounts)
        return itavo_findRange(frames, {first, last - first + 1}, code);

    ValueRange range = noValues;
    for (int frame = first; frame <= last; ++frame)
        if (const auto value = getColumnValue(track, frames, code, frame); value && isFiniteValue(*value))
            range = range.joined({*value, *value});
    return range;
}

using LockedGraph = std::unique_ptr<TavoGraph, decltype(&tavoGraph_unlock)>;

LockedGraph readGraph(TavoTrack* nodes, TavoTrack* connections = nullptr)
{
    return {tavoGraph_lockRead(nodes, connections), &tavoGraph_unlock};
}

const t_symbol* labelOf(TavoTrack* track, int frame)
{
    if (track->extraType == TavoExtraLabel) return tavoTrack_getExtraSym(track, frame);
    const LockedGraph graph = readGraph(track);
    const TavoNode* node = tavoGraph_getNode(graph.get(), frame);
    return node ? node->label : nullptr;
}

std::string getPointLabel(WexaData data, int code, int frame)
{
    const TrackRead frames(data);
    if (!frames.values || !frames.has(frame) || frames.numRows(frame) < 1) return {};
    if (code == scatterColumnNode) return std::to_string(frame + 1);
    if (code == scatterColumnLabel) {
        const t_symbol* label = labelOf(trackOf(data), frame);
        return label ? label->s_name : "";
    }
    const auto value = getColumnValue(trackOf(data), frames, code, frame);
    if (!value) return {};
    return code == scatterColumnTime ? std::to_string(*value) : tavoNumber_toText(*value);
}

bool write(TrackEdit& edit, int frame, ScatterValue given)
{
    if (!edit.has(frame) || !std::isfinite(float(given.value))) return false;
    if (given.code == scatterColumnTime && edit.timeTags)
        tavoTrack_setTimeClamped(edit.track, frame, given.value);
    else if (isColumn(edit, given.code))
        edit.at(frame, given.code) = float(given.value);
    else
        return false;
    return true;
}

void setPointParam(WexaData data, int frame, ScatterValue given)
{
    TrackEdit edit(data);
    if (write(edit, frame, given)) edit.changed({frame, 1});
}

std::optional<int> insertPoint(WexaData data, std::span<const ScatterValue> values,
                               std::span<const int> meanColumns)
{
    TrackEdit edit(data);
    std::vector<ScatterValue> means;
    for (const int column : meanColumns)
        if (isColumn(edit, column))
            means.push_back({itavo_findDeviation(edit, edit.all(), column).mean, column});
    if (!edit.values) return std::nullopt;
    itavo_warnIfFull(edit, 1);
    if (tavoTrack_appendFrames(edit.track, 1) < 1) return std::nullopt;
    edit.changed();
    const int frame = edit.numFrames - 1;
    tavoTrack_growVarRows(edit.track, frame, 1, true);
    std::fill_n(&edit.at(frame, 0), edit.cols, -1.0f);
    for (const ScatterValue mean : means) write(edit, frame, mean);
    for (const ScatterValue value : values) write(edit, frame, value);
    return frame;
}

bool hasRegisteredType(const TavoTrack* track)
{
    return track && tavoType_getCallbacks(track->extraType);
}

TrackSlot getTrackIndexByName(WexaData data, const char* name)
{
    const ContainerLock lock(containerOf(data));
    if (!data.container || !hasRegisteredType(trackOf(data))) return {};
    return TrackSlot(tavoContainer_getTrackIndex(containerOf(data), gensym(name)));
}

void* getConnectionTrack(WexaData data, TrackSlot linked)
{
    const ContainerLock lock(containerOf(data));
    if (!data.container || !data.track || linked.value < 0) return nullptr;
    TavoTrack* other = tavoContainer_getTrack(containerOf(data), trackOf(data)->bufferIndex, linked.value);
    return tavoGraph_isConnectionTrack(other) && readGraph(trackOf(data), other) ? other : nullptr;
}

std::vector<ScatterConnection> getConnections(WexaData data)
{
    const LockedGraph graph = readGraph(trackOf(data));
    std::vector<ScatterConnection> connections;
    for (int from = 0; graph && from < graph->count; ++from) {
        const TavoNode* node = tavoGraph_getNode(graph.get(), from);
        for (const TavoConnection* c = node ? node->outgoing : nullptr; c; c = c->nextOutgoing)
            connections.push_back({from, tavoGraph_getNodeIndex(graph.get(), c->to),
                                   tavoGraph_getConnectionIndex(graph.get(), c)});
    }
    return connections;
}

void tellNodes(WexaData data, const char* selector, int from, int to)
{
    TrackEdit edit(data);
    if (!hasRegisteredType(edit.track) || !edit.has(from) || !edit.has(to)) return;
    t_atom ends[] = {tavoAtom_fromLong(from), tavoAtom_fromLong(to)};
    tavoTrack_sendExtraMessage(edit.track, from, gensym(selector), 2, ends);
    edit.changed({from, 1});
}

}

WexaScatterplotInterface itavo_makeScatterplotTable()
{
    WexaScatterplotInterface table;
    static_cast<WexaGuiInterface&>(table) = itavo_trackHead("scatterplot");
    table.getNumPoints = [](WexaData data) { return TrackRead(data).numFrames; };
    table.getNumColumns = [](WexaData data) { return TrackRead(data).cols; };
    table.findColumn = &findColumn;
    table.getPointParams = &getPointParams;
    table.getPointLabel = &getPointLabel;
    table.getColumnStats = &getColumnStats;
    table.insertPoint = &insertPoint;
    table.setPointParam = &setPointParam;
    table.removePoints = &itavo_removeFrames;
    table.isNodeTrack = [](WexaData data) { return tavoGraph_isNodeTrack(trackOf(data)); };
    table.getTrackIndexByName = &getTrackIndexByName;
    table.getConnectionTrack = &getConnectionTrack;
    table.getConnections = &getConnections;
    table.connect = [](WexaData data, int from, int to) { tellNodes(data, "connect", from, to); };
    table.disconnect = [](WexaData data, int from, int to) { tellNodes(data, "disconnect", from, to); };
    return table;
}

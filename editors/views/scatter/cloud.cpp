// Keeping a cloud up to date. Frames that came at the end are read alone; any other change reads all again.

#include "editors/views/scatter/cloud.h"

#include "editors/framework/drawing/numberLabels.h"

namespace scatter {

Cloud::Cloud(const WexaScatterplotInterface& table, WexaData data)
    : table(table), track(data), watch(table.watchChanges(data)), follower(table.followFrames(data))
{}

bool Cloud::update(int buffer, const Codes& codes, TrackSlot linked)
{
    const FrameAccess frames(table, track);
    std::optional<FrameRange> changed = watch->take(frames);
    if (std::exchange(bufferIndex, buffer) != buffer) changed = frames.all();
    // The frame that was the last one has got a duration, so it is read again.
    const int kept = changed && changed->first == size() ? std::max(size() - 1, 0) : 0;

    for (int i = 0; i < numParams; ++i) {
        const auto param = Param(i);
        if (isOfConnections(param)) continue;
        const bool isNew = std::exchange(columns[param].code, codes[param]) != codes[param];
        if (!isNew && !changed) continue;
        const int first = isNew ? 0 : kept;
        if (param == labelText)
            readLabels({first, frames.numFrames - first});
        else
            readColumn(param, track, {first, frames.numFrames - first});
    }
    return updateConnections(codes, linked, changed && kept == 0);
}

void Cloud::readColumn(Param param, WexaData from, FrameRange frames)
{
    Column& column = columns[param];
    if (frames.first == 0) column.range = noValues;
    column.values.resize(column.code == scatterColumnNone ? 0 : size_t(frames.first));
    if (column.code == scatterColumnNone) return;
    column.values.resize(size_t(frames.end()), NAN);
    table.getPointParams(from, column.code, frames.first,
                         std::span(column.values).subspan(size_t(frames.first)));
    column.range = column.range.joined(table.getColumnStats(from, column.code, frames.first));
}

void Cloud::readLabels(FrameRange frames)
{
    const int code = codeOf(labelText);
    if (code == scatterColumnNone) return texts.clear();
    texts.resize(size_t(frames.first));
    for (int frame = frames.first; frame < frames.end(); ++frame) {
        const auto text = juce::String::fromUTF8(table.getPointLabel(track, code, frame).c_str());
        texts.push_back(code == scatterColumnTime ? truncateDecimals(text, 3, true) : text);
    }
}

bool Cloud::updateConnections(const Codes& codes, TrackSlot linked, bool nodesChanged)
{
    const WexaData other = track.with(table.getConnectionTrack(track, linked));
    if (std::exchange(linkedTrack, other.track) != other.track)
        linkedWatch = other.track ? table.watchChanges(other) : nullptr;
    if (!linkedWatch) return !std::exchange(links, {}).empty();

    const FrameAccess frames(table, other);
    const bool changed = linkedWatch->take(frames).has_value();
    for (int param = connectionStyle; isOfConnections(param); ++param)
        if (std::exchange(columns[size_t(param)].code, codes[size_t(param)]) != codes[size_t(param)] ||
            changed)
            readColumn(Param(param), other, frames.all());
    if (!changed && !nodesChanged) return false;
    links = table.getConnections(track);
    std::erase_if(links, [&](const ScatterConnection& c) { return !has(c.from) || !has(c.to); });
    return true;
}

}

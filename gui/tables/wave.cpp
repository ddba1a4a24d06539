// The tables "wave" and "multiwave", for tracks and for buffer~ objects.
//
// The functions are written once for both kinds of data, with the guards of access.h. Each of them leaves out
// frames that don't exist; a ramp that is cut short in this way keeps its slope.

#include "core/track/frames.h"
#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/registry.h"
#include "gui/tables/usedRows.h"

#include <climits>
#include <cmath>
#include <utility>

namespace {

bool hasChannel(const FrameData& frames, int channel)
{
    return frames.values && 0 <= channel && channel < frames.stride();
}

template <typename Read>
float getSample(WexaData data, int channel, int frame)
{
    const Read frames(data);
    return hasChannel(frames, channel) && frames.has(frame) ? frames.value(frame, channel) : 0;
}

/** The lowest and highest values of a range (`outer`), and the second lowest and second highest (`inner`). */
template <typename Read>
ValueExtrema getRangeExtrema(WexaData data, int channel, FrameRange range)
{
    const Read frames(data);
    if (!hasChannel(frames, channel) || frames.numFrames < 1) return {{0, 0}, {0, 0}};
    range = frames.clip({std::max(range.first, 0), range.count < 1 ? INT_MAX : range.count});
    ValueExtrema found;
    for (int i = range.first; i < range.end(); ++i) {
        const double x = frames.value(i, channel);
        if (!std::isfinite(x)) continue;
        // When there is a new extreme, the old one becomes the second.
        if (x < found.outer.lower)
            found.inner.lower = std::exchange(found.outer.lower, x);
        else if (x > found.outer.lower)
            found.inner.lower = std::min(found.inner.lower, x);
        if (x > found.outer.upper)
            found.inner.upper = std::exchange(found.outer.upper, x);
        else if (x < found.outer.upper)
            found.inner.upper = std::max(found.inner.upper, x);
    }
    return found;
}

/** Replaces each sample by `next(frame, sample)`. */
template <typename Edit, typename Next>
void rewrite(WexaData data, int channel, FrameRange range, Next next)
{
    Edit edit(data);
    range = edit.clip(range);
    if (!hasChannel(edit, channel) || range.count < 1) return;
    for (int i = range.first; i < range.end(); ++i) {
        itavo_useRowOf(edit, i, channel);
        edit.at(i, channel) = float(next(i, edit.at(i, channel)));
    }
    edit.changed(range);
}

template <typename Edit>
void setRamp(WexaData data, int channel, FrameRange range, Ramp ramp)
{
    const double slope = range.count > 1 ? (ramp.end - ramp.start) / (range.count - 1) : 0;
    rewrite<Edit>(data, channel, range,
                  [&](double frame, float) { return (frame - range.first) * slope + ramp.start; });
}

template <typename Edit>
void setSamples(WexaData data, int channel, int first, std::span<const float> samples)
{
    rewrite<Edit>(data, channel, {first, int(samples.size())},
                  [&](int frame, float) { return samples[size_t(frame - first)]; });
}

template <typename Edit>
void offsetRange(WexaData data, int channel, FrameRange range, double delta)
{
    rewrite<Edit>(data, channel, range, [&](int, float sample) { return sample + delta; });
}

template <typename Edit>
void shiftFrames(WexaData data, int channel, int from, int to)
{
    Edit edit(data);
    const int count = edit.numFrames;
    from = std::clamp(from, 0, count);
    to = std::clamp(to, 0, count);
    if (from == to || !hasChannel(edit, std::max(channel, 0))) return;
    const int first = std::max(channel, 0), last = channel < 0 ? edit.stride() - 1 : channel;
    const auto set = [&](int frame, int source) { // a source beyond the end gives zeros
        for (int e = first; e <= last; ++e) edit.at(frame, e) = source < count ? edit.value(source, e) : 0;
    };
    const int distance = std::abs(from - to);
    if (to < from)
        for (int frame = to; frame < count; ++frame)
            set(frame, frame < count - distance ? frame + distance : count);
    else
        for (int frame = count - 1; frame >= to; --frame) set(frame, frame - distance);
    edit.changed({std::min(from, to), count - std::min(from, to)});
}

int appendRamp(WexaData data, int channel, int count, Ramp ramp)
{
    TrackEdit edit(data);
    const int appended = hasChannel(edit, channel) ? tavoTrack_appendFrames(edit.track, count) : 0;
    if (appended < 1) return 0;
    edit.changed();
    const double slope = (ramp.end - ramp.start) / count;
    for (int k = 0; k < appended; ++k) {
        const int frame = edit.numFrames - appended + k;
        itavo_useRowOf(edit, frame, channel);
        edit.at(frame, channel) = float((k + 1) * slope + ramp.start);
    }
    return appended;
}

template <typename Table, typename Read, typename Edit>
Table makeTable(const WexaGuiInterface& head)
{
    Table table;
    static_cast<WexaGuiInterface&>(table) = head;
    table.getNumFrames = [](WexaData data) { return Read(data).numFrames; };
    table.getSample = &getSample<Read>;
    table.getRangeExtrema = &getRangeExtrema<Read>;
    table.setRamp = &setRamp<Edit>;
    table.setSamples = &setSamples<Edit>;
    table.offsetRange = &offsetRange<Edit>;
    table.shiftFrames = &shiftFrames<Edit>;
    return table;
}

template <typename Table>
Table makeTrackTable(const char* name)
{
    auto table = makeTable<Table, TrackRead, TrackEdit>(itavo_trackHead(name));
    table.appendRamp = &appendRamp;
    table.removeFrames = &itavo_removeFrames;
    return table;
}

template <typename Table>
Table makeBufferTable(const char* name, const char* kind)
{
    auto table = makeTable<Table, BufferRead, BufferEdit>(itavo_bufferHead(name, kind));
    table.appendRamp = [](WexaData, int, int, Ramp) { return 0; };
    table.removeFrames = [](WexaData, FrameRange) {};
    return table;
}

}

WexaWaveInterface itavo_makeWaveTable()
{
    return makeTrackTable<WexaWaveInterface>("wave");
}

WexaWaveInterface itavo_makeBufferWaveTable()
{
    return makeBufferTable<WexaWaveInterface>("buffer_wave", "wave");
}

WexaMultiwaveInterface itavo_makeMultiwaveTable()
{
    auto table = makeTrackTable<WexaMultiwaveInterface>("multiwave");
    table.getNumChannels = [](WexaData data) { return TrackRead(data).stride(); };
    table.getChannelName = [](WexaData data, int channel) {
        return itavo_getColumnName(trackOf(data), channel, "wave");
    };
    table.getChannelIndex = [](WexaData data, const char* name) {
        return itavo_findColumn(trackOf(data), name);
    };
    table.getChannelInterface = [](WexaData data, int channel) {
        return InnerData{data, itavo_findGuiInterface(gensym("wave")),
                         itavo_getColumnName(nullptr, channel, "wave")};
    };
    return table;
}

WexaMultiwaveInterface itavo_makeBufferMultiwaveTable()
{
    auto table = makeBufferTable<WexaMultiwaveInterface>("buffer_multiwave", "multiwave");
    table.getNumChannels = [](WexaData data) { return int(buffer_getchannelcount(bufferOf(data))); };
    table.getChannelName = [](WexaData, int channel) {
        return itavo_getColumnName(nullptr, channel, "wave");
    };
    table.getChannelIndex = [](WexaData, const char*) { return -1; };
    table.getChannelInterface = [](WexaData, int) { return InnerData{}; };
    return table;
}

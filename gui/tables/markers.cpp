// The table "markers": each frame of a time-tagged track is a marker, and the columns of its first row hold
// the marker's fields. A column that the track doesn't have counts as none.

#include "core/support/atomText.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/registry.h"
#include "gui/tables/statistics.h"

#include <cmath>
#include <string_view>

namespace {

int countOf(const FrameData& frames)
{
    return frames.timeTags ? frames.numFrames : 0;
}

int findColumnOrCode(const TavoTrack* track, std::string_view name)
{
    if (const int column = itavo_findColumn(track, name.data()); column >= 0) return column;
    if (name == "time") return markerColumnTime;
    if (name == "index" || name == "markerindex") return markerColumnIndex;
    return name == "bufferindex" ? markerColumnBuffer : markerColumnNone;
}

MarkerColumns getColumnIndices(WexaData data, const MarkerColumnNames& names)
{
    const auto find = [&](const char* name) { return findColumnOrCode(trackOf(data), name); };
    return {find(names.duration),
            find(names.offset),
            find(names.cue),
            find(names.cue2),
            find(names.label),
            find(names.color),
            itavo_findColumn(trackOf(data), names.active)};
}

class MarkerReader : public TrackRead
{
public:
    MarkerReader(WexaData data, const MarkerColumns& columns)
        : TrackRead(data), track(trackOf(data)), columns(columns)
    {}

    Marker read(int i) const
    {
        return {.time = time(i),
                .duration = columns.duration == markerColumnTime ? timeToNext(i)
                                                                 : field(i, columns.duration).value_or(0),
                .offset = stored(i, columns.offset).value_or(0),
                .cue = field(i, columns.cue).value_or(Marker::absent),
                .cue2 = field(i, columns.cue2).value_or(Marker::absent),
                .label = label(i),
                .color = field(i, columns.color).value_or(Marker::absent),
                .active = stored(i, columns.active).value_or(1)};
    }

    double getEnd(int i) const
    {
        const double duration =
            columns.duration == markerColumnTime ? timeToNext(i) : stored(i, columns.duration).value_or(0);
        return time(i) + std::max({duration, stored(i, columns.offset).value_or(0), 0.0});
    }

private:
    std::optional<double> stored(int i, int column) const
    {
        return hasColumn(column) ? std::optional<double>(value(i, column)) : std::nullopt;
    }

    std::optional<double> field(int i, int column) const
    {
        switch (column) {
        case markerColumnTime: return time(i);
        case markerColumnIndex: return i;
        case markerColumnBuffer: return std::max(track->bufferIndex, 0);
        default: return stored(i, column);
        }
    }

    /** The time to the next frame. If there is none, or if it has the same time, the result is an
        estimate. */
    double timeToNext(int i) const
    {
        if (has(i + 1) && time(i + 1) != time(i)) return time(i + 1) - time(i);
        const double period = tavoTrack_getMeanPeriod(track);
        return period != 0 ? period : time(i) / 10;
    }

    std::string label(int i) const
    {
        if (columns.label == markerColumnIndex) return std::to_string(i);
        if (const std::optional<double> number = field(i, columns.label)) return tavoNumber_toText(*number);
        if (track->extraType != TavoExtraLabel || !track->extra) return {};
        const auto* symbol = static_cast<const t_symbol*>(*tavoTrack_frameExtra(track, i));
        return symbol ? symbol->s_name : "";
    }

    const TavoTrack* const track;
    const MarkerColumns& columns;
};

void visitMarkers(WexaData data, FrameRange range, const MarkerColumns& columns, const MarkerVisitor& visit)
{
    const MarkerReader reader(data, columns);
    range = reader.clip(range);
    for (int i = range.first; reader.timeTags && i < range.end(); ++i) visit(i, reader.read(i));
}

double getMarkerTime(WexaData data, int index)
{
    const TrackRead frames(data);
    return frames.timeTags && frames.has(index) ? frames.time(index) : 0;
}

double getEndTime(WexaData data, const MarkerColumns& columns)
{
    const MarkerReader reader(data, columns);
    const int count = countOf(reader);
    if (count < 1) return 0;
    double latest = reader.time(count - 1);
    for (int i = 0; reader.values && i < count; ++i)
        if (const double end = reader.getEnd(i); std::isfinite(end)) latest = std::max(latest, end);
    return latest;
}

ValueRange getColumnRange(WexaData data, int column)
{
    const TrackRead frames(data);
    const int last = countOf(frames) - 1;
    if (column == markerColumnBuffer) return {0, data.container ? containerOf(data)->numBuffers - 1.0 : 0};
    if (last < 0) return noValues;
    if (column == markerColumnTime) return {frames.time(0), frames.time(last)};
    if (column == markerColumnIndex) return {0, double(last)};
    return frames.hasColumn(column) ? itavo_findRange(frames, frames.all(), column) : noValues;
}

void setMarkerValue(WexaData data, int index, double value, int column)
{
    TrackEdit edit(data);
    if (!edit.has(index) || !edit.hasColumn(column)) return;
    tavoTrack_growVarRows(edit.track, index, 1, true);
    edit.at(index, column) = float(value);
    edit.changed({index, 1});
}

/** 0 for a text that isn't a number, also for those that `atof` reads as infinite or NaN, like "info" and "Nancy". */
double numberOf(const char* label)
{
    const double number = std::atof(label);
    return isFiniteValue(number) ? number : 0;
}

void setMarkerLabel(WexaData data, int index, const char* label, int column)
{
    if (column >= 0) return setMarkerValue(data, index, numberOf(label), column);
    TrackEdit edit(data);
    if (!edit.has(index)) return;
    tavoTrack_setLabel(edit.track, index, gensym(label));
    edit.changed({index, 1});
}

/** A new marker without a colour gets the mean of the others, so that these keep theirs. */
double getUsualColour(const FrameData& frames, int column)
{
    constexpr double ofFirst = -1;
    return frames.hasColumn(column) && frames.numFrames > 0
               ? itavo_findDeviation(frames, frames.all(), column).mean
               : ofFirst;
}

std::optional<int> insertMarker(WexaData data, const Marker& marker, const MarkerColumns& columns)
{
    TrackEdit edit(data);
    const double colour = marker.color == Marker::absent ? getUsualColour(edit, columns.color) : marker.color;
    const std::optional<int> index = itavo_insertTimedFrame(edit, marker.time);
    if (!index) return index;
    setMarkerValue(data, *index, marker.duration, columns.duration);
    setMarkerValue(data, *index, marker.offset, columns.offset);
    setMarkerValue(data, *index, marker.cue, columns.cue);
    setMarkerValue(data, *index, marker.cue2, columns.cue2);
    setMarkerLabel(data, *index, marker.label.c_str(), columns.label);
    setMarkerValue(data, *index, colour, columns.color);
    setMarkerValue(data, *index, marker.active, columns.active);
    return index;
}

void moveMarkers(WexaData data, std::span<MarkerMove> moves)
{
    TrackEdit edit(data);
    if (!edit.timeTags) return;
    for (MarkerMove& move : moves) {
        if (!edit.has(move.index) || !std::isfinite(move.time)) continue;
        tavoTrack_setTimeSorted(edit.track, move.index, move.time);
        edit.changed(); // the storage of a ring may have been rearranged
        const int from = move.index;
        if (edit.time(from) != move.time) move.index = edit.firstAfter(move.time) - 1;
        edit.changed(FrameRange{from, 1}.joined({move.index, 1}));
    }
}

void removeMarkers(WexaData data, std::span<const FrameRange> runs)
{
    TrackEdit edit(data);
    if (!edit.timeTags) return;
    for (const FrameRange run : runs)
        if (tavoTrack_removeFrames(edit.track, run.first, run.count, 0) > 0) edit.changed();
}

}

WexaMarkersInterface itavo_makeMarkersTable()
{
    WexaMarkersInterface table;
    static_cast<WexaGuiInterface&>(table) = itavo_trackHead("markers");
    table.getNumMarkers = [](WexaData data) { return countOf(TrackRead(data)); };
    table.getColumnIndices = &getColumnIndices;
    table.visitMarkers = &visitMarkers;
    table.getMarkerTime = &getMarkerTime;
    table.getEndTime = &getEndTime;
    table.getNumColumns = [](WexaData data) { return TrackRead(data).cols; };
    table.getColumnRange = &getColumnRange;
    table.insertMarker = &insertMarker;
    table.moveMarkers = &moveMarkers;
    table.removeMarkers = &removeMarkers;
    table.setMarkerLabel = &setMarkerLabel;
    table.setMarkerValue = &setMarkerValue;
    table.getInspectorInterface = [] { return itavo_findGuiInterface(gensym("matrix")); };
    return table;
}

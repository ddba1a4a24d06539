// The tables "pixels", "buffer_pixels" and "sonogram". The values of a frame are counted row by row.

#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/statistics.h"
#include "gui/tables/usedRows.h"

namespace {

constexpr ValueRange unitRange{0, 1};

bool hasValue(const FrameData& frames, int frame, int index)
{
    return frames.values && frames.has(frame) && 0 <= index && index < frames.stride();
}

template <typename Table, typename Read>
Table makeImageTable(const WexaGuiInterface& head)
{
    Table table;
    static_cast<WexaGuiInterface&>(table) = head;
    table.getNumFrames = [](WexaData data) { return Read(data).numFrames; };
    table.getNumValues = [](WexaData data) { return Read(data).stride(); };
    table.getValueRange = [](WexaData data, FrameRange range) {
        const ValueRange found = itavo_findRange(Read(data), range, everyElement);
        return found == noValues ? unitRange : found;
    };
    table.getValueExtrema = [](WexaData data, FrameRange range) {
        const ValueExtrema found = itavo_findExtrema(Read(data), range, everyElement);
        return found.outer == noValues ? ValueExtrema{unitRange, unitRange} : found;
    };
    table.getValueDeviation = [](WexaData data) {
        const Read frames(data);
        return itavo_findDeviation(frames, frames.all(), everyElement);
    };
    return table;
}

template <typename Read, typename Edit>
WexaPixelsInterface makePixelsTable(const WexaGuiInterface& head)
{
    auto table = makeImageTable<WexaPixelsInterface, Read>(head);
    table.getValue = [](WexaData data, int frame, int index) {
        const Read frames(data);
        return hasValue(frames, frame, index) ? frames.value(frame, index) : 0.0;
    };
    table.setValue = [](WexaData data, int frame, int index, double value) {
        Edit edit(data);
        if (!hasValue(edit, frame, index)) return;
        itavo_useRowOf(edit, frame, index);
        edit.at(frame, index) = float(value);
        edit.changed({frame, 1});
    };
    return table;
}

}

WexaPixelsInterface itavo_makePixelsTable()
{
    return makePixelsTable<TrackRead, TrackEdit>(itavo_trackHead("pixels"));
}

WexaPixelsInterface itavo_makeBufferPixelsTable()
{
    return makePixelsTable<BufferRead, BufferEdit>(itavo_bufferHead("buffer_pixels", "pixels"));
}

WexaImageInterface itavo_makeSonogramTable()
{
    return makeImageTable<WexaImageInterface, TrackRead>(itavo_trackHead("sonogram"));
}

// The table "traces". Rows that a frame doesn't use have no points, and aren't counted.

#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"

namespace {

void setTracePoint(WexaData data, int frame, int row, int column, double number)
{
    TrackEdit edit(data);
    if (!edit.hasColumn(column) || !edit.has(frame) || row < 0 || row >= edit.numRows(frame)) return;
    if (!isFiniteValue(number)) return;
    edit.at(frame, row * edit.cols + column) = float(number);
    edit.changed({frame, 1});
}

ValueRange getValueRange(WexaData data, int column, FrameRange range)
{
    const TrackRead frames(data);
    ValueRange found = noValues;
    if (!frames.hasColumn(column)) return found;
    range = frames.clip(range);
    for (int frame = range.first; frame < range.end(); ++frame) {
        const float* value = frames.frame(frame) + column;
        for (int rows = frames.numRows(frame); rows > 0; --rows, value += frames.cols)
            if (isFiniteValue(*value)) found = found.joined({*value, *value});
    }
    return found;
}

}

WexaTracesInterface itavo_makeTracesTable()
{
    WexaTracesInterface table;
    static_cast<WexaGuiInterface&>(table) = itavo_trackHead("traces");
    table.getColumnIndex = [](WexaData data, const char* name) {
        return itavo_findColumn(trackOf(data), name);
    };
    table.setTracePoint = &setTracePoint;
    table.getValueRange = &getValueRange;
    return table;
}

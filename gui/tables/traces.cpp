// The table "traces". Rows that a frame doesn't use have no points, and aren't counted.

#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/statistics.h"

namespace {

void setTracePoint(WexaData data, int frame, int row, int column, double number)
{
    TrackEdit edit(data);
    if (!edit.hasColumn(column) || !edit.has(frame) || row < 0 || row >= edit.numRows(frame)) return;
    if (!isFiniteValue(number)) return;
    edit.at(frame, row * edit.cols + column) = float(number);
    edit.changed({frame, 1});
}

ValueRange getTraceValueRange(WexaData data, int valueColumn, int thicknessColumn, FrameRange range)
{
    const TrackRead frames(data);
    ValueRange covered = noValues;
    if (!frames.hasColumn(valueColumn)) return covered;
    const bool isThick = frames.hasColumn(thicknessColumn);
    range = frames.clip(range);
    for (int frame = range.first; frame < range.end(); ++frame) {
        const float* point = frames.frame(frame);
        for (int rows = frames.numRows(frame); rows > 0; --rows, point += frames.cols) {
            const double value = point[valueColumn];
            const double half =
                isThick && isFiniteValue(point[thicknessColumn]) ? point[thicknessColumn] / 2 : 0;
            if (isFiniteValue(value)) covered = covered.joined({value - half, value + half});
        }
    }
    return covered;
}

ValueRange getValueRange(WexaData data, int column)
{
    const TrackRead frames(data);
    return frames.hasColumn(column) ? itavo_findRange(frames, frames.all(), column) : noValues;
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
    table.getTraceValueRange = &getTraceValueRange;
    table.getValueRange = &getValueRange;
    return table;
}

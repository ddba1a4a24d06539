// The table "traces". Rows that a frame doesn't use are no points, and count for nothing.

#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/statistics.h"

#include <cmath>

namespace {

bool hasColumn(const FrameData& frames, int column)
{
    return frames.values && column >= 0 && column < frames.cols;
}

bool isFiniteFloat(double number)
{
    return std::abs(number) <= std::numeric_limits<float>::max();
}

void setTracePoint(WexaData data, int frame, int row, int column, double number)
{
    TrackEdit edit(data);
    if (!hasColumn(edit, column) || !edit.has(frame) || row < 0 || row >= edit.numRows(frame)) return;
    if (!isFiniteFloat(number)) return;
    edit.at(frame, row * edit.cols + column) = float(number);
    edit.changed({frame, 1});
}

ValueRange getTraceValueRange(WexaData data, int valueColumn, int thicknessColumn, FrameRange range)
{
    const TrackRead frames(data);
    ValueRange covered = noValues;
    if (!hasColumn(frames, valueColumn)) return covered;
    const bool isThick = hasColumn(frames, thicknessColumn);
    range = frames.clip(range);
    for (int frame = range.first; frame < range.end(); ++frame) {
        const float* point = frames.frame(frame);
        for (int rows = frames.numRows(frame); rows > 0; --rows, point += frames.cols) {
            const double value = point[valueColumn];
            const double half =
                isThick && isFiniteFloat(point[thicknessColumn]) ? point[thicknessColumn] / 2 : 0;
            if (isFiniteFloat(value)) covered = covered.joined({value - half, value + half});
        }
    }
    return covered;
}

ValueRange getValueRange(WexaData data, int column)
{
    const TrackRead frames(data);
    return hasColumn(frames, column) ? itavo_findRange(frames, frames.all(), column) : noValues;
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

// The tables "matrix" and "buffer_matrix": a row for each frame, and the table of the matrix inside one
// frame.
//
// A track's columns are its time, if it has time tags, its values, and its extra element, if it has one. A
// frame of several rows and several columns is one cell, which can be opened.

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/cells.h"
#include "gui/tables/fullTrack.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/watches.h"

#include <cmath>
#include <cstdio>

namespace {

template <typename... Values>
std::string formatted(const char* format, Values... values)
{
    char text[128];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

bool holdsMatrices(const TavoTrack& track)
{
    return track.rows > 1 && track.cols > 1;
}

/** The indices of a track's columns, -1 for columns that it doesn't have. */
struct Columns
{
    explicit Columns(const TavoTrack& track)
        : time(track.timeTags ? 0 : -1), values{time + 1,
                                                holdsMatrices(track) ? 1 : int(tavoTrack_frameSize(&track))},
          extra(track.extraType != TavoExtraNone ? values.end() : -1)
    {}
    int count() const { return values.end() + (extra >= 0); }
    bool has(int column) const { return column >= 0 && column < count(); }

    int time;
    FrameRange values;
    int extra;
};

std::string describeFrame(const FrameData& frames, int frame)
{
    const int rows = frames.numRows(frame);
    return formatted("[%s %d %d]", rows == 1 ? "vector" : "matrix", frames.cols, rows);
}

std::string nameOfValues(const TavoTrack& track, int column, const char* unnamedFirst)
{
    const ContainerLock lock(track.owner);
    const t_symbol* name =
        track.owner ? tavoContainer_getTrackMxColName(track.owner, track.trackIndex, column) : nullptr;
    return name ? name->s_name : column == 0 ? unnamedFirst : std::to_string(column);
}

// The frames of a track

std::string getColumnName(WexaData data, int column)
{
    const TavoTrack& track = *trackOf(data);
    const Columns columns(track);
    if (column == columns.time) return "[time]";
    if (column == columns.extra) {
        const t_symbol* type =
            track.extraType == TavoExtraLabel ? gensym("label") : tavoType_getName(track.extraType);
        return std::string("[") + (type ? type->s_name : "?") + "]";
    }
    column -= columns.values.first;
    if (holdsMatrices(track))
        return formatted("[matrix %d %d%s]", track.cols, track.rows, track.varRows ? "*" : "");
    if (track.rows > 1) return column == 0 ? "row: 0" : std::to_string(column);
    return nameOfValues(track, column, track.cols == 1 ? "[scalar]" : "col: 0");
}

Cell getCell(WexaData data, int row, int column)
{
    const TrackRead frames(data);
    const Columns columns(*trackOf(data));
    if (!frames.has(row) || !columns.has(column)) return {};
    if (column == columns.time) return {.type = CellType::time, .value = frames.time(row)};
    if (column == columns.extra) return symbolCell(tavoTrack_getExtraSym(trackOf(data), row));
    if (holdsMatrices(*trackOf(data)))
        return {.type = CellType::description, .text = describeFrame(frames, row)};
    const int element = column - columns.values.first;
    return numberCell(element < frames.numRows(row) * frames.cols ? frames.value(row, element) : 0);
}

void setCellSymbol(WexaData data, int row, int column, const char* text)
{
    TrackEdit edit(data);
    if (!edit.has(row) || column != Columns(*edit.track).extra || !tavoTrack_hasSymbolicExtra(edit.track))
        return;
    tavoTrack_setExtraFromAtom(edit.track, row, gensym(text));
    edit.changed({row, 1});
}

void setCellValue(WexaData data, int row, int column, double value)
{
    TrackEdit edit(data);
    const Columns columns(*edit.track);
    if (!edit.has(row) || !columns.has(column)) return;
    if (column == columns.extra) return setCellSymbol(data, row, column, formatted("%.15g", value).c_str());
    if (column == columns.time) {
        if (!std::isfinite(value)) return;
        tavoTrack_setTimeSorted(edit.track, row, value);
        return edit.changed(edit.all());
    }
    const int element = column - columns.values.first;
    tavoTrack_growVarRows(edit.track, row, element / edit.cols + 1, true); // or the value would not be seen
    edit.at(row, element) = float(value);
    edit.changed({row, 1});
}

bool insertRow(WexaData data, int row)
{
    TrackEdit edit(data);
    if (row < 0 || row > edit.numFrames) return false;
    itavo_warnIfFull(edit, 1);
    if (tavoTrack_insertFrames(edit.track, row, 1, 0) < 1) return false;
    edit.changed();
    if (edit.timeTags) tavoTrack_setTimeClamped(edit.track, row, row > 0 ? edit.time(row - 1) : 0);
    if (edit.values) tavoTrack_growVarRows(edit.track, row, 1, true);
    if (edit.track->extraType == TavoExtraLabel) tavoTrack_setLabel(edit.track, row, gensym(""));
    return true;
}

// The rows of one frame. The data handle holds the frame's index and no pointer into the track's storage, so
// the frame may be moved or removed meanwhile.

struct OpenFrame
{
    OpenFrame(TavoTrack* track, int index) : hold(track), track(track), index(index) {}

    TavoTrackHold hold;
    TavoTrack* track;
    int index;
    int references = 1;
};

OpenFrame& frameOf(WexaData data)
{
    return *static_cast<OpenFrame*>(data.track);
}

template <typename Access>
struct FrameRows : Access
{
    explicit FrameRows(WexaData data)
        : Access(data.with(frameOf(data).track)), index(frameOf(data).index),
          count(this->has(index) ? this->numRows(index) : 0)
    {}
    bool hasCell(int row, int column) const
    {
        return row >= 0 && row < count && column >= 0 && column < this->cols;
    }

    const int index;
    const int count;
};

Cell getElement(WexaData data, int row, int column)
{
    const FrameRows<TrackRead> frame(data);
    return frame.hasCell(row, column) ? numberCell(frame.value(frame.index, row * frame.cols + column))
                                      : Cell{};
}

void setElement(WexaData data, int row, int column, double value)
{
    FrameRows<TrackEdit> frame(data);
    if (!frame.hasCell(row, column)) return;
    frame.at(frame.index, row * frame.cols + column) = float(value);
    frame.changed({frame.index, 1});
}

/** Moves the rows from `from` on to `to`, and leaves zeros where they were. */
void shiftRows(FrameRows<TrackEdit>& frame, int from, int to)
{
    const auto row = [&](int i) { return &frame.at(frame.index, 0) + std::ptrdiff_t(i) * frame.cols; };
    const int count = frame.count + to - from;
    if (to > from)
        std::fill(row(from), std::copy_backward(row(from), row(frame.count), row(count)), 0.f);
    else
        std::fill(std::copy(row(from), row(frame.count), row(to)), row(frame.count), 0.f);
    if (frame.rowCounts) frame.track->varRows[frame.place(frame.index)] = count;
    frame.changed({frame.index, 1});
}

bool insertFrameRow(WexaData data, int row)
{
    FrameRows<TrackEdit> frame(data);
    if (!frame.has(frame.index) || row < 0 || row > frame.count || frame.count == frame.rows) return false;
    shiftRows(frame, row, row + 1);
    return true;
}

void removeFrameRows(WexaData data, FrameRange rows)
{
    FrameRows<TrackEdit> frame(data);
    if (frame.hasCell(rows.first, 0) && rows.count > 0)
        shiftRows(frame, std::min(rows.end(), frame.count), rows.first);
}

WexaMatrixInterface makeFrameTable()
{
    const WexaGuiInterface ofTracks = itavo_trackHead("matrix");
    WexaMatrixInterface table = itavo_cellTable(itavo_containerHead("matrix"));
    table.lock = ofTracks.lock;
    table.tryLock = ofTracks.tryLock;
    table.unlock = ofTracks.unlock;
    table.retain = [](WexaData data) { ++frameOf(data).references; };
    table.release = [](WexaData data) {
        if (--frameOf(data).references == 0) delete &frameOf(data);
    };
    table.holdElement = [](WexaData data, int) {
        return itavo_holdFrame(data.with(frameOf(data).track), frameOf(data).index);
    };
    table.getCellLayout = [](WexaData) { return CellLayout{.numericCells = true}; };
    table.getRowOptions = [](WexaData) { return RowOptions{.rowsEditable = true}; };
    table.getNumRows = [](WexaData data) { return FrameRows<TrackRead>(data).count; };
    table.getNumColumns = [](WexaData data) { return frameOf(data).track->cols; };
    table.getColumnName = [](WexaData data, int column) {
        return nameOfValues(*frameOf(data).track, column, "col: 0");
    };
    table.getCell = &getElement;
    table.setCellValue = &setElement;
    table.insertRow = &insertFrameRow;
    table.removeRows = &removeFrameRows;
    return table;
}

InnerData getFrameTrack(WexaData data, int row)
{
    static const WexaMatrixInterface frameTable = makeFrameTable();
    const TrackRead frames(data);
    if (!frames.has(row) || !holdsMatrices(*trackOf(data))) return {};
    const std::string place = frames.timeTags ? formatted(" at time %g (index %d)", frames.time(row), row)
                                              : formatted(" at index %d", row);
    return {data.with(new OpenFrame(trackOf(data), row)), &frameTable, describeFrame(frames, row) + place};
}

// The samples of a buffer~

bool hasSample(const FrameData& samples, int frame, int channel)
{
    return samples.has(frame) && channel >= 0 && channel < samples.cols;
}

Cell getSample(WexaData data, int frame, int channel)
{
    const BufferRead samples(data);
    return hasSample(samples, frame, channel) ? numberCell(samples.value(frame, channel)) : Cell{};
}

void setSample(WexaData data, int frame, int channel, double value)
{
    BufferEdit samples(data);
    if (!hasSample(samples, frame, channel)) return;
    samples.at(frame, channel) = float(value);
    samples.changed({frame, 1});
}

}

WexaMatrixInterface itavo_makeMatrixTable()
{
    WexaMatrixInterface table = itavo_cellTable(itavo_trackHead("matrix"));
    table.getCellLayout = [](WexaData data) {
        const TavoTrack& track = *trackOf(data);
        return CellLayout{.numericCells = !holdsMatrices(track) && track.extraType == TavoExtraNone};
    };
    table.getRowOptions = [](WexaData) { return RowOptions{.rowsEditable = true}; };
    table.getNumRows = [](WexaData data) { return TrackRead(data).numFrames; };
    table.getNumColumns = [](WexaData data) { return Columns(*trackOf(data)).count(); };
    table.getColumnName = &getColumnName;
    table.getCell = &getCell;
    table.setCellValue = &setCellValue;
    table.setCellSymbol = &setCellSymbol;
    table.insertRow = &insertRow;
    table.removeRows = &itavo_removeFrames;
    table.getFrameTrack = &getFrameTrack;
    return table;
}

WexaMatrixInterface itavo_makeBufferMatrixTable()
{
    WexaMatrixInterface table = itavo_cellTable(itavo_bufferHead("buffer_matrix", "matrix"));
    table.getCellLayout = [](WexaData) { return CellLayout{.numericCells = true}; };
    table.getNumRows = [](WexaData data) { return BufferRead(data).numFrames; };
    table.getNumColumns = [](WexaData data) { return BufferRead(data).cols; };
    table.getCell = &getSample;
    table.setCellValue = &setSample;
    return table;
}

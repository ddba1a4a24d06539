// The tables "bpf", "multibpf" and "spline". They differ in which elements of a frame belong to which curve.

#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/usedRows.h"

#include <cmath>

namespace {

/** Tells whether the curves are the columns of the first row; otherwise they are the rows of the first
    column. */
using Layout = bool(const FrameData&);

bool singleLayout(const FrameData& frames)
{
    return frames.rows == 1;
}

bool multiLayout(const FrameData& frames)
{
    return frames.cols != 1 && (frames.rows <= frames.cols || frames.rowCounts);
}

template <Layout inColumns>
int getNumCurves(const FrameData& frames)
{
    if (!frames.values) return 0;
    return inColumns(frames) ? frames.cols : frames.rows;
}

template <Layout inColumns>
int getCurveElement(const FrameData& frames, int curve)
{
    if (curve < 0 || curve >= getNumCurves<inColumns>(frames)) return -1;
    return inColumns(frames) ? curve : curve * frames.cols;
}

/** Whether an edit may name a curve. In a track without values there are only times to edit. */
template <Layout inColumns>
bool hasCurve(const FrameData& frames, int curve)
{
    return !frames.values || getCurveElement<inColumns>(frames, curve) >= 0;
}

template <Layout inColumns>
void setValue(TrackEdit& edit, int curve, int index, double value)
{
    const int element = getCurveElement<inColumns>(edit, curve);
    if (element >= 0) edit.at(index, element) = float(value);
}

/** Makes a frame use the row that holds a curve. */
template <Layout inColumns>
void useRowOf(TrackEdit& edit, int curve, int index)
{
    const int element = getCurveElement<inColumns>(edit, curve);
    if (element >= 0) itavo_useRowOf(edit, index, element);
}

template <Layout inColumns>
void setPoint(WexaData data, int curve, int index, CurvePoint point)
{
    TrackEdit edit(data);
    if (!edit.timeTags || !edit.has(index) || std::isnan(point.time)) return;
    if (!hasCurve<inColumns>(edit, curve)) return;
    tavoTrack_setTimeClamped(edit.track, index, point.time);
    useRowOf<inColumns>(edit, curve, index);
    setValue<inColumns>(edit, curve, index, point.value);
    edit.changed({index, 1});
}

/** The value that an element of a new frame gets between its neighbours. The first and the last frame have only one
    neighbour, and get its value. */
double valueBetweenNeighbours(const FrameData& frames, int element, int index)
{
    const int before = index > 0 ? index - 1 : index + 1,
              after = frames.has(index + 1) ? index + 1 : index - 1;
    const double start = frames.time(before), extent = frames.time(after) - start;
    const double share = extent > 0 && std::isfinite(extent) ? (frames.time(index) - start) / extent : 0;
    return std::lerp(frames.value(before, element), frames.value(after, element), share);
}

/** Gives a new frame the values that all curves have there already, so that they keep their way. */
void continueCurves(TrackEdit& edit, int index)
{
    const int filled = edit.values && edit.numFrames > 1 ? edit.numRows(index) * edit.cols : 0;
    for (int element = 0; element < filled; ++element)
        edit.at(index, element) = float(valueBetweenNeighbours(edit, element, index));
}

std::optional<int> insertIntoOneCurve(WexaData data, int curve, CurvePoint point)
{
    TrackEdit edit(data);
    if (!hasCurve<singleLayout>(edit, curve)) return std::nullopt;
    const std::optional<int> index = itavo_insertTimedFrame(edit, point.time);
    if (!index) return index;
    useRowOf<singleLayout>(edit, curve, *index);
    continueCurves(edit, *index);
    setValue<singleLayout>(edit, curve, *index, point.value);
    return index;
}

/** Without a curve (-1), and in an empty track, the point belongs to all of them. */
std::optional<int> insertIntoAllCurves(WexaData data, int curve, CurvePoint point)
{
    TrackEdit edit(data);
    if (curve >= 0 && !hasCurve<multiLayout>(edit, curve)) return std::nullopt;
    const std::optional<int> index = itavo_insertTimedFrame(edit, point.time);
    if (!index) return index;
    const int curves = getNumCurves<multiLayout>(edit);
    if (!multiLayout(edit) && *index > 0) useRowOf<multiLayout>(edit, edit.numRows(*index - 1) - 1, *index);
    useRowOf<multiLayout>(edit, curve < 0 ? curves - 1 : curve, *index);
    continueCurves(edit, *index);
    const bool isForAll = curve < 0 || edit.numFrames == 1;
    for (int other = 0; other < curves; ++other)
        if (isForAll || other == curve) setValue<multiLayout>(edit, other, *index, point.value);
    return index;
}

/** The element that holds the time of a control point; the next element holds its value. -1 if the frame has
    no room for it. */
int getControlElement(const FrameData& frames, int curve, int index, ControlPoint which)
{
    const int element = getCurveElement<singleLayout>(frames, curve);
    const int column = which == ControlPoint::first ? 1 : 3;
    return element < 0 || frames.rows < 2 || column + 1 >= frames.cols || !frames.has(index)
               ? -1
               : element + column;
}

std::optional<CurvePoint> getControlPoint(const FrameData& frames, int curve, int index, ControlPoint which)
{
    const int element = getControlElement(frames, curve, index, which);
    if (element < 0) return std::nullopt;
    return CurvePoint{frames.value(index, element), frames.value(index, element + 1)};
}

void setControlPoint(WexaData data, int curve, int index, ControlPoint which, CurvePoint point)
{
    TrackEdit edit(data);
    const int element = getControlElement(edit, curve, index, which);
    if (element < 0) return;
    edit.at(index, element) = float(point.time);
    edit.at(index, element + 1) = float(point.value);
    edit.changed({index, 1});
}

template <typename Table, Layout inColumns>
Table makeTable(const char* name)
{
    Table table;
    static_cast<WexaGuiInterface&>(table) = itavo_trackHead(name);
    table.getCurveElement = &getCurveElement<inColumns>;
    table.insertPoint = inColumns == multiLayout ? &insertIntoAllCurves : &insertIntoOneCurve;
    table.setPoint = &setPoint<inColumns>;
    table.removePoints = &itavo_removeFrames;
    return table;
}

}

WexaBpfInterface itavo_makeBpfTable()
{
    return makeTable<WexaBpfInterface, singleLayout>("bpf");
}

WexaMultibpfInterface itavo_makeMultibpfTable()
{
    auto table = makeTable<WexaMultibpfInterface, multiLayout>("multibpf");
    table.getNumCurves = &getNumCurves<multiLayout>;
    table.getCurveName = [](WexaData data, int curve) {
        return itavo_getColumnName(trackOf(data), curve, "bpf");
    };
    table.getCurveIndex = [](WexaData data, const char* name) {
        return itavo_findColumn(trackOf(data), name);
    };
    table.getCurveInterface = [](WexaData data, int curve) {
        // Not the table "bpf", which counts the curves of some matrices in another way.
        static const auto oneOfAll = makeTable<WexaBpfInterface, multiLayout>("bpf");
        return InnerData{data, &oneOfAll, itavo_getColumnName(nullptr, curve, "bpf")};
    };
    return table;
}

WexaSplineInterface itavo_makeSplineTable()
{
    auto table = makeTable<WexaSplineInterface, singleLayout>("spline");
    table.getControlPoint = &getControlPoint;
    table.setControlPoint = &setControlPoint;
    return table;
}

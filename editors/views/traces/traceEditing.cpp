// The selection of the traces view, and the drag that changes the points in it.
//
// Unlike that of other views, this drag writes at every step; each step commits once.

#include "editors/framework/drawing/colours.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/views/traces/tracesEditor.h"

namespace {

constexpr double reachOfThinLines = 2; // pixels to either side; with it a line can be made thick again

/** The frame whose segment holds a time. The last frame has none. */
std::optional<int> frameAtTime(const FrameData& frames, double time)
{
    const int next = frames.firstAfter(time);
    return next > 0 && next < frames.numFrames ? std::optional(next - 1) : std::nullopt;
}

/** By how much a pixel of a drag changes a colour value. */
double colourStepFor(ValueRange colours)
{
    const double extent = colours.extent();
    return extent < 10 ? 0.01f : extent < 100 ? 0.1f : extent < 1000 ? 1 : 10;
}

}

// The selection

void TracesEditor::select(ValueRange range)
{
    band.range = range;
    hasSelection = true;
}

/** The start of the selection stays as the place for a paste. */
void TracesEditor::clearSelection()
{
    band.range.upper = band.range.lower;
    hasSelection = false;
}

Indices TracesEditor::getSelectionData() const
{
    if (selectsNothing()) return {};
    return {saturatedInt(band.range.lower), saturatedInt(band.range.upper)};
}

void TracesEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    if (const std::optional<ValueRange> span = getSpanOf(indices, asRanges)) {
        select(*span);
        const bool isBeforeFrames = !isTagged() && span->upper < 0; // -1 stands for no selection
        if (selectsNothing() || isBeforeFrames) clearSelection();
    }
    refresh(Stale::nothing);
}

/** Selected times stay. Selected frame numbers follow their frames. They include the last frame, while
    `followStretch` expects the place behind it. */
void TracesEditor::followSelectedFrames(FollowMoves)
{
    if (isTagged()) return;
    ++band.range.upper;
    followStretch(band);
    --band.range.upper;
    const bool isGone = band.range.upper < std::floor(band.range.lower); // a drag may begin within a frame
    if (!hasSelection || isGone) clearSelection();
}

SelectionRecord TracesEditor::getSelection() const
{
    const auto [start, end] = isTagged() ? band.range : getTimesOf(*this, band.range);
    return {between(start, end), {}};
}

void TracesEditor::setSelection(ValueRange times)
{
    select(isTagged() ? between(times.lower, times.upper) : getFramesAround(*this, times));
}

void TracesEditor::drawSelection(Graphics& g)
{
    if (selectsNothing()) return;
    const auto [start, end] = between(band.range.lower, band.range.upper);
    if (isTagged()) return drawSelectionBand(g, {pixelOfDomain(start), pixelOfDomain(end)});
    drawSelectionBand(g,
                      {double(domainToPixel(std::trunc(start))), double(domainToPixel(std::trunc(end) + 1))});
}

// The mouse

double TracesEditor::positionAt(double along) const
{
    return isTagged() ? domainAtPixel(along) : getDomainResolution(along);
}

/** What is selected by a press within the thickness of a trace: the times of its segment, or its frame. */
std::optional<ValueRange> TracesEditor::hitTraceAt(Pixel pixel) const
{
    const TraceFrames frames = read(data);
    const double position = positionAt(getAxes().fromXY(pixel).along), level = valueAt(pixel);
    const int frame =
        frames.timeTags ? frameAtTime(frames, position).value_or(-1) : saturatedInt(std::floor(position));
    if (frame < 0 || frame >= frames.size() || (!frames.timeTags && !params.hasColumn(value)))
        return std::nullopt;

    const int next = std::min(frame + 1, frames.size() - 1);
    const ValueRange segment = frames.timeTags ? ValueRange{frames.time(frame), frames.time(next)}
                                               : ValueRange{double(frame), double(next)};
    const double share = look.steps ? 0 : shareOf(position, segment);
    TraceRows here, behind;
    frames.listTraces(frame, here);
    frames.listTraces(next, behind);
    const double leastReach = frames.columns.thickness < 0
                                  ? 0
                                  : reachOfThinLines / std::abs(oneIfZero(getPlot().value.pixelsPerUnit));
    const auto isWithin = [&](ValueRange band) {
        return std::abs(level - std::midpoint(band.lower, band.upper)) <
               std::max(band.extent() / 2, leastReach);
    };
    bool isHit = false;
    forEachSharedTrace(here, behind, [&](TraceRow from, TraceRow to) {
        const ValueRange start = getBand(frames.point(frame, from.row), params[thickness]);
        const ValueRange end = share > 0 ? getBand(frames.point(next, to.row), params[thickness]) : start;
        const ValueRange band{std::lerp(start.lower, end.lower, share),
                              std::lerp(start.upper, end.upper, share)};
        // Without time tags the press selects a frame, whose own point is hit all along it.
        isHit |= isWithin(band) || (!frames.timeTags && isWithin(start));
    });
    if (!isHit) return std::nullopt;
    return frames.timeTags ? segment : ValueRange{segment.lower, segment.lower};
}

void TracesEditor::selectHit(ValueRange hit, bool extend)
{
    const bool isCovered = hasSelection && band.range.joined(hit) == band.range;
    if (!isCovered) select(extend && hasSelection ? band.range.joined(hit) : hit);
}

void TracesEditor::toolSelectAt(const MouseDrag& mouse)
{
    const std::optional<ValueRange> hit = hitTraceAt(mouse.press);
    gestures.dragging = hit.has_value();
    gestures.areaSelecting = !hit;
    dragged = value;
    lastPointer = mouse.press;
    if (hit) return selectHit(*hit, mouse.shift);

    const double position = positionAt(getAxes().fromXY(mouse.press).along);
    if (mouse.shift && hasSelection) return band.grabNearerEnd(position);
    clearSelection();
    band.press(position, mouse.shift);
    hasSelection = mouse.shift;
}

void TracesEditor::toolClickAt(Pixel pixel, bool extend)
{
    toolSelectAt({.press = pixel, .distance = {}, .shift = extend});
    dragged = extend ? colour : thickness;
}

void TracesEditor::setSelectionRectangle(const MouseDrag& mouse)
{
    const FrameAccess frames(traces(), data);
    const int last = std::max(frames.numFrames - 1, 0);
    const double end = frames.timeTags && frames.has(last) ? frames.time(last) : last;
    const double start = frames.timeTags ? getStartOfTimes(frames) : 0;
    band.drag(positionAt(getAxes().fromXY(mouse.pointer()).along), {start, end});
    hasSelection = true;
    if (band.isEmpty()) clearSelection(); // all of it is beside the data
    refresh(Stale::nothing);
}

void TracesEditor::endAreaSelection()
{
    ParameterEditor::endAreaSelection();
    if (!selectsNothing()) snapToFrames();
    refresh(Stale::nothing);
}

void TracesEditor::snapToFrames()
{
    auto& [start, end] = band.range;
    const FrameAccess frames(traces(), data);
    if (!frames.timeTags) {
        start = std::trunc(start);
        end = std::trunc(end);
        return;
    }
    if (const auto frame = frameAtTime(frames, start)) start = frames.time(*frame);
    if (const auto frame = frameAtTime(frames, end); frame && frames.time(*frame) < end)
        end = frames.time(*frame + 1);
}

/**
    The frames that a drag changes. With time tags these are the frames whose segments are selected, and the
    last frame if the selection goes beyond it.
*/
FrameRange TracesEditor::getEditedFrames(const TraceFrames& frames) const
{
    const auto [start, end] = band.range;
    if (!hasSelection || frames.size() == 0) return {};
    if (!frames.timeTags)
        return frames.clip({saturatedInt(start), saturatedInt(end) - saturatedInt(start) + 1});
    const int first = std::max(frames.firstAfter(start) - 1, 0);
    const int behind = end > frames.time(frames.size() - 1) ? frames.size() : frames.firstAfter(end) - 1;
    return frames.clip({first, behind - first});
}

void TracesEditor::dragSelectionTo(const MouseDrag& mouse)
{
    const Plot plot = getPlot();
    const Pixel step = mouse.pointer() - std::exchange(lastPointer, mouse.pointer());
    const double across = plot.axes.distance(step).across;
    const double rise = across / oneIfZero(plot.value.pixelsPerUnit);
    if (!isDragging() || rise == 0) return;
    const double recolouring = std::copysign(across, rise) * colourStepFor(params[colour].display.range);

    const DataEdit oneCommit(traces(), data);
    const TraceFrames frames = read(data);
    const int column =
        std::array{frames.columns.value, frames.columns.colour, frames.columns.thickness}[dragged];
    const double change = std::array{rise, recolouring, 2 * rise}[dragged];
    if (column < 0) return;
    const FrameRange edited = getEditedFrames(frames);
    const double least = dragged == thickness ? 0 : -std::numeric_limits<double>::infinity();
    for (int frame = edited.first; frame < edited.end(); ++frame)
        for (int row = 0; row < frames.numRows(frame); ++row)
            traces().setTracePoint(data, frame, row, column,
                                   std::max(frames.value(frame, row * frames.cols + column) + change, least));
    refresh(Stale::data);
}

// The edits of a scatter plot: moving, resizing, connecting, deleting and drawing points.
//
// Each reads the data and writes under one lock, so what it changes is what is there, and each track commits once.

#include "editors/framework/editing/editMessage.h"
#include "editors/framework/editing/indexSelection.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/views/scatter/scatterplotEditor.h"

using namespace scatter;

namespace {

constexpr size_t longestSetMessage = 512; // atoms; patches hear no more of a larger move

struct Move
{
    const Cloud* cloud;
    int point;
    Place from, to;
};

void postMoves(const WexaEditor& view, const std::vector<Move>& moves)
{
    EditMessage message(view, {"set"});
    size_t length = 1;
    for (const Move& move : moves) {
        if (length >= longestSetMessage) break;
        for (const EditorAtom& atom : {EditorAtom(move.point), EditorAtom(move.to.x), EditorAtom(move.to.y)})
            if (length++ < longestSetMessage) message.add({atom});
    }
    message.post();
}

/** What the track holds in place of a value that was written to it: a time may have been stopped by a
    neighbour's. */
double getStored(const WexaScatterplotInterface& table, WexaData data, int point, ScatterValue written)
{
    table.getPointParams(data, written.code, point, {&written.value, 1});
    return written.value;
}

/** What the column must hold for a side of so many pixels. */
double valueOfSide(const Figures& figures, const Dimension& dimension, double pixels)
{
    const bool isFixed = dimension.isFixed(figures.params);
    return unmapLinearly(figures.params[dimension.sizeIn(figures.params)],
                         isFixed ? pixels : pixels / oneIfZero(figures.pixelsPerUnit(dimension)));
}

}

// Drags

void ScatterplotEditor::toolClickAt(Pixel pixel, bool)
{
    readData();
    forgetGesture();
    const std::optional<Pick> point = hitTestPoint(pixel);
    if (point && (params.hasColumn(domainDimension.sizeIn(params)) ||
                  params.hasColumn(valueDimension.sizeIn(params)))) {
        pressPoint(*point, {});
        drag->kind = Drag::resize;
    }
    refresh(Stale::nothing);
}

void ScatterplotEditor::dragSelectionTo(const MouseDrag& mouse)
{
    if (!drag) return;
    const Pixel distance = mouse.distance;
    if (drag->keepsToAxis && !drag->axis && !distance.isOrigin())
        drag->axis = std::abs(distance.y) < std::abs(distance.x) ? Pixel(1, 0) : Pixel(0, 1);
    drag->offset = distance * drag->axis.value_or(Pixel(1, 1));
}

void ScatterplotEditor::toolEditAt(const MouseDrag& mouse)
{
    toolSelectAt(mouse);
    gestures.dragging = false; // there is nothing to preview
}

void ScatterplotEditor::toolDragAt(const MouseDrag& mouse)
{
    dragSelectionTo(mouse);
    if (!isConnecting()) applyDragOffset(); // or every point on the way would be connected
}

void ScatterplotEditor::endDragging()
{
    isConnecting() ? connectAnchor() : applyDragOffset();
    forgetGesture();
    refresh(Stale::nothing);
}

void ScatterplotEditor::forgetGesture()
{
    drag.reset();
    isRectangleSelected = false;
    gestures.dragging = false;
}

std::vector<WexaEditor::Element> ScatterplotEditor::getHeldElements() const
{
    if (!drag) return {};
    std::map<int, int> lastOfBuffer{{drag->anchor.buffer, drag->anchor.index}};
    for (const auto [buffer, point] : selectedPoints)
        lastOfBuffer[buffer] = std::max(lastOfBuffer[buffer], point);
    std::vector<Element> held;
    for (const auto& [buffer, point] : lastOfBuffer)
        if (const auto cloud = clouds.find(buffer); cloud != clouds.end())
            held.push_back({cloud->second->data(), point});
    return held;
}

void ScatterplotEditor::dropEdit()
{
    if (drag) clearSelection();
    forgetGesture();
    ParameterEditor::dropEdit();
}

void ScatterplotEditor::applyDragOffset()
{
    if (!drag || drag->pending().isOrigin()) return;
    const Pixel offset = drag->pending();
    drag->applied = drag->offset;
    drag->kind == Drag::resize ? resizeSelection(offset) : moveSelection(offset);
    handleTrackChange(TrackChange::everything, true);
}

void ScatterplotEditor::moveSelection(Pixel offset)
{
    const Plot plot = getPlot();
    const AxisPoint distance = plot.axes.distance(offset);
    const double dx = distance.along / oneIfZero(plot.domain.pixelsPerUnit);
    const double dy = distance.across / oneIfZero(plot.value.pixelsPerUnit);
    std::vector<Move> moves;
    {
        const DataEdit edit(points(), data);
        readData();
        if (!drag) return;
        for (const auto [buffer, point] : selectedPoints) {
            const Cloud* cloud = clouds.at(buffer).get();
            const Place place(cloud->value(Param::x, point), cloud->value(Param::y, point));
            if (place.isFinite()) moves.push_back({cloud, point, place, place + Place(dx, dy)});
        }
        if (moves.empty()) return;
        // A time stays between its neighbours', so the frames in front have to make way first.
        const bool toLater = (ownCloud->codeOf(Param::x) == scatterColumnTime ? dx : dy) > 0;
        std::vector<Move> inTurn = moves;
        std::ranges::sort(inTurn, {}, [&](const Move& move) { return toLater ? -move.point : move.point; });
        for (const Move& move : inTurn) {
            points().setPointParam(move.cloud->data(), move.point, {move.to.x, move.cloud->codeOf(Param::x)});
            points().setPointParam(move.cloud->data(), move.point, {move.to.y, move.cloud->codeOf(Param::y)});
        }
        for (Move& move : moves) {
            const WexaData of = move.cloud->data();
            move.to.x = getStored(points(), of, move.point, {move.to.x, move.cloud->codeOf(Param::x)});
            move.to.y = getStored(points(), of, move.point, {move.to.y, move.cloud->codeOf(Param::y)});
        }
        std::erase_if(moves, [](const Move& move) { return move.to == move.from; });
    }
    if (!moves.empty()) postMoves(*this, moves);
}

void ScatterplotEditor::resizeSelection(Pixel offset)
{
    const DataEdit edit(points(), data);
    readData();
    if (!drag) return;
    for (const Pick pick : selectedPoints) {
        const Figures figures = figuresOf(pick);
        const auto resize = [&](const Dimension& dimension, double side, int by) {
            if (by == 0) return;
            points().setPointParam(figures.cloud.data(), pick.index,
                                   {valueOfSide(figures, dimension, std::max(side + by, 0.0)),
                                    params[dimension.sizeIn(params)].column});
        };
        // Where one column holds both sides, the greater movement counts.
        const Size size = figures.size(pick.index);
        const bool widthCounts = std::abs(offset.x) > std::abs(offset.y);
        if (!widthCounts) resize(domainDimension, size.x, offset.x);
        resize(valueDimension, size.y, offset.y);
        if (widthCounts) resize(domainDimension, size.x, offset.x);
    }
}

/** A connection can't leave its buffer. */
std::optional<Pick> ScatterplotEditor::findConnectionTarget() const
{
    const std::optional<Pick> target = hitTestPoint(drag->press + drag->offset);
    return target && target->buffer == drag->anchor.buffer ? target : std::nullopt;
}

/** Gives a new connection, whose frame holds zeros, the means of the others, or else the defaults. */
void ScatterplotEditor::giveUsualLook(const Cloud& cloud, WexaData links, int frame)
{
    for (int param = connectionStyle; isOfConnections(param); ++param) {
        if (!params.hasColumn(param)) continue;
        double sum = 0;
        for (int other = 0; other < frame; ++other) sum += cloud.value(Param(param), other);
        const double usual = frame > 0 ? sum / frame : std::max(params[param].defaultValue, 0.0);
        points().setPointParam(links, frame, {usual, params[param].column});
    }
}

void ScatterplotEditor::connectAnchor()
{
    {
        const DataEdit edit(points(), data);
        readData();
        const std::optional<Pick> target = drag ? findConnectionTarget() : std::nullopt;
        if (!target) return;
        const Cloud& cloud = *clouds.at(target->buffer);
        const WexaData links = cloud.data().with(points().getConnectionTrack(cloud.data(), linkedSlot()));
        const int count = links.track ? getNumElements(links) : 0;
        points().connect(cloud.data(), drag->anchor.index, target->index);
        if (links.track && getNumElements(links) > count) giveUsualLook(cloud, links, count);
    }
    handleTrackChange(TrackChange::linkedTrack, true);
}

// Deleting

bool ScatterplotEditor::keyPressed(const juce::KeyPress& key)
{
    if (!isDeleteKey(key)) return false;
    if (!selectedPoints.empty() || !selectedConnections.empty()) deleteSelection();
    return true;
}

void ScatterplotEditor::deleteSelection()
{
    std::map<int, Indices> deleted;
    {
        const DataEdit edit(points(), data);
        readData();
        for (const auto [buffer, index] : selectedConnections) {
            const Cloud& cloud = *clouds.at(buffer);
            const ScatterConnection& connection = cloud.connections()[size_t(index)];
            points().disconnect(cloud.data(), connection.from, connection.to);
        }
        for (const auto [buffer, point] : selectedPoints) deleted[buffer].push_back(point);
        for (const auto& [buffer, indices] : deleted) {
            const Cloud& cloud = *clouds.at(buffer);
            IndexSelection frames;
            frames.assign(indices, false, cloud.size());
            for (const FrameRange run : frames.runsFromLast()) points().removePoints(cloud.data(), run);
        }
    }
    clearSelection();
    forgetGesture();
    for (const auto& [buffer, indices] : deleted) {
        EditMessage message = getAllBuffersVisible() ? EditMessage(*this, {"buffer", buffer, "delete"})
                                                     : EditMessage(*this, {"delete"});
        for (const int index : indices) message.add({index});
        message.post();
    }
    handleTrackChange(TrackChange::everything, true);
}

// Drawing

std::optional<int> ScatterplotEditor::insertPointAt(Pixel pixel)
{
    const DataEdit edit(points(), data);
    readData();
    if (!ownCloud) return std::nullopt;
    std::set<int> meanColumns;
    for (int param = Param::y + 1; !isOfConnections(param); ++param)
        if (params.hasColumn(param)) meanColumns.insert(params[param].column);
    // The place comes last, because it wins if its column has another use, too.
    const std::array values{ScatterValue{1, ownCloud->codeOf(active)},
                            ScatterValue{domainAt(pixel), ownCloud->codeOf(Param::x)},
                            ScatterValue{valueAt(pixel), ownCloud->codeOf(Param::y)}};
    return points().insertPoint(data, values, Indices(meanColumns.begin(), meanColumns.end()));
}

void ScatterplotEditor::toolDrawAt(Pixel pixel, bool extend)
{
    if (!extend) clearSelection();
    forgetGesture();
    gestures.drawing = container.getToolParameter() > 0;
    const std::optional<int> index = insertPointAt(pixel);
    if (!index) return;
    const double x = getStored(points(), data, *index, {domainAt(pixel), ownCloud->codeOf(Param::x)});
    const double y = getStored(points(), data, *index, {valueAt(pixel), ownCloud->codeOf(Param::y)});
    EditMessage(*this, {"add", x, y}).post();
    handleTrackChange(TrackChange::everything, true);
    if (!ownCloud || !ownCloud->has(*index)) return;
    const Pick point{ownCloud->buffer(), *index};
    selectedPoints.add(point);
    if (!gestures.drawing) pressPoint(point, {.press = pixel, .distance = {}, .shift = extend});
}

void ScatterplotEditor::toolDrawTo(const MouseDrag& mouse)
{
    gestures.drawing = true;
    drawPosition = mouse.pointer();
    if (!drawingTimer.isTimerRunning())
        drawingTimer.startTimer(std::max(saturatedInt(container.getToolParameter()), 1));
}

void ScatterplotEditor::onDrawingTimer()
{
    if (!container.mayEdit(*this)) return endDrawing();
    if (!insertPointAt(drawPosition)) return;
    selectedPoints.clear();
    refresh(Stale::data);
    listener.editorCommand(EditorCommand::refresh);
}

void ScatterplotEditor::endDrawing()
{
    gestures.drawing = false;
    drawingTimer.stopTimer();
}

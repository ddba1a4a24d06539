// Selecting frames, drawing with the pencil, and the keys of sampled views.
//
// An edit goes through the table, which commits it, and comes back as a change of the track. The patch is
// told "set", the channel if the view has several, and the first and the last frame.

#include "editors/framework/editing/domainEnd.h"
#include "editors/framework/editing/editMessage.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/editor/sampledDomain.h"
#include "editors/views/wave/sampledEditor.h"

#include <ranges>

namespace {

constexpr int arrowKeysDelay = 500;   // ms
constexpr int narrowestSelection = 2; // pixels, for keys that shrink it

FrameRange fromFirstToLast(Interval<int> frames)
{
    return {frames.lower, frames.extent() + 1};
}

}

// The selection

Interval<int> SampledEditor::getSelectedFrames() const
{
    const ValueRange ordered = between(selection.range.lower, selection.range.upper);
    return {saturatedInt(ordered.lower), saturatedInt(ordered.upper)};
}

Indices SampledEditor::getSelectionData() const
{
    const auto [first, last] = getSelectedFrames();
    return first == last ? Indices() : Indices{first, last};
}

void SampledEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    selection.range = getSpanOf(indices, asRanges).value_or(selection.range);
    refresh(Stale::nothing);
}

SelectionRecord SampledEditor::getSelection() const
{
    const auto [first, last] = getSelectedFrames();
    return {getTimesOf(*this, {double(first), double(last)}), {}};
}

void SampledEditor::setSelection(ValueRange times)
{
    selection.range = getFramesAround(*this, times);
    if (times.extent() <= 0) selection.anchor = selection.range.lower;
}

/** Steps are selected up to the end of the last one, and points up to the last point. */
int SampledEditor::getLastPlace() const
{
    return std::max(getNumElements(data) - (isSteps(shape) ? 0 : 1), 0);
}

void SampledEditor::toolSelectAt(const MouseDrag& drag)
{
    gestures.areaSelecting = true;
    selection.press(frameAt(getAxes().fromXY(drag.press).along), drag.shift);
}

void SampledEditor::setSelectionRectangle(const MouseDrag& drag)
{
    selection.drag(frameAt(getAxes().fromXY(drag.pointer()).along), {0, double(getLastPlace())});
    refresh(Stale::nothing);
}

void SampledEditor::endAreaSelection()
{
    WexaEditor::endAreaSelection();
    refresh(Stale::nothing);
}

void SampledEditor::toolDoubleClickAt(Pixel, bool, bool)
{
    clearSelection();
    resetSelectionAnchor();
}

// Edits

void SampledEditor::reportEdit(Interval<int> frames)
{
    EditMessage message(*this, {"set"});
    if (isMultiColumn() || isOpenedColumn(*this)) message.add({getEditedChannel().index});
    message.add({frames.lower, frames.upper});
    message.post();
    refresh(Stale::data);
}

void SampledEditor::nudgeSelection(int pixels)
{
    const EditedChannel channel = getEditedChannel();
    Interval<int> frames = getSelectedFrames();
    if (frames.extent() > 0) {
        if (isSteps(shape)) --frames.upper; // the step that begins where the selection ends isn't marked
        wave().offsetRange(data, channel.index, fromFirstToLast(frames),
                           pixels / oneIfZero(channel.scale.pixelsPerUnit));
    }
    reportEdit(frames);
}

/** The samples behind the selection move up to its start. A view of several channels moves whole frames. */
void SampledEditor::deleteSelection()
{
    const Interval<int> track{0, getNumElements(data)}, selected = getSelectedFrames();
    const Interval<int> frames{track.clamp(selected.lower), track.clamp(selected.upper)};
    if (frames.extent() < 1) return;
    wave().shiftFrames(data, isMultiColumn() ? -1 : getEditedChannel().index, frames.upper, frames.lower);
    reportEdit(frames);
}

// The pencil

void SampledEditor::toolDrawAt(Pixel pixel, bool)
{
    gestures.drawing = true;
    pencil = pixel;
    stroke = Stroke{pixel, getEditedChannel().index, getNumElements(data)};
    toolDrawTo({pixel, {}});
}

void SampledEditor::toolDrawTo(const MouseDrag& drag)
{
    if (stroke && !areOneClick(stroke->press, drag.pointer())) stroke.reset();
    AxisPoint from = getAxes().fromXY(std::exchange(pencil, drag.pointer())), to = getAxes().fromXY(pencil);
    if (to.along < from.along) std::swap(from, to);
    // A stroke that leaves the track replaces samples first, and then appends some.
    const double end = domainToPixel(getLastPlace());
    if (!isEmpty() && from.along <= end) drawStroke(from, to);
    if (isEmpty() || to.along > end) extendTrack(to);
}

/** Appends frames up to the point, on a line from the last sample, or from 0 in an empty track. */
void SampledEditor::extendTrack(AxisPoint point)
{
    const EditedChannel channel = getEditedChannel();
    const DataEdit edit(wave(), data);
    const int size = getNumElements(data);
    const double reach = isSteps(shape) ? 0 : 0.5; // steps begin at their frames' places
    const int count = saturatedInt(getDomainResolution(point.along) - size + reach) + 1;
    const Ramp ramp{wave().getSample(data, channel.index, size - 1), getDrawnValue(channel, point)};
    const int appended = wave().appendRamp(data, channel.index, count, ramp);
    if (stroke) stroke->appended += appended;
}

void SampledEditor::dropEdit()
{
    stroke.reset();
    WexaEditor::dropEdit();
}

void SampledEditor::drawStroke(AxisPoint from, AxisPoint to)
{
    if (frameAt(to.along) < 0) return; // before the first frame
    const EditedChannel channel = getEditedChannel();
    const Interval<int> track{0, getNumElements(data) - 1};
    const Interval<int> frames{track.clamp(frameAt(from.along)), track.clamp(frameAt(to.along))};
    const double slope = (to.across - from.across) / oneIfZero(to.along - from.along);
    // If an end of the stroke lies outside the track, the sample at the edge gets the value of the line there.
    const auto valueAt = [&](AxisPoint end, int frame) {
        if (frameAt(end.along) != frame) {
            const double along = getFrameScale(data).toPixel(frame);
            end = {along, from.across + slope * (along - from.along)};
        }
        return getDrawnValue(channel, end);
    };
    rememberSamples(frames);
    wave().setRamp(data, channel.index, fromFirstToLast(frames),
                   {valueAt(from, frames.lower), valueAt(to, frames.upper)});
    reportEdit(frames);
}

void SampledEditor::rememberSamples(Interval<int> frames)
{
    if (!stroke) return;
    Stroke::Overwritten part{frames.lower, {}};
    const DataRead read(wave(), data);
    for (int frame = frames.lower; frame <= frames.upper; ++frame)
        part.samples.push_back(wave().getSample(data, stroke->channel, frame));
    stroke->parts.push_back(std::move(part));
    stroke->grip = wave().holdElement(data, frames.upper);
}

void SampledEditor::takeBackClick(Pixel pixel)
{
    const std::optional<Stroke> last = std::exchange(stroke, std::nullopt);
    if (!last || !areOneClick(last->press, pixel)) return;
    {
        const DataEdit edit(wave(), data);
        if (last->grip && !last->grip->isInPlace()) return;
        if (getNumElements(data) == last->numFrames + last->appended)
            wave().removeFrames(data, {last->numFrames, last->appended});
        for (const auto& [first, samples] : last->parts | std::views::reverse)
            wave().setSamples(data, last->channel, first, samples);
    }
    for (const auto& [first, samples] : last->parts) reportEdit({first, first + int(samples.size()) - 1});
}

// Keys

bool SampledEditor::keyPressed(const juce::KeyPress& key)
{
    if (const std::optional<Pixel> arrow = getArrow(key)) {
        // For a single waveform the arrows mean the same in both orientations.
        arrowPressed((isMultiColumn() ? getAxes() : Axes()).distance(*arrow), key);
        return true;
    }
    return handleClipboardKey(*this, key,
                              [this] { keepLastElementInPlace(*this, getDomainRange(data).upper); });
}

void SampledEditor::arrowPressed(AxisPoint arrow, const juce::KeyPress& key)
{
    if (arrow.along != 0 && !selection.isEmpty())
        moveSelection(int(arrow.along) * getNudgeStep(key), key.getModifiers());
    if (arrow.across != 0 && key.getModifiers().isCommandDown())
        nudgeSelection(int(arrow.across) * getNudgeStep(key));
}

/**
    An arrow key alone moves the end of the selection that it points to outwards. With command it moves the
    other end inwards, and with alt both ends.
*/
void SampledEditor::moveSelection(int pixels, juce::ModifierKeys modifiers)
{
    const int direction = pixels < 0 ? -1 : 1;
    const auto frameFrom = [&](int frame, int pixel) {
        return frameAt(pixel) == frame ? frame + direction : frameAt(pixel); // by one frame at least
    };
    auto [trailing, leading] = getSelectedFrames();
    if (direction < 0) std::swap(trailing, leading);

    if (modifiers.isCommandDown()) {
        const auto nearer = [&](int a, int b) { return direction > 0 ? std::min(a, b) : std::max(a, b); };
        const int pixel =
            nearer(domainToPixel(trailing) + pixels, domainToPixel(leading) - direction * narrowestSelection);
        trailing = nearer(frameFrom(trailing, pixel), leading - direction);
    } else {
        const int moved =
            Interval<int>{0, getLastPlace()}.clamp(frameFrom(leading, domainToPixel(leading) + pixels));
        if (modifiers.isAltDown()) trailing += moved - leading;
        leading = moved;
    }
    selection.range = between(trailing, leading);
    arrowKeysTimer.startOnce(arrowKeysDelay);
    refresh(Stale::nothing);
}

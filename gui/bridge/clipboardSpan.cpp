// Finds the span of a selection or a region. A span holds the indices of its elements as well as their times,
// because elements may share a time, such as the notes of a chord.

#include "gui/bridge/clipboardSpan.h"

#include "core/track/time.h"
#include "editors/container/editorContainer.h"
#include "editors/framework/editor/sampledDomain.h"
#include "gui/tables/access.h"

#include <cmath>
#include <limits>

Pane::Pane(ITavo* x, const WexaEditor& pressed)
    : view(x->views->viewAround(pressed)), isAudio(view.value >= 0 && view == x->views->audioView()),
      editor(x->views->getEditor(view)), buffer(x->obj.bufferIndex)
{
    if (!editor) return;
    if (const int pane = editor->getBufferOfPane(pressed); pane >= 0) {
        editor = editor->getShownSubEditors()[size_t(pane)];
        buffer = pane;
    }
    if (editor->getOpenedEditor() == &pressed) editor = editor->getOpenedEditor();
}

bool Pane::holdsSamples() const
{
    return editor->isSampled() && !editor->selectsTimes();
}

std::optional<TavoSpan> Pane::getSelection() const
{
    if (!editor) return std::nullopt;
    return holdsSamples() ? getSelectedSamples() : getSelectedElements();
}

TavoSpan Pane::spanOfSamples(int first, int count) const
{
    const DataRead read(*editor->getInterface(), editor->data);
    const double begin = isAudio || !editor->data.track ? 0 : tavoTrack_getBeginTime(trackOf(editor->data));
    const double start = begin + first * editor->domain.scale;
    return {.start = start, .end = start + count * editor->domain.scale, .first = first, .count = count};
}

std::optional<TavoSpan> Pane::getSelectedSamples() const
{
    const Indices selected = editor->getSelectionData();
    if (selected.size() < 2) return std::nullopt;
    const Interval<int> all{0, editor->getNumElements(editor->data)};
    const double lastShown = getFramesAround(*editor, editor->getDomainRange(editor->data)).upper;
    const int first = all.clamp(selected[0]);
    const int end = selected[1] >= lastShown ? all.upper : all.clamp(selected[1]);
    return first < end ? std::optional(spanOfSamples(first, end - first)) : std::nullopt;
}

/** The span from the first to the last selected element. If the range that the user dragged out holds just
    these elements, its time belongs to the span too. A dragged-out range without any elements is a span as
    well. */
std::optional<TavoSpan> Pane::getSelectedElements() const
{
    const FrameAccess frames(*editor->getInterface(), editor->data);
    if (!frames.timeTags) return std::nullopt;
    const ValueRange picked = editor->getSelection().domain, stretch = between(picked.lower, picked.upper);
    const int from = frames.firstAtOrAfter(stretch.lower);
    const FrameRange inStretch{from, frames.firstAfter(stretch.upper) - from};

    const Indices selected = editor->getSelectionData();
    if (selected.empty()) {
        if (stretch.extent() <= 0 || inStretch.count > 0) return std::nullopt;
        return TavoSpan{.start = stretch.lower, .end = stretch.upper, .first = from};
    }
    const auto [first, last] = std::ranges::minmax(selected);
    if (!frames.has(first) || !frames.has(last)) return std::nullopt;
    const FrameRange elements{first, last - first + 1};
    ValueRange times{frames.time(first), frames.time(last)};
    if (elements == inStretch) times = times.joined(stretch);
    return TavoSpan{.start = times.lower,
                    .end = times.upper,
                    .inclusive = true,
                    .first = elements.first,
                    .count = elements.count};
}

TavoSpan Pane::getPlace() const
{
    const double time = editor->getSelection().domain.lower;
    if (holdsSamples()) {
        const int first = std::max(int(getFramesAround(*editor, {time, time}).lower), 0);
        // A place that was chosen in another take may lie behind the end of this one.
        const int end = editor->getNumElements(editor->data);
        return spanOfSamples(editor->isPlaceOfThisTrack() ? first : std::min(first, end), 0);
    }
    return {.start = time,
            .end = time,
            .first = FrameAccess(*editor->getInterface(), editor->data).firstAtOrAfter(time)};
}

TavoSpan Pane::getPlaceOfCut(const TavoSpan& gone) const
{
    if (holdsSamples()) return spanOfSamples(gone.first, 0);
    return {.start = gone.start, .end = gone.start, .first = gone.first};
}

TavoSpan Pane::findAgain(TavoSpan span) const
{
    if (holdsSamples()) {
        const double begin = spanOfSamples(0, 0).start, period = oneIfZero(editor->domain.scale);
        const Interval<int> all{0, editor->getNumElements(editor->data)};
        return spanOfSamples(all.clamp(int(std::lround((span.start - begin) / period))), span.count);
    }
    const FrameAccess frames(*editor->getInterface(), editor->data);
    const Indices selected = editor->getSelectionData();
    const Interval<int> atSameTime{frames.firstAtOrAfter(span.start), frames.firstAfter(span.start)};
    span.first = selected.empty() ? atSameTime.clamp(span.first) : std::ranges::min(selected);
    return span;
}

double Pane::getShownTime(double time) const
{
    return time + (holdsSamples() ? editor->domain.shift : 0);
}

void Pane::selectPlaceOfCut(const TavoSpan& place) const
{
    selectPasted(place, 0, 0);
    editor->selectBehindCut(place.first);
}

TavoSpan Pane::selectPasted(const TavoSpan& place, double duration, int numElements) const
{
    editor->clearSelection();
    const double shown = getShownTime(place.start);
    editor->setSelection({shown, shown + duration});
    if (!holdsSamples() && numElements > 0)
        editor->setSelectedIndices({place.first, place.first + numElements - 1}, true);
    editor->refresh(Stale::data);
    if (holdsSamples())
        return spanOfSamples(place.first, int(std::lround(duration / oneIfZero(editor->domain.scale))));
    return {.start = place.start,
            .end = place.start + duration,
            .inclusive = true,
            .first = place.first,
            .count = numElements};
}

RegionSpan::RegionSpan(ITavo* x, int buffer, ValueRange region)
    : span{.start = region.lower, .end = region.upper, .inclusive = true}, duration(region.extent()),
      replaced(duration)
{
    const double shownEnd = x->views->editors().getDomainBoundsMax();
    if (region.extent() <= 0 || region.upper < shownEnd) return;
    duration = std::max(shownEnd - region.lower, 0.0);
    TavoContainer* container = tavoObj_container(&x->obj);
    const ContainerLock lock(container);
    bool isAllShown = true; // a hidden track may go on behind the end of the domain
    for (int i = 0; i < container->numTracks; i++) {
        const TavoTrack* track = tavoContainer_getTrack(container, buffer, i);
        if (!track || track->size < 1) continue;
        const double last = tavoTrack_getFrameTime(track, track->size - 1);
        if (last > shownEnd)
            isAllShown = false;
        else if (!track->timeTags)
            duration = std::max(duration, last + track->samplePeriod - region.lower);
    }
    span.end = isAllShown ? std::numeric_limits<double>::infinity() : region.lower + duration;
    replaced = isAllShown ? std::max(duration, region.extent()) : duration;
}

// How notes are selected: by clicks, the rubber band, the arrow keys and lists.

#include "editors/views/score/scoreEditor.h"

void ScoreEditor::setSelectedIndices(const Indices& indices, bool asRanges)
{
    selection.assign(indices, asRanges, getNumElements(data));
    refresh(Stale::data);
}

void ScoreEditor::selectMovedFrames(const Indices& indices)
{
    selection.follow(indices, getNumElements(data));
    refresh(Stale::data);
}

SelectionRecord ScoreEditor::getSelection() const
{
    const Notes notes(score(), data);
    if (selection.empty() || selection.ascending().first() >= notes.size())
        return {{anchor.value_or(0), anchor.value_or(0)}, {}};
    const int last = std::min(selection.ascending().last(), notes.size() - 1);
    return {{notes[selection.ascending().first()].time, notes[last].time}, {}};
}

void ScoreEditor::clearSelection()
{
    if (!selection.empty()) markStale(Stale::data);
    selection = {};
}

void ScoreEditor::selectAll()
{
    const int count = getNumElements(data);
    for (int index = 0; index < count; ++index) selection.add(index);
}

/** The first note in sight that lies at most two pixels from the pointer. */
std::optional<int> ScoreEditor::hitNoteAt(Pixel pixel)
{
    constexpr double reach = 2;
    const Notes notes(score(), data);
    const PitchAxis pitches = getPitchAxis();
    const Scale times = getPlot().domain;
    const double along = pitches.axes.fromXY(pixel).along, level = pitches.axes.vertical ? pixel.x : pixel.y;
    const FrameRange near =
        finder.findSounding(notes, {times.toValue(along - reach - 1), times.toValue(along + reach + 1)});
    for (int i = near.first; i < near.end(); ++i) {
        const Note note = notes[i];
        if (along >= std::trunc(times.toPixel(note.time)) - reach &&
            along <= std::trunc(times.toPixel(note.end())) + reach && bounds.shown.contains(note.pitch) &&
            std::abs(level - std::trunc(pitches.toPixel(note.pitch))) <= reach)
            return i;
    }
    return std::nullopt;
}

void ScoreEditor::toolSelectAt(const MouseDrag& mouse)
{
    drag = {};
    const std::optional<int> hit = hitNoteAt(mouse.press);
    const bool wasSelected = hit && selection.contains(*hit);
    if (!mouse.shift && !wasSelected) clearSelection();
    if (!hit) {
        gestures.areaSelecting = true;
        anchor = domainAt(mouse.press);
        setSelectionRectangle(mouse);
    } else if (mouse.shift && wasSelected) {
        selection.remove(*hit);
    } else {
        selection.add(*hit);
        gestures.dragging = true;
    }
    refresh(hit.has_value() ? Stale::data : Stale::nothing);
}

void ScoreEditor::endAreaSelection()
{
    ParameterEditor::endAreaSelection();
    const Notes notes(score(), data);
    const ValueRange times{domainAt(rubberBand.getTopLeft()), domainAt(rubberBand.getBottomRight())};
    const ValueRange shown = getPlot().shownDomain();
    const FrameRange near = finder.findSounding(notes, {shown.clamp(times.lower), shown.clamp(times.upper)});
    // Pixels are compared, since on staves the pitch of a pixel is only the nearest note's.
    const PitchAxis pitches = getPitchAxis();
    const PixelRange band = between(pitches.axes.fromXY(rubberBand.getTopLeft()).across,
                                    pitches.axes.fromXY(rubberBand.getBottomRight()).across);
    for (int i = near.first; i < near.end(); ++i) {
        const Note note = notes[i];
        if (note.end() >= times.lower && bounds.shown.contains(note.pitch) &&
            band.contains(pitches.across(note.pitch)))
            selection.add(i);
    }
    refresh(Stale::data);
}

void ScoreEditor::selectNeighbour(int direction, bool extend)
{
    const int from = direction < 0 ? selection.inOrder().front() : selection.inOrder().back();
    const int index = Interval<int>{0, getNumElements(data) - 1}.clamp(from + direction);
    if (!extend) clearSelection();
    if (direction < 0) return selection.addInFront(index);
    selection.add(index);
}

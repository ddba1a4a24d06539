// How notes are drawn, moved, lengthened and deleted, by mouse and keys.
//
// All notes of one step are written under one lock, so the track commits once. The patch is told afterwards, by
// the indices that the notes had before the step.

#include "editors/framework/drawing/columns.h"
#include "editors/framework/editing/domainEnd.h"
#include "editors/framework/editing/editMessage.h"
#include "editors/framework/editing/keys.h"
#include "editors/framework/editing/startOfTime.h"
#include "editors/views/score/scoreEditor.h"

namespace {

constexpr double shortestDragged = 1, shortestStepped = 10; // ms

/** Keys and notes are centred on their pitches. On staves there is no pitch between two notes. */
double nearestNote(double pitch)
{
    return allPitches.clamp(std::round(pitch));
}

Indices reversed(const Indices& indices)
{
    return {indices.rbegin(), indices.rend()};
}

void moveItem(Indices& items, int from, int to)
{
    const auto at = [&](int i) { return items.begin() + i; };
    if (from < to) std::rotate(at(from), at(from + 1), at(to + 1));
    if (to < from) std::rotate(at(to), at(from), at(from + 1));
}

}

/** `edit(notes, message)` is called if any note is selected. */
template <typename Edit>
void ScoreEditor::editNotes(EditMessage message, Edit edit)
{
    {
        const DataEdit oneCommit(score(), data);
        const Notes notes(score(), data);
        selection.prune(notes.size());
        if (selection.empty()) return;
        edit(notes, message);
    }
    followFromHere();
    refresh(Stale::data);
    message.post();
}

template <typename NewValue>
void ScoreEditor::setField(const char* name, const Indices& order, NewValue newValue)
{
    if (score().getColumnIndex(data, name) < 0) return;
    const auto write =
        std::string_view(name) == pitchColumnName ? score().setNotePitch : score().setNoteDuration;
    editNotes({*this, {"set", name}}, [&](const Notes& notes, EditMessage& message) {
        for (const int index : Indices(order)) {
            const double value = index < notes.size() ? newValue(notes[index]) : NAN;
            if (!isFiniteValue(value)) continue;
            write(data, index, value);
            message.add({index, value});
        }
    });
}

void ScoreEditor::moveInTime(double pixels)
{
    editNotes({*this, {"set"}}, [&](const Notes& notes, EditMessage& message) {
        const double first = notes[selection.ascending().first()].time;
        const double shift = stopAtStart(first, pixels / oneIfZero(getPlot().domain.pixelsPerUnit));
        for (const int index : reversed(selection.inOrder())) message.add({index, notes[index].time + shift});

        // The notes in front move first: the notes that are still to move then keep their indices.
        std::vector<std::pair<int, double>> moves;
        for (const int index : selection.ascending()) moves.emplace_back(index, notes[index].time + shift);
        if (shift > 0) std::ranges::reverse(moves);
        Indices oldIndexAt = allIndices(notes.size());
        for (const auto& [index, time] : moves)
            moveItem(oldIndexAt, index, score().moveNote(data, index, time));

        Indices newIndexOf(oldIndexAt.size());
        for (int i = 0; i < notes.size(); ++i) newIndexOf[size_t(oldIndexAt[size_t(i)])] = i;
        selection.renumber(notes.size(), [&](int index) { return newIndexOf[size_t(index)]; });
    });
}

/** The first note follows the pointer, and the others go by as many semitones. */
void ScoreEditor::moveInPitch(double pixels)
{
    std::optional<double> interval;
    setField(pitchColumnName, selection.inOrder(), [&](Note note) -> double {
        if (!isFiniteValue(note.pitch)) return NAN;
        if (interval) return allPitches.clamp(std::trunc(note.pitch + *interval));
        const double pitch = nearestNote(getPitchAxis().moved(note.pitch, pixels));
        interval = std::trunc(pitch - note.pitch);
        return pitch;
    });
}

void ScoreEditor::stepPitches(int semitones)
{
    setField(pitchColumnName, selection.inOrder(),
             [&](Note note) { return allPitches.clamp(note.pitch + semitones); });
}

void ScoreEditor::lengthen(double pixels)
{
    const double more = pixels / oneIfZero(getPlot().domain.pixelsPerUnit);
    setField(durationColumnName, reversed(selection.inOrder()),
             [&](Note note) { return std::max(note.duration + more, shortestDragged); });
}

/** Steps are whole milliseconds, unless they are shorter than one, so a step back undoes a step. */
void ScoreEditor::stepDurations(double pixels)
{
    const double step = pixels / oneIfZero(getPlot().domain.pixelsPerUnit);
    const double more = std::abs(step) < 1 ? step : std::trunc(step);
    setField(durationColumnName, selection.inOrder(),
             [&](Note note) { return std::max(note.duration + more, shortestStepped); });
}

void ScoreEditor::deleteSelection()
{
    editNotes({*this, {"delete"}}, [&](const Notes&, EditMessage& message) {
        for (const int index : reversed(selection.ascending().indices())) message.add({index});
        for (const FrameRange run : selection.ascending().runsFromLast()) score().removeNotes(data, run);
        clearSelection();
    });
}

// The mouse

void ScoreEditor::toolDrawAt(Pixel pixel, bool extend)
{
    const double pitch = valueAt(pixel), oldEnd = finder.findEnd(Notes(score(), data));
    // The margins belong to the outermost keys, so a new note is always in sight.
    const Note note{.time = domainAt(pixel), .pitch = nearestNote(bounds.shown.clamp(pitch))};
    drag = {};
    if (!extend) clearSelection();
    const std::optional<int> index = score().insertNote(data, note);
    if (!index) return;

    selection.renumber(getNumElements(data), [&](int old) { return old + (old >= *index); });
    selection.prune(getNumElements(data));
    selection.add(*index);
    if (note.end() > oldEnd) keepLastElementInPlace(*this, note.end());
    gestures.dragging = true;
    refresh(Stale::data);

    EditMessage message(*this, {"add"});
    message.add({*index, note.time, pitch});
    message.post();
}

void ScoreEditor::toolClickAt(Pixel pixel, bool extend)
{
    if (hitNoteAt(pixel))
        toolSelectAt({.press = pixel, .distance = {}, .shift = extend});
    else
        toolDrawAt(pixel, extend);
    drag.lengthens = true;
}

void ScoreEditor::dragSelectionTo(const MouseDrag& mouse)
{
    if (!isDragging()) return;
    const Axes axes = getAxes();
    if (!drag.isInTime && !mouse.distance.isOrigin()) {
        const bool isSideways = std::abs(mouse.distance.y) < std::abs(mouse.distance.x);
        drag.isInTime = drag.lengthens || isSideways != axes.vertical;
    }
    const AxisPoint way = axes.distance(mouse.distance);
    drag.offset = drag.isInTime == true ? AxisPoint{way.along, 0} : AxisPoint{0, way.across};
}

void ScoreEditor::endDragging()
{
    ParameterEditor::endDragging();
    const NoteDrag ended = std::exchange(drag, {});
    if (ended.offset.across != 0) moveInPitch(ended.offset.across);
    if (ended.offset.along != 0)
        (this->*(ended.lengthens ? &ScoreEditor::lengthen : &ScoreEditor::moveInTime))(ended.offset.along);
    refresh(Stale::nothing);
}

// The keys

void ScoreEditor::nudge(const juce::KeyPress& key, AxisPoint direction)
{
    const juce::ModifierKeys modifiers = key.getModifiers();
    if (direction.along == 0)
        stepPitches(-int(direction.across) * (modifiers.isShiftDown() ? 2 : 1));
    else if (modifiers.isAltDown())
        stepDurations(direction.along * getNudgeStep(key));
    else
        moveInTime(direction.along * getNudgeStep(key));
}

bool ScoreEditor::keyPressed(const juce::KeyPress& key)
{
    if (isDeleteKey(key)) {
        deleteSelection();
        return true;
    }
    const std::optional<Pixel> arrow = getArrow(key);
    if (!arrow) return handleClipboardKey(*this, key);
    selection.prune(getNumElements(data));
    if (selection.empty()) return true;

    const AxisPoint direction = getAxes().distance(*arrow);
    if (key.getModifiers().isCommandDown())
        nudge(key, direction);
    else if (direction.along != 0)
        selectNeighbour(int(direction.along), key.getModifiers().isShiftDown());
    refresh(Stale::data);
    return true;
}

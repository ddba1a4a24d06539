// Reading and finding notes. The longest duration is updated from the notes that have changed, not from all.

#include "editors/views/score/notes.h"

#include <utility>

Notes::Notes(const WexaScoreInterface& table, WexaData data)
    : frames(table, data), pitchColumn(table.getColumnIndex(data, pitchColumnName)),
      durationColumn(table.getColumnIndex(data, durationColumnName))
{}

double Notes::field(int index, int column, double missing) const
{
    return frames.values && column >= 0 && column < frames.cols ? frames.value(index, column) : missing;
}

Note Notes::operator[](int index) const
{
    return {frames.time(index), field(index, pitchColumn, 0), field(index, durationColumn, Note().duration)};
}

void NoteFinder::follow(const Notes& notes)
{
    FrameRange changed = notes.frames.clip(watch->take(notes.frames).value_or(FrameRange()));
    if (std::exchange(durationColumn, notes.durationColumn) != notes.durationColumn)
        changed = notes.frames.all();
    if (changed == notes.frames.all()) longest = 0;
    for (int i = changed.first; i < changed.end(); ++i) longest = std::max(longest, notes[i].duration);
}

FrameRange NoteFinder::findSounding(const Notes& notes, ValueRange times)
{
    if (notes.size() == 0) return {};
    follow(notes);
    const int end = notes.frames.firstAfter(times.upper);
    int first = std::min(notes.frames.firstAtOrAfter(times.lower - longest), end);
    while (first < end && std::max(notes[first].time, notes[first].end()) < times.lower) ++first;
    return {first, end - first};
}

double NoteFinder::findEnd(const Notes& notes)
{
    if (notes.size() == 0) return 0;
    follow(notes);
    double end = notes[notes.size() - 1].time;
    for (int i = notes.frames.firstAtOrAfter(end - longest); i < notes.size(); ++i)
        if (const double other = notes[i].end(); isFiniteValue(other)) end = std::max(end, other);
    return end;
}

// The table "score". Its edits keep the frames in the order of their times.

#include "core/track/frames.h"
#include "core/track/time.h"
#include "gui/tables/access.h"
#include "gui/tables/heads.h"
#include "gui/tables/kinds.h"
#include "gui/tables/statistics.h"

#include <cmath>

namespace {

int getColumnIndex(WexaData data, const char* name)
{
    return itavo_findColumn(trackOf(data), name);
}

void setField(WexaData data, int index, const char* name, double number)
{
    TrackEdit edit(data);
    const int column = getColumnIndex(data, name);
    if (!edit.values || !edit.has(index) || column < 0 || column >= edit.cols) return;
    if (!(std::abs(number) <= std::numeric_limits<float>::max())) return;
    edit.at(index, column) = float(number);
    edit.changed({index, 1});
}

/** The velocity of a new note: that of its neighbours, since 0 would silence it. */
double usualVelocity(const FrameData& notes, int column)
{
    constexpr double ofFirstNote = 100;
    if (column < 0 || notes.numFrames < 1) return ofFirstNote;
    return itavo_findDeviation(notes, notes.all(), column).mean;
}

std::optional<int> insertNote(WexaData data, Note note)
{
    constexpr const char* velocityColumnName = "velocity";
    TrackEdit edit(data);
    const double velocity = usualVelocity(edit, getColumnIndex(data, velocityColumnName));
    const std::optional<int> index = itavo_insertTimedFrame(edit, note.time);
    if (!index) return index;
    setField(data, *index, velocityColumnName, velocity);
    setField(data, *index, pitchColumnName, note.pitch);
    setField(data, *index, durationColumnName, note.duration);
    return index;
}

int moveNote(WexaData data, int index, double time)
{
    TrackEdit edit(data);
    if (!edit.timeTags || !edit.has(index) || !std::isfinite(time)) return index;
    const int behind = edit.firstAfter(time);
    const bool fits = (index == 0 || time >= edit.time(index - 1)) &&
                      (!edit.has(index + 1) || time <= edit.time(index + 1));
    const int place = fits ? index : behind - (index < behind);
    tavoTrack_setTimeSorted(edit.track, index, time);
    edit.changed(FrameRange{index, 1}.joined({place, 1}));
    return place;
}

void removeNotes(WexaData data, FrameRange notes)
{
    TrackEdit edit(data);
    if (edit.has(notes.first) && tavoTrack_removeFrames(edit.track, notes.first, notes.count, 0) > 0)
        edit.changed();
}

template <auto find>
auto findInColumn(WexaData data, int column)
{
    const TrackRead frames(data);
    return find(frames, column < frames.cols ? frames.all() : FrameRange(), column);
}

}

WexaScoreInterface itavo_makeScoreTable()
{
    WexaScoreInterface table;
    static_cast<WexaGuiInterface&>(table) = itavo_trackHead("score");
    table.getColumnIndex = &getColumnIndex;
    table.insertNote = &insertNote;
    table.moveNote = &moveNote;
    table.setNotePitch = [](WexaData data, int index, double pitch) {
        setField(data, index, pitchColumnName, pitch);
    };
    table.setNoteDuration = [](WexaData data, int index, double duration) {
        setField(data, index, durationColumnName, duration);
    };
    table.removeNotes = &removeNotes;
    table.getColumnMinMax = &findInColumn<itavo_findRange>;
    table.getColumnExtremes = &findInColumn<itavo_findExtrema>;
    table.getColumnMeanStd = &findInColumn<itavo_findDeviation>;
    return table;
}

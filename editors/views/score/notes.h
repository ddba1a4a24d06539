// The notes of a track for reading, and the search for those that sound in a stretch of time.
//
// Notes are sorted by their starts, not by their ends. A note that sounds at some time began no earlier than
// that time less the longest duration, so the search begins there, by bisection.
#pragma once

#include "editors/framework/interfaces/scoreInterface.h"

/** The notes of a track, locked as long as this lives. After inserting or removing notes, make a new one. */
class Notes
{
public:
    Notes(const WexaScoreInterface&, WexaData);

    int size() const { return frames.timeTags ? frames.numFrames : 0; }
    /** The note must exist. */
    Note operator[](int index) const;
    double field(int index, int column, double missing) const;

    const FrameAccess frames;
    const int pitchColumn, durationColumn;
};

/** Finds notes of one track by time. It keeps the track alive. */
class NoteFinder
{
public:
    NoteFinder(const WexaScoreInterface& table, WexaData data) : watch(table.watchChanges(data)) {}

    /** From the first note that sounds in these times to the last. Some in between may have ended before. */
    FrameRange findSounding(const Notes&, ValueRange times);
    /** When the last sound ends, which may be that of an earlier note. 0 without notes. */
    double findEnd(const Notes&);

private:
    void follow(const Notes&);

    std::unique_ptr<ChangeWatch> watch;
    int durationColumn = -1;
    double longest = 0; // may be that of a note that has gone
};

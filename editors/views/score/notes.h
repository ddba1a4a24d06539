// The notes of a track for reading, and the search for those that sound in a stretch of time.
//
// Notes are in the order of their starts only. One that sounds at some time began at most the longest duration
// before it, and that is what bisection can find.
#pragma once

#include "editors/framework/interfaces/scoreInterface.h"

/** Locked as long as this lives. Like a `FrameAccess`, it doesn't see notes come or go. */
class Notes
{
public:
    Notes(const WexaScoreInterface&, WexaData);

    int size() const { return frames.timeTags ? frames.numFrames : 0; }
    /** The note must exist. */
    Note operator[](int index) const;
    double field(int index, int column, double missing) const;
    /** Where the last note ends. */
    double endTime() const { return size() > 0 ? (*this)[size() - 1].end() : 0; }

    const FrameAccess frames;
    const int pitchColumn, durationColumn;
};

/** For the notes of one track, which it keeps alive. */
class NoteFinder
{
public:
    NoteFinder(const WexaScoreInterface& table, WexaData data) : watch(table.watchChanges(data)) {}

    /** From the first note that reaches into these times to the last. Not all in between do. */
    FrameRange findSounding(const Notes&, ValueRange times);

private:
    void follow(const Notes&);

    std::unique_ptr<ChangeWatch> watch;
    int durationColumn = -1;
    double longest = 0; // may be that of a note that has gone
};

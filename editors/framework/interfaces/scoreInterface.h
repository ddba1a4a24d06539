// The table of scores: every frame of a time-tagged track is a note, whose first row has the columns named
// "pitch" and "duration". Views read the notes through a `FrameAccess`.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

inline constexpr const char* pitchColumnName = "pitch";
inline constexpr const char* durationColumnName = "duration";

struct Note
{
    double time = 0; // ms
    double pitch = 0;
    double duration = 100; // ms; in a track without the column, that of all notes

    double end() const { return time + duration; }
};

/** Numbers that are not finite are never written. */
struct WexaScoreInterface : WexaGuiInterface
{
    /** -1 when there is no column of that name. */
    int (*getColumnIndex)(WexaData, const char* name) = nullptr;

    /**
        Inserts a note behind those that start no later. Answers its index, or nothing when the track is full.
    */
    std::optional<int> (*insertNote)(WexaData, Note) = nullptr;
    /** Moves the whole frame and answers the index that it has afterwards. */
    int (*moveNote)(WexaData, int index, double time) = nullptr;
    void (*setNotePitch)(WexaData, int index, double pitch) = nullptr;
    void (*setNoteDuration)(WexaData, int index, double duration) = nullptr;
    void (*removeNotes)(WexaData, FrameRange) = nullptr;

    // The column must not be negative.
    ValueRange (*getColumnMinMax)(WexaData, int column) = nullptr;
    ValueExtrema (*getColumnExtremes)(WexaData, int column) = nullptr;
    ValueDeviation (*getColumnMeanStd)(WexaData, int column) = nullptr;
};

// The table of scores: every frame of a time-tagged track is a note, with columns named "pitch" and
// "duration".
#pragma once

#include "editors/framework/interfaces/guiInterface.h"
#include "editors/framework/interfaces/statistics.h"

#include <optional>

struct Note
{
    double time = 0; // ms
    double pitch = 0;
    double duration = 100; // ms
    double value = -1;     // of the column that the caller asked for
};

struct WexaScoreInterface : WexaGuiInterface
{
    int (*getNumNotes)(WexaData) = nullptr;
    int (*getNumColumns)(WexaData) = nullptr;
    int (*getColumnIndex)(WexaData, const char* name) = nullptr;
    Note (*getNote)(WexaData, int index, int valueColumn) = nullptr;
    /** Where the last note ends. */
    double (*getEndTime)(WexaData) = nullptr;

    /** Answers the new note's index, or nothing when the track is full. */
    std::optional<int> (*insertNote)(WexaData, const Note&) = nullptr;
    /** Moves the whole frame and answers the index that it has afterwards. */
    int (*moveNote)(WexaData, int index, double time) = nullptr;
    void (*setNotePitch)(WexaData, int index, double pitch) = nullptr;
    void (*setNoteDuration)(WexaData, int index, double duration) = nullptr;
    void (*removeNote)(WexaData, int index) = nullptr;

    ValueRange (*getColumnMinMax)(WexaData, int column) = nullptr;
    ValueExtrema (*getColumnExtremes)(WexaData, int column) = nullptr;
    ValueDeviation (*getColumnMeanStd)(WexaData, int column) = nullptr;
};

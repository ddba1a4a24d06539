// Tables of text (".txt"): a frame on each line, its numbers and words set apart by white space.
//
// A line of a track's file is the frame's time, its values and its label, as far as the track has them. The
// file itself doesn't tell which of these it has; the message's attributes do, or the track that it is read
// into. Results are those of fileStatus.h.
#pragma once

#include "formats/fileOptions.h"
#include "formats/target.h"

struct TavoTextTimes
{
    double scale = 1.0; // factor for times and durations: reading, from the file's to ms; writing, from ms
    /** The position of a column of durations, counted from the time column; 0 when there is none. A negative
        number means that the column holds end times. */
    int durationColumn = 0;
};

/** Reads the file into one track, whose layout the attributes (or NULL) may give. `room` is the capacity of a
    new track, if the table fits into it. */
int tavoText_read(TavoFileTarget& target, const char* path, const TavoTextTimes& times,
                  TavoTrackAttrs* attributes, int room = 0);

// For the writers the caller holds the container lock for reading.

/** Writes one track. Of the options, only the range of frames is used. */
int tavoText_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoTextTimes& times, const TavoFileOptions& options);

/** Writes the values of all tracks of a buffer side by side: line n holds frame n of each track. */
int tavoText_writeTrack(const TavoContainer* container, int buffer, const char* path);

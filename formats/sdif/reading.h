// Functions that the readers of container files and of other SDIF files share: checking the header,
// collecting errors, and adding frames to tracks.
#pragma once

#include "core/track/record.h"
#include "formats/fileStatus.h"
#include "sdif/reporting.h"

/** Checks whether a file begins as an SDIF file does. Answers TavoFileDone, TavoFileCannotOpen,
    TavoFileNoContent (the file is too short) or TavoFileInvalidFormat. */
TavoFileStatus tavoSdif_checkHeader(const char* path);

/**
    Collects the errors that the SDIF library reports as long as this object lives. Errors in the header
    chunks only cost names, so they are forgotten when the frames begin. An error among the frames ends the
    reading. That memory ran out is never forgotten.
*/
class TavoSdifReadReports
{
public:
    TavoSdifReadReports();
    void beginFrames() { failed = misread = false; }
    bool hasFailed() const { return failed || noMemory; }
    /** Also true when all frames were read, but one of them holds something that can't be understood. */
    bool hasLostData() const { return hasFailed() || misread; }
    bool ranOutOfMemory() const { return noMemory; }
    void setOutOfMemory() { noMemory = true; }

private:
    bool failed = false;
    bool misread = false;
    bool noMemory = false;
    sdif::ReportScope scope;
};

/** The current frame's time in ms. Times that were written in ms come back exactly, down to microseconds. */
double tavoSdif_getTime(SdifFile* file);

/** Whether a track of this size is allowed: no file may ask for more memory than the SDIF library's limit. */
bool tavoSdif_fitsMemory(int64_t capacity, int64_t rows, int64_t cols);

/** The text of the current matrix, or of its first row when it has several columns. */
t_symbol* tavoSdif_getLabel(SdifFile* file);

/** Appends a frame to a track that a reader has just made, and answers its index, or -1 when the track is
    full. Nothing is written into the frame, because the new track is zeroed already: so empty frames take no
    memory. */
int tavoSdif_openFrame(TavoTrack* track);

/** Sets the row count of a frame. A track without row counts gets them when a frame doesn't use all rows.
    False when there is no memory. */
bool tavoSdif_setFrameRows(TavoTrack* track, int frame, uint32_t rows);

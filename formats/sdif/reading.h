// What both readers of SDIF files share: a first look at a file, what went wrong, and frames into tracks.
#pragma once

#include "core/track/record.h"
#include "formats/fileStatus.h"
#include "sdif/reporting.h"

/** Whether a file begins as an SDIF file: done, cannot open, no content (too short) or invalid format. */
TavoFileStatus tavoSdif_checkHeader(const char* path);

/**
    Hears what the library reports while it lives. A broken header chunk costs names only, so its reports are
    forgotten when the frames begin; from there on a failure ends the reading. Lost memory is never forgotten.
*/
class TavoSdifReadReports
{
public:
    TavoSdifReadReports();
    void beginFrames() { failed = false; }
    bool hasFailed() const { return failed || noMemory; }
    bool ranOutOfMemory() const { return noMemory; }
    void setOutOfMemory() { noMemory = true; }

private:
    bool failed = false;
    bool noMemory = false;
    sdif::ReportScope scope;
};

/** The current frame's time in ms. Times that were written in ms come back exactly, down to microseconds. */
double tavoSdif_getTime(SdifFile* file);

/** Whether a track can be made with this layout: no file needs more than the library's limit of memory. */
bool tavoSdif_fitsMemory(int64_t capacity, int64_t rows, int64_t cols);

/** The text of the current matrix, or of its first row when it has several columns. */
t_symbol* tavoSdif_getLabel(SdifFile* file);

/** Opens a frame behind the last one of a track that a reader made, whose storage is still untouched there.
    Nothing in it is written, so that empty frames cost no memory. Answers its index, or -1 when the track is
    full. */
int tavoSdif_openFrame(TavoTrack* track);

/** Sets the row count of a frame. A track whose frames all had all rows gets row counts. False without
    memory. */
bool tavoSdif_setFrameRows(TavoTrack* track, int frame, uint32_t rows);

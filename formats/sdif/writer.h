// Writing tracks as the frames of an SDIF file, in the order of time.
//
// Each stream has one or more entries: the tracks whose values become the matrices in its frames. Entries of
// a stream whose next frames have the same time share one frame in the file. Of all streams, the one with the
// earliest frame is written next. Since a track may be recorded into at the same time, the contents of a
// frame are determined once, before the frame's header with its size is written.
#pragma once

#include "core/track/record.h"
#include "formats/fileStatus.h"
#include "maxhelpers/newFile.h"
#include "sdif/reporting.h"

#include <memory>
#include <vector>

/** A track being written. With neither values nor labels, its frames have no matrix. */
struct TavoSdifWriteEntry
{
    const TavoTrack* track = nullptr;
    SdifSignature matrix = 0;             // the type of the matrix of values; labels are always "1LAB"
    const t_symbol* matrixName = nullptr; // the name for declaring the matrix in the frame's type
    bool values = false;
    bool labels = false; // or other elements that have a text
    int next = 0;        // the range of frames that are still to be written
    int end = 0;

    // What the next frame of this entry will hold.
    double time = 0.0; // ms
    int rows = 0;
    const t_symbol* label = nullptr;
};

struct TavoSdifWriteStream
{
    uint32_t id = 0;
    SdifSignature frame = 0;
    std::vector<TavoSdifWriteEntry> entries;
    double time = 0.0; // of its next frame
};

/** A new file. Fill its tables, types and streams, then write it all at once. */
class TavoSdifWriter
{
public:
    explicit TavoSdifWriter(const char* path);
    ~TavoSdifWriter();
    TavoSdifWriter(const TavoSdifWriter&) = delete;
    TavoSdifWriter& operator=(const TavoSdifWriter&) = delete;

    /** NULL when it can't be opened. */
    SdifFile* file() const { return handle; }

    TavoSdifWriteStream& addStream(uint32_t id, SdifSignature frame);
    const std::vector<std::unique_ptr<TavoSdifWriteStream>>& allStreams() const { return streams; }

    /** Writes the file and puts it in the place of the old one, which stays after a failure. */
    TavoFileStatus write();

private:
    void writeFrames();
    void writeFrame(TavoSdifWriteStream& stream);

    bool failed = false;
    sdif::ReportScope reports;
    TavoNewFile newFile;
    SdifFile* handle = nullptr;
    std::vector<std::unique_ptr<TavoSdifWriteStream>> streams;
};

// Writing tracks as the frames of an SDIF file, in the order of time.
//
// Each stream has one or more entries, the tracks that give its frames their matrices. All entries of a
// stream that stand at the same time share a frame; streams take turns, the one with the earliest frame
// first. Tracks may be recorded into meanwhile, so what a frame will hold is looked at once, before its
// header tells its size.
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
    SdifSignature matrix = 0;             // of the values; labels are always "1LAB"
    const t_symbol* matrixName = nullptr; // as the frame's type calls it, where that is still to be declared
    bool values = false;
    bool labels = false;
    int next = 0; // the frames to write
    int end = 0;

    // The next frame.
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
    size_t order = 0;  // among streams of the same time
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

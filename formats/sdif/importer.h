// Reading any SDIF file in two passes.
//
// The first pass only counts, so that every track is made once, with room for all of its frames. The second
// pass fills the tracks. No other thread knows them until the whole file has been read; then they are put into
// the container. So a file that can't be read, or has no data, changes nothing.
#pragma once

#include "core/track/record.h"
#include "formats/sdif/reading.h"
#include "formats/target.h"

#include <deque>
#include <string>
#include <unordered_map>
#include <vector>

struct TavoSdifRowRange
{
    uint32_t min = UINT32_MAX;
    uint32_t max = 0;

    void add(const TavoSdifRowRange& other);
};

/** The matrices of one type in the frames of a stream. */
struct TavoSdifMatrixSource
{
    SdifSignature signature;
    t_symbol* name; // or NULL
    int64_t count = 0;
    TavoSdifRowRange rows = {};
    uint32_t cols = 0;
    TavoTrack* track = nullptr; // the track that the matrices are read into
};

/** The frames of one type on a stream. */
struct TavoSdifFrameSource
{
    uint32_t streamId;
    SdifSignature signature;
    int64_t numBare = 0; // frames without matrices
    std::vector<TavoSdifMatrixSource> matrices = {};
    TavoTrack* bareTrack = nullptr; // the track that frames without matrices are added to

    /** NULL when there is none of that type. */
    TavoSdifMatrixSource* find(SdifSignature matrix);
};

class TavoSdifImporter
{
public:
    TavoSdifImporter(const char* path, const char* selection)
        : path(path), selection(selection ? selection : "")
    {}
    virtual ~TavoSdifImporter() = default;

    /** Answers a result of fileStatus.h. */
    int read();

protected:
    /** Between the passes: makes the tracks and gives each source its own. */
    virtual int prepare() = 0;
    /** After the second: puts all into the container. The file's tables and types are still there. */
    virtual int finish(SdifFile* file) = 0;

    std::deque<TavoSdifFrameSource> frames; // in the order of the file
    int64_t numTables = 0;

private:
    static int openFile(SdifFile* file, void* self);
    static int countFrame(SdifFile* file, void* self);
    static int countMatrix(SdifFile* file, int index, void* self);
    static int readFrame(SdifFile* file, void* self);
    static int readMatrix(SdifFile* file, int index, void* self);
    static void close(SdifFile* file, void* self);

    /** The track's frame that the last matrix of the file's current frame went into. */
    struct OpenFrame
    {
        TavoTrack* track = nullptr;
        int index = -1;
        bool hasLabel = false;
        bool hasValues = false;
    };

    TavoSdifFrameSource& findSource(const FrameHeader& frame);
    bool isInFile(SdifFile* file, uint64_t bytes) const;
    int appendFrame(TavoTrack* track, double time);

    const char* const path;
    const std::string selection;
    std::unordered_map<uint64_t, TavoSdifFrameSource*> places;
    TavoSdifReadReports reports;
    TavoSdifFrameSource* current = nullptr; // the source of the file's current frame
    OpenFrame open;
    bool isSelectionValid = true;
    uint64_t fileSize = 0;
    double timeShift =
        0.0; // keeps times from going backwards; one for all tracks, so that they stay together
    int status = TavoFileReadWrite; // until the second pass is through
};

/** A capacity for this many frames and some more; -1 when a track can't be that large. */
int tavoSdif_capacityFor(int64_t numFrames, int64_t rows, int64_t cols);

// Reading a container file.
//
// The file is read into a new container: its tables make the tracks, and its frames are then assigned to the
// tracks by their stream ids. The file may be damaged or made by hand. Frames that belong to no track are
// skipped, and if reading fails among the frames, those before the failure are kept.

#include "core/container/merge.h"
#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/container/file.h"
#include "formats/container/signature.h"
#include "formats/container/tables.h"
#include "formats/fileRange.h"
#include "formats/sdif/reading.h"
#include "sdif/file.h"

#include <algorithm>

namespace {

/** Removes the end of a track with time tags unless it is behind the last frame. The file gives the time of
    the last frame where a track has no end of its own, and frame times have lost their last digit in it. */
void dropEndAtLastFrame(TavoTrack* track)
{
    constexpr double tolerance = 1e-6; // ms
    if (track->timeTags && track->size > 0 &&
        track->offsetOrEndTime <= track->timeTags[track->size - 1] + tolerance)
        track->offsetOrEndTime = 0.0;
}

class Reader
{
public:
    explicit Reader(const char* path) : fileName(tavoFile_nameOf(path))
    {
        isWhole = tavoContainer_init(&container);
    }
    ~Reader() { tavoContainer_deinit(&container); }
    Reader(const Reader&) = delete;
    Reader& operator=(const Reader&) = delete;

    /** Fills the container. */
    TavoFileStatus read(const char* path);

    TavoContainer container;

private:
    static int openFile(SdifFile* file, void* self);
    static int readFrame(SdifFile* file, void* self);
    static int readMatrix(SdifFile* file, int index, void* self);
    static float* placeValues(SdifFile* file, void* self);

    TavoTrack* findTrack(uint32_t streamId) const;
    void openFrame(SdifFile* file);
    void readValues(SdifFile* file);
    bool fitsTrack(SdifFile* file) const;
    float* openValues(SdifFile* file);

    t_symbol* fileName;
    bool isWhole;
    TavoFileStatus status = TavoFileNoContent; // until the tables have been read
    int64_t numFramesPromised = 0;
    TavoSdifReadReports reports;

    uint32_t streamId = UINT32_MAX;
    TavoTrack* track = nullptr; // the track that belongs to the current stream id
    int frame = -1;             // the frame of that track that the file's current frame is read into
};

TavoFileStatus Reader::read(const char* path)
{
    if (!isWhole) return TavoFileOutOfMemory;
    SdifGenInitCond(nullptr);
    sdif::readPath(path, {.openFile = openFile,
                          .frame = readFrame,
                          .matrixData = readMatrix,
                          .userData = this,
                          .place = placeValues});
    int64_t numFrames = 0;
    for (int b = 0; b < container.numBuffers; ++b) {
        for (int t = 0; t < container.numTracks; ++t) {
            TavoTrack* read = tavoContainer_getTrack(&container, b, t);
            if (!read) continue;
            tavoTrack_commit(read);
            dropEndAtLastFrame(read);
            numFrames += read->size;
        }
    }
    if (reports.ranOutOfMemory()) return TavoFileOutOfMemory;
    const bool isDamaged = reports.hasFailed() || numFrames < numFramesPromised;
    return status == TavoFileDone && isDamaged ? TavoFilePartly : status;
}

int Reader::openFile(SdifFile* file, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    reader.status =
        tavoContainerFile_readTables(file, &reader.container, reader.fileName, reader.numFramesPromised);
    reader.reports.beginFrames();
    return reader.status == TavoFileDone;
}

int Reader::readFrame(SdifFile* file, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    const uint32_t streamId = SdifFCurrID(file);
    if (streamId != reader.streamId) {
        reader.streamId = streamId;
        reader.track = reader.findTrack(streamId);
    }
    reader.frame = -1;
    if (!reader.track || reader.reports.hasFailed()) return 0;
    if (SdifFCurrNbMatrix(file) == 0) reader.openFrame(file);
    return 1;
}

int Reader::readMatrix(SdifFile* file, int index, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    if (reader.reports.hasFailed()) return 0;
    const TavoTrack* track = reader.track;
    const bool hasTexts = tavoTrack_hasSymbolicExtra(track);
    if (!track->data && !hasTexts) return 1;
    // All matrices of one frame in the file go into the same frame of the track, which is appended for the
    // first matrix.
    if (index == 0) reader.openFrame(file);
    if (reader.frame < 0) return 1;
    if (SdifFCurrDataType(file) == SdifChar && hasTexts)
        tavoTrack_setExtraFromAtom(reader.track, reader.frame, tavoSdif_getLabel(file));
    else if (track->data)
        reader.readValues(file);
    return 1;
}

/** Does the work of readFrame and readMatrix for a small frame that is a single matrix of floats, if it fits its
    track. Any other frame is left to them. */
float* Reader::placeValues(SdifFile* file, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    if (!readFrame(file, self) || !reader.track->data || !reader.fitsTrack(file)) return nullptr;
    reader.openFrame(file);
    return reader.frame < 0 ? nullptr : reader.openValues(file);
}

TavoTrack* Reader::findTrack(uint32_t streamId) const
{
    const auto [buffer, trackIndex] = tavoContainerFile_placeOf(streamId);
    const bool exists = buffer < uint32_t(container.numBuffers) && trackIndex < uint32_t(container.numTracks);
    return exists ? tavoContainer_getTrack(&container, int(buffer), int(trackIndex)) : nullptr;
}

/** Appends a frame to the current track. In a track without time tags, the time of the first frame becomes
    the track's offset. */
void Reader::openFrame(SdifFile* file)
{
    frame = tavoSdif_openFrame(track);
    if (frame < 0 || (frame > 0 && !track->timeTags)) return;
    const double time = tavoSdif_getTime(file);
    if (!track->timeTags)
        tavoTrack_setSampleOffset(track, time);
    else
        track->timeTags[frame] = frame > 0 ? std::max(track->timeTags[frame - 1], time) : time;
}

/** Reads the values of a matrix, if it fits the track. Otherwise the frame stays filled with zeros. */
void Reader::readValues(SdifFile* file)
{
    float* values = openValues(file);
    if (fitsTrack(file)) SdifCopyMatrixDataToFloat4(SdifFCurrMatrixData(file), values);
}

bool Reader::fitsTrack(SdifFile* file) const
{
    return SdifFCurrNbRow(file) <= uint32_t(track->rows) && SdifFCurrNbCol(file) == uint32_t(track->cols);
}

/** Sets the frame's row count to that of the matrix, and answers where the frame's values begin. */
float* Reader::openValues(SdifFile* file)
{
    if (!tavoSdif_setFrameRows(track, frame, SdifFCurrNbRow(file))) reports.setOutOfMemory();
    return tavoTrack_frameValues(track, frame);
}

/** Before the frames of tracks go behind those of others: notes what they lose there. A sound that the file only
    names can't be appended. */
TavoFileStatus checkAppended(TavoFileTarget& target, const TavoContainer* read, int readBuffer, int readTrack)
{
    if (!target.append || target.buffer < 0) return TavoFileDone;
    const bool isOne = target.trackIndex >= 0;
    const int count = isOne             ? 1
                      : target.perTrack ? std::min(read->numTracks, target.container->numTracks)
                                        : 0;
    TavoFileStatus status = TavoFileDone;
    for (int t = 0; t < count; ++t) {
        const int index = isOne ? target.trackIndex : t;
        const TavoTrack* track = tavoContainer_getTrack(target.container, target.buffer, index);
        const TavoTrack* appended =
            tavoContainer_getTrack(read, std::max(readBuffer, 0), isOne ? std::max(readTrack, 0) : t);
        if (!track || !appended) continue;
        if (tavoTrack_isReference(appended)) return TavoFileDoesNotFit;
        tavoFile_noteLosses(target, index, tavoFile_findLosses(appended, TavoTrackLayout::of(track)));
        if (tavoFile_isOtherRate(track, appended)) status = TavoFileOtherRate;
    }
    return status;
}

}

int tavoSdif_readContainer(TavoFileTarget& target, const char* path, const TavoReadOptions* options)
{
    if (tavoSdif_checkHeader(path) != TavoFileDone) return TavoFileInvalidFormat;
    Reader reader(path);
    const TavoFileStatus status = reader.read(path);
    if (status < TavoFileDone) return status;

    TavoContainer* read = &reader.container;
    const auto part = tavoFile_choosePart(read, options ? *options : TavoReadOptions());
    if (!part) return TavoFileNoContent;
    const auto [readBuffer, readTrack] = *part;
    const TavoPlacing placing(target);
    const TavoFileStatus appended = checkAppended(target, read, readBuffer, readTrack);
    if (appended < TavoFileDone) return appended;
    TavoMergeNotes notes;
    const TavoResult result =
        tavoContainer_merge(target.container, read, target.buffer, target.trackIndex, readBuffer, readTrack,
                            target.append, target.perTrack, &notes);
    target.leftOut = std::move(notes.leftOut);
    target.renamed = std::move(notes.renamed);
    if (notes.buffer >= 0) target.buffer = notes.buffer;
    switch (result) {
    case TavoMisfit: return TavoFileDoesNotFit;
    case TavoFailed: return TavoFileOutOfMemory;
    default: return std::max(status, appended);
    }
}

// Writes container files. First come the tables: the container's, then for each buffer its own and those of
// its tracks. Then follow the declarations of a matrix type and a frame type for each track index, and last
// the frames of all tracks.

#include "core/container/info.h"
#include "core/track/extraTypes.h"
#include "core/track/time.h"
#include "formats/container/file.h"
#include "formats/container/signature.h"
#include "formats/fileRange.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/info.h"
#include "formats/sdif/tables.h"
#include "formats/sdif/writer.h"
#include "sdif/types.h"

#include <cstdio>

namespace {

/** A track and its place in the file. `buffer` and `trackIndex` count from the first buffer and track index
    that are written. */
struct WrittenTrack
{
    const TavoTrack* track;
    const TavoTrack* first; // the track of the first written buffer at the same index
    t_symbol* name;
    const TavoSymbolArray& colNames;
    int buffer;
    int trackIndex;
    TavoIndexRange frames;
};

/** The frames to write. They are none for a sound that can be read from its own file again, unless only a
    part of it is wanted. */
TavoIndexRange writtenFrames(const TavoTrack* track, const TavoFileOptions* options)
{
    const TavoIndexRange frames = tavoFile_chooseFrames(track, options);
    return tavoFile_isExternal(track, frames, options) ? TavoIndexRange{} : frames;
}

/** Declares the types for the frames of a track index. They must cover the tracks of all buffers, whose
    layouts may differ. */
void declareTypes(SdifFile* file, const TavoContainer* container, const TavoFileRange& range, int trackIndex)
{
    int cols = 0;
    bool hasLabels = false;
    const int index = range.tracks.first + trackIndex;
    for (int b = 0; b < range.buffers.count; ++b) {
        const TavoTrack* track = tavoContainer_getTrack(container, range.buffers.first + b, index);
        cols = std::max(cols, int(track->cols));
        hasLabels |= tavoTrack_hasSymbolicExtra(track);
    }
    const SdifSignature signature = tavoContainerFile_signature(trackIndex);
    FrameType* frameType = sdif::declareFrameType(file, signature);
    const auto putComponent = [&](SdifSignature matrix, const char* what) {
        char name[40];
        std::snprintf(name, sizeof name, "Track-%d-%s", trackIndex, what);
        if (frameType) SdifFrameTypePutComponent(frameType, matrix, name);
    };
    if (cols > 0) {
        tavoSdif_declareMatrixType(file, signature, container->colNames.items[index], cols);
        putComponent(signature, "MatrixData");
    }
    if (hasLabels) putComponent(tavoSdif_labelSignature, "Labels");
}

void addFrames(TavoSdifWriter& writer, const WrittenTrack& written)
{
    const TavoTrack* track = written.track;
    const bool hasLabels = tavoTrack_hasSymbolicExtra(track);
    if (written.frames.count < 1 || !(track->data || hasLabels || track->timeTags)) return;
    const SdifSignature signature = tavoContainerFile_signature(written.trackIndex);
    const uint32_t id = tavoContainerFile_streamId(written.buffer, written.trackIndex);
    writer.addStream(id, signature)
        .entries.push_back({.track = track,
                            .matrix = signature,
                            .values = track->data != nullptr,
                            .labels = hasLabels,
                            .next = written.frames.first,
                            .end = written.frames.first + written.frames.count});
}

/** Writes the entries that describe a track index. The track of the first buffer gets all of them, and tracks
    of other buffers only those that differ. The matrix type must be declared before: column names that the
    declaration can't hold are written here. */
void putIndexEntries(SdifFile* file, const WrittenTrack& written)
{
    const TavoTrack *track = written.track, *first = written.first;
    const bool isFirst = track == first;
    if (isFirst && written.name) tavoSdif_put(file, "Tavo.Track.Name", written.name->s_name);
    if (isFirst || !track->timeTags != !first->timeTags)
        tavoSdif_putInteger(file, "Tavo.Track.TimeTags", track->timeTags != nullptr);
    if (isFirst || track->extraType != first->extraType)
        tavoSdif_putInteger(file, "Tavo.Track.NonNumType", track->extraType);
    if (!isFirst) return;
    const SdifSignature signature = tavoContainerFile_signature(written.trackIndex);
    if (!tavoColumnNames_equal(written.colNames, tavoSdif_getColumnNames(file, signature)))
        tavoSdif_put(file, "Tavo.Track.MxColNames", tavoColumnNames_toText(written.colNames).c_str());
}

void putTrackTable(SdifFile* file, const WrittenTrack& written)
{
    const TavoTrack* track = written.track;
    tavoSdif_newTable(file);
    putIndexEntries(file, written);
    tavoSdif_putInteger(file, "Tavo.Track.BufferIndex", written.buffer);
    tavoSdif_putInteger(file, "Tavo.Track.Index", written.trackIndex);
    tavoSdif_putInteger(file, "Tavo.Track.MxRows", track->rows);
    tavoSdif_putInteger(file, "Tavo.Track.MxVarRows", track->varRows != nullptr);
    tavoSdif_putInteger(file, "Tavo.Track.MxCols", track->cols);
    tavoSdif_putInteger(file, "Tavo.Track.MaxSize", track->capacity);
    tavoSdif_putInteger(file, "Tavo.Track.Size", written.frames.count);
    tavoSdif_putNumber(file, "Tavo.Track.SampleRate", tavoTrack_getSampleRate(track));
    tavoSdif_putNumber(file, "Tavo.Track.SampleOffset", tavoTrack_getSampleOffset(track));
    tavoSdif_putNumber(file, "Tavo.Track.EndTime", tavoTrack_getLastTime(track));
    tavoSdif_putInfo(file, &*TavoSavedInfo(track));
}

void putBufferTable(SdifFile* file, const TavoContainer* container, int buffer)
{
    tavoSdif_newTable(file);
    tavoSdif_putInteger(file, "Tavo.Buffer.Index", buffer);
    if (const t_symbol* name = tavoContainer_getBufferName(container, buffer))
        tavoSdif_put(file, "Tavo.Buffer.Name", name->s_name);
    TavoReadGuard guard(container->bufferInfoLock);
    tavoSdif_putInfo(file, tavoContainer_getBufferInfoTable(container, buffer));
}

void putContainerTable(SdifFile* file, const TavoFileRange& range)
{
    tavoSdif_newTable(file);
    tavoSdif_put(file, "Tavo.Container.Version", "1.5");
    tavoSdif_putInteger(file, "Tavo.Container.NumBuffers", range.buffers.count);
    tavoSdif_putInteger(file, "Tavo.Container.NumTracks", range.tracks.count);
}

void addTrack(TavoSdifWriter& writer, const WrittenTrack& written)
{
    addFrames(writer, written);
    putTrackTable(writer.file(), written);
}

}

int tavoSdif_writeContainer(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                            const TavoFileOptions* options)
{
    TavoFileRange range(container, buffer, trackIndex);
    if (range.tracks.count < 1) return TavoFileNoContent;
    if (range.buffers.count > tavoContainerFile_maxBuffers) return TavoFileInvalidTracks;
    if (options && tavoFile_isEmptyExcerpt(container, range, *options)) return TavoFileNoContent;
    const bool hasRoom = range.tracks.count <= tavoContainerFile_maxTracks;
    if (!hasRoom) range.tracks.count = tavoContainerFile_maxTracks;

    TavoSdifWriter writer(path);
    if (!writer.file()) return TavoFileCannotOpen;
    putContainerTable(writer.file(), range);
    for (int t = 0; t < range.tracks.count; ++t) declareTypes(writer.file(), container, range, t);
    for (int b = 0; b < range.buffers.count; ++b) {
        putBufferTable(writer.file(), container, range.buffers.first + b);
        for (int t = 0; t < range.tracks.count; ++t) {
            const int index = range.tracks.first + t;
            const TavoTrack* track = tavoContainer_getTrack(container, range.buffers.first + b, index);
            addTrack(writer, {.track = track,
                              .first = tavoContainer_getTrack(container, range.buffers.first, index),
                              .name = tavoContainer_getTrackName(container, index),
                              .colNames = container->colNames.items[index],
                              .buffer = b,
                              .trackIndex = t,
                              .frames = writtenFrames(track, options)});
        }
    }
    const TavoFileStatus status = writer.write();
    return status == TavoFileDone && !hasRoom ? TavoFilePartly : status;
}

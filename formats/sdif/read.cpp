// Where an SDIF file goes: each matrix type of a stream into a new track of its own, or everything into one
// track.

#include "core/container/buffers.h"
#include "core/container/tracks.h"
#include "core/track/attrs.h"
#include "core/track/copies.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/file.h"
#include "formats/sdif/importer.h"
#include "formats/sdif/info.h"
#include "formats/sdif/tables.h"

#include <algorithm>
#include <cstring>

namespace {

t_symbol* signatureSymbol(SdifSignature signature)
{
    return gensym(SdifSignatureToString(signature));
}

// Everything, each matrix type of a stream into a track of its own

class AllTracksImporter : public TavoSdifImporter
{
public:
    AllTracksImporter(TavoContainer* container, int buffer, const char* path, const char* selection,
                      t_symbol* name, bool append)
        : TavoSdifImporter(path, selection), container(container), buffer(buffer), name(name), append(append)
    {
        const char* slash = std::strrchr(path, '/');
        fileName = gensym(slash ? slash + 1 : path);
    }

private:
    struct NewTrack
    {
        TavoOwnedTrack track;
        std::string key; // for the name
        SdifSignature matrix = 0;
    };

    int prepare() override;
    int finish(SdifFile* file) override;

    TavoTrack* addBareTrack(const TavoSdifFrameSource& frame);
    TavoTrack* addMatrixTrack(const TavoSdifFrameSource& frame, const TavoSdifMatrixSource& matrix,
                              int64_t numFrames);
    TavoTrack* addNewTrack(TavoTrack* track, const TavoSdifFrameSource& frame, SdifSignature matrix);
    void describe(TavoTrack* track, t_symbol* frame, t_symbol* matrix) const;

    bool openBuffer();
    bool addTables(SdifFile* file);
    bool addTracks(SdifFile* file);
    bool addToContainer(TavoOwnedTrack track, t_symbol* trackName, const TavoColumnNames& colNames);
    t_symbol* tableName(NameValueTable* table, int64_t number) const;

    TavoContainer* container;
    int buffer;
    t_symbol* name;
    bool append;
    t_symbol* fileName;
    std::vector<NewTrack> tracks;
};

int AllTracksImporter::prepare()
{
    for (TavoSdifFrameSource& frame : frames) {
        for (TavoSdifMatrixSource& matrix : frame.matrices) {
            // Frames without matrices go to the last of the tracks.
            const bool takesBare = &matrix == &frame.matrices.back();
            matrix.track = addMatrixTrack(frame, matrix, matrix.count + (takesBare ? frame.numBare : 0));
            if (!matrix.track) return TavoFileOutOfMemory;
            frame.bareTrack = matrix.track;
        }
        if (!frame.matrices.empty() || frame.numBare == 0) continue;
        frame.bareTrack = addBareTrack(frame);
        if (!frame.bareTrack) return TavoFileOutOfMemory;
    }
    return tracks.empty() && numTables == 0 ? TavoFileEmpty : TavoFileDone;
}

TavoTrack* AllTracksImporter::addBareTrack(const TavoSdifFrameSource& frame)
{
    const int capacity = tavoSdif_capacityFor(frame.numBare, 0, 0);
    return capacity < 0 ? nullptr
                        : addNewTrack(tavoTrack_new(capacity, 0, 0, TavoExtraNone, true, true), frame, 0);
}

TavoTrack* AllTracksImporter::addMatrixTrack(const TavoSdifFrameSource& frame,
                                             const TavoSdifMatrixSource& matrix, int64_t numFrames)
{
    const bool isLabel = matrix.signature == tavoSdif_labelSignature;
    const uint32_t rows = isLabel ? 0 : matrix.rows.max, cols = isLabel ? 0 : matrix.cols;
    const int capacity = tavoSdif_capacityFor(numFrames, rows, cols);
    if (capacity < 0) return nullptr;
    TavoTrack* track = tavoTrack_new(capacity, int(rows), int(cols), isLabel ? TavoExtraLabel : TavoExtraNone,
                                     true, !isLabel && matrix.rows.min != matrix.rows.max);
    if (track && matrix.name) {
        const t_atom matrixName = tavoAtom_fromSym(matrix.name);
        tavoTrack_setInfo(track, tavoSdif_infoKeys().matrixName, &matrixName);
    }
    return addNewTrack(track, frame, matrix.signature);
}

TavoTrack* AllTracksImporter::addNewTrack(TavoTrack* track, const TavoSdifFrameSource& frame,
                                          SdifSignature matrix)
{
    if (!track) return nullptr;
    const t_atom streamId = tavoAtom_fromLong(frame.streamId);
    tavoTrack_setInfo(track, tavoSdif_infoKeys().streamId, &streamId);
    describe(track, signatureSymbol(frame.signature), matrix ? signatureSymbol(matrix) : nullptr);

    std::string key = std::to_string(int32_t(frame.streamId)) + "-" + SdifSignatureToString(frame.signature);
    if (matrix) key = key + "-" + SdifSignatureToString(matrix);
    tracks.push_back({TavoOwnedTrack(track), std::move(key), matrix});
    return track;
}

void AllTracksImporter::describe(TavoTrack* track, t_symbol* frame, t_symbol* matrix) const
{
    const TavoSdifInfoKeys& keys = tavoSdif_infoKeys();
    const auto set = [track](t_symbol* key, t_symbol* text) {
        const t_atom value = tavoAtom_fromSym(text);
        tavoTrack_setInfo(track, key, &value);
    };
    set(keys.fileName, fileName);
    set(keys.frameSignature, frame);
    if (matrix) set(keys.matrixSignature, matrix);
}

int AllTracksImporter::finish(SdifFile* file)
{
    return openBuffer() && addTables(file) && addTracks(file) ? TavoFileDone : TavoFileOutOfMemory;
}

/** Without a buffer given: a new one, or the first of the container, which is cleared. */
bool AllTracksImporter::openBuffer()
{
    if (buffer >= 0) return true;
    if (!append) tavoContainer_clear(container);
    buffer = append ? tavoContainer_appendBufferUnlessEmpty(container) : 0;
    return buffer >= 0;
}

bool AllTracksImporter::addTables(SdifFile* file)
{
    if (numTables == 0) return true;
    int64_t number = 0;
    for (const ListNode* node = file->NameValues->NVTList->Head; node; node = node->Next) {
        auto* table = static_cast<NameValueTable*>(node->Data);
        TavoOwnedTrack track(tavoTrack_new(0, 0, 0, TavoExtraNone, false, false));
        if (!track) return false;
        t_symbol* signature = signatureSymbol(tavoSdif_tableSignature);
        describe(track.get(), signature, signature);
        tavoSdif_nvtToInfo(table, &track->info);
        if (!addToContainer(std::move(track), tableName(table, ++number), {})) return false;
    }
    return true;
}

t_symbol* AllTracksImporter::tableName(NameValueTable* table, int64_t number) const
{
    if (!name) return nullptr;
    std::string text = std::string(name->s_name) + "-NVT";
    if (const char* own = tavoSdif_getText(table, "TableName"))
        text = text + "-" + own;
    else if (numTables > 1)
        text = text + "-" + std::to_string(number);
    return gensym(text.c_str());
}

bool AllTracksImporter::addTracks(SdifFile* file)
{
    const bool isOnly = int64_t(tracks.size()) + numTables == 1;
    for (NewTrack& made : tracks) {
        t_symbol* trackName =
            !name || isOnly ? name : gensym((std::string(name->s_name) + "-" + made.key).c_str());
        const TavoColumnNames colNames =
            made.matrix ? tavoSdif_getColumnNames(file, made.matrix) : TavoColumnNames();
        if (!addToContainer(std::move(made.track), trackName, colNames)) return false;
    }
    return true;
}

bool AllTracksImporter::addToContainer(TavoOwnedTrack track, t_symbol* trackName,
                                       const TavoColumnNames& colNames)
{
    tavoTrack_commit(track.get());
    const int index = tavoContainer_addTrack(container, buffer, track.get(), trackName);
    if (index < 0) return false;
    track.release(); // the container's now
    if (!colNames.empty())
        tavoContainer_setTrackMxColNames(container, index, colNames.data(), int(colNames.size()));
    return true;
}

// Everything into one track

class OneTrackImporter : public TavoSdifImporter
{
public:
    OneTrackImporter(TavoContainer* container, int buffer, int trackIndex, const char* path,
                     const char* selection, bool append)
        : TavoSdifImporter(path, selection), container(container), buffer(buffer), trackIndex(trackIndex),
          append(append)
    {}

private:
    int prepare() override;
    int finish(SdifFile* file) override;
    TavoTrack* extend(const TavoTrack* old, int64_t numFrames);
    TavoTrack* replace(const TavoTrack* old, int64_t numFrames, const TavoSdifRowRange& rows, uint32_t cols);

    TavoContainer* container;
    int buffer;
    int trackIndex;
    bool append;
    TavoOwnedTrack track; // takes the old one's place
    SdifSignature firstMatrix = 0;
};

int OneTrackImporter::prepare()
{
    int64_t numFrames = 0;
    TavoSdifRowRange rows;
    uint32_t cols = 0;
    for (const TavoSdifFrameSource& frame : frames) {
        numFrames += frame.numBare;
        for (const TavoSdifMatrixSource& matrix : frame.matrices) {
            if (!firstMatrix) firstMatrix = matrix.signature;
            numFrames += matrix.count;
            rows.add(matrix.rows);
            cols = std::max(cols, matrix.cols);
        }
    }
    const TavoTrack* old = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!old || numFrames == 0) return TavoFileEmpty;

    track.reset(append ? extend(old, numFrames) : replace(old, numFrames, rows, cols));
    for (TavoSdifFrameSource& frame : frames) {
        frame.bareTrack = track.get();
        for (TavoSdifMatrixSource& matrix : frame.matrices) matrix.track = track.get();
    }
    return track ? TavoFileDone : TavoFileOutOfMemory;
}

/** A copy with room behind its frames, which go on in time. */
TavoTrack* OneTrackImporter::extend(const TavoTrack* old, int64_t numFrames)
{
    const int room = tavoSdif_capacityFor(numFrames, old->rows, old->cols);
    const int64_t capacity = std::max<int64_t>(int64_t(room) + old->size, old->capacity);
    if (room < 0 || !tavoSdif_fitsMemory(capacity, old->rows, old->cols)) return nullptr;
    timeShift = tavoTrack_getLastTime(old);
    return tavoTrack_newConverted(old, int(capacity), old->rows, old->cols, old->extraType,
                                  old->timeTags != nullptr, old->varRows != nullptr, old->ringTail);
}

/** An empty track with the old one's settings. */
TavoTrack* OneTrackImporter::replace(const TavoTrack* old, int64_t numFrames, const TavoSdifRowRange& rows,
                                     uint32_t cols)
{
    const int capacity = tavoSdif_capacityFor(numFrames, rows.max, cols);
    if (capacity < 0) return nullptr;
    TavoTrack* made =
        tavoTrack_new(capacity, int(rows.max), int(cols), TavoExtraNone, true, rows.min < rows.max);
    if (made) tavoTrack_copySettings(made, old);
    return made;
}

int OneTrackImporter::finish(SdifFile* file)
{
    if (tavoContainer_replaceTrack(container, buffer, trackIndex, track.get(), TavoReplaceConvertOthers) < 0)
        return TavoFileOutOfMemory;
    const TavoColumnNames names = tavoSdif_getColumnNames(file, firstMatrix);
    if (!names.empty())
        tavoContainer_setTrackMxColNames(container, trackIndex, names.data(), int(names.size()));
    tavoTrack_changed(track.release());
    return TavoFileDone;
}

}

int tavoSdif_read(TavoContainer* container, int buffer, int trackIndex, const char* path,
                  const char* selection, TavoTrackAttrs* attributes, int append)
{
    buffer = std::min(buffer, container->numBuffers - 1);
    trackIndex = buffer < 0 ? -1 : std::min(trackIndex, container->numTracks - 1);
    if (const int result = tavoSdif_checkHeader(path)) return result;
    if (trackIndex >= 0)
        return OneTrackImporter(container, buffer, trackIndex, path, selection, append).read();

    void* name = nullptr;
    if (attributes) tavoTrackAttrs_getPointer(attributes, TavoAttrName, &name);
    return AllTracksImporter(container, buffer, path, selection, static_cast<t_symbol*>(name), append).read();
}

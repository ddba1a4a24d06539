// Reads an SDIF file: each matrix type of a stream into a new track of its own, or everything into one track.

#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/file.h"
#include "formats/sdif/importer.h"
#include "formats/sdif/info.h"
#include "formats/sdif/tables.h"

#include <algorithm>

namespace {

t_symbol* signatureSymbol(SdifSignature signature)
{
    return gensym(SdifSignatureToString(signature));
}

// Everything, each matrix type of a stream into a track of its own

class AllTracksImporter : public TavoSdifImporter
{
public:
    AllTracksImporter(TavoFileTarget& target, const char* path, const char* selection, t_symbol* name)
        : TavoSdifImporter(path, selection), target(target), name(name), fileName(tavoFile_nameOf(path))
    {}

private:
    struct NewTrack
    {
        TavoOwnedTrack track;
        std::string key; // the part of the track's name that tells its place in the file
        SdifSignature matrix = 0;
    };

    int prepare() override;
    int finish(SdifFile* file) override;

    TavoTrack* addBareTrack(const TavoSdifFrameSource& frame);
    TavoTrack* addMatrixTrack(const TavoSdifFrameSource& frame, const TavoSdifMatrixSource& matrix,
                              int64_t numFrames);
    TavoTrack* addNewTrack(TavoTrack* track, const TavoSdifFrameSource& frame, SdifSignature matrix);
    void describe(TavoTrack* track, t_symbol* frame, t_symbol* matrix) const;

    bool addTables(TavoPlacing& placing, SdifFile* file);
    bool addTracks(TavoPlacing& placing, SdifFile* file);
    t_symbol* tableName(NameValueTable* table, int64_t number) const;
    t_symbol* trackName(const NewTrack& made) const;

    TavoFileTarget& target;
    t_symbol* name;
    t_symbol* fileName;
    std::vector<NewTrack> tracks;
};

int AllTracksImporter::prepare()
{
    for (TavoSdifFrameSource& frame : frames) {
        for (TavoSdifMatrixSource& matrix : frame.matrices) {
            // Frames without matrices are added to the last track of their stream.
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
    tracks.push_back({tavoFile_hold(track), std::move(key), matrix});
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
    TavoPlacing placing(target);
    const bool isIn = placing.openBuffer() && addTables(placing, file) && addTracks(placing, file);
    return isIn ? TavoFileDone : TavoFileOutOfMemory;
}

bool AllTracksImporter::addTables(TavoPlacing& placing, SdifFile* file)
{
    if (numTables == 0) return true;
    int64_t number = 0;
    for (const ListNode* node = file->NameValues->NVTList->Head; node; node = node->Next) {
        auto* table = static_cast<NameValueTable*>(node->Data);
        const TavoOwnedTrack track = tavoFile_newTrack({.rows = 0, .cols = 0});
        if (!track) return false;
        t_symbol* signature = signatureSymbol(tavoSdif_tableSignature);
        describe(track.get(), signature, signature);
        tavoSdif_nvtToInfo(table, &track->info);
        if (placing.addTrack(track.get(), tableName(table, ++number)) != TavoFileDone) return false;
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

t_symbol* AllTracksImporter::trackName(const NewTrack& made) const
{
    const bool isOnly = int64_t(tracks.size()) + numTables == 1;
    return !name || isOnly ? name : gensym((std::string(name->s_name) + "-" + made.key).c_str());
}

bool AllTracksImporter::addTracks(TavoPlacing& placing, SdifFile* file)
{
    for (NewTrack& made : tracks) {
        const TavoColumnNames colNames =
            made.matrix ? tavoSdif_getColumnNames(file, made.matrix) : TavoColumnNames();
        if (placing.addTrack(made.track.get(), trackName(made)) != TavoFileDone) return false;
        tavoFile_nameColumns(target, colNames);
    }
    return true;
}

// Everything into one track

class OneTrackImporter : public TavoSdifImporter
{
public:
    OneTrackImporter(TavoFileTarget& target, const TavoTrackLayout& old, const char* path,
                     const char* selection)
        : TavoSdifImporter(path, selection), target(target), old(old)
    {}

private:
    int prepare() override;
    int finish(SdifFile* file) override;
    TavoFileStatus place(TavoPlacing& placing);

    TavoFileTarget& target;
    TavoTrackLayout old;
    TavoOwnedTrack track; // replaces the target's track, or is appended to it
    SdifSignature firstMatrix = 0;
};

int OneTrackImporter::prepare()
{
    int64_t numFrames = 0;
    TavoSdifRowRange rows;
    uint32_t cols = 0;
    bool hasLabels = false;
    for (const TavoSdifFrameSource& frame : frames) {
        numFrames += frame.numBare;
        for (const TavoSdifMatrixSource& matrix : frame.matrices) {
            if (!firstMatrix) firstMatrix = matrix.signature;
            numFrames += matrix.count;
            if (matrix.signature == tavoSdif_labelSignature) {
                hasLabels = true;
                continue; // the columns are letters
            }
            rows.add(matrix.rows);
            cols = std::max(cols, matrix.cols);
        }
    }
    if (numFrames == 0) return TavoFileEmpty;

    const int capacity = tavoSdif_capacityFor(numFrames, rows.max, cols);
    if (capacity < 0) return TavoFileOutOfMemory;
    TavoTrackLayout layout{.rows = int(rows.max),
                           .cols = int(cols),
                           .extraType = hasLabels ? TavoExtraLabel : TavoExtraNone,
                           .timeTags = true,
                           .varRows = rows.min < rows.max};
    if (target.append) {
        TavoLosses lost;
        lost[TavoLossColumns] = layout.cols > old.cols;
        lost[TavoLossRows] = layout.rows > old.rows;
        lost[TavoLossTimeTags] = !old.timeTags;
        lost[TavoLossLabels] = hasLabels && old.extraType != TavoExtraLabel;
        tavoFile_noteLosses(target, target.trackIndex, lost);
        layout = old;
    }
    layout.capacity = capacity;
    track = tavoFile_newTrack(layout);
    for (TavoSdifFrameSource& frame : frames) {
        frame.bareTrack = track.get();
        for (TavoSdifMatrixSource& matrix : frame.matrices) matrix.track = track.get();
    }
    return track ? TavoFileDone : TavoFileOutOfMemory;
}

TavoFileStatus OneTrackImporter::place(TavoPlacing& placing)
{
    const TavoTrack* there = placing.track();
    if (!there) return TavoFileEmpty;
    if (!target.append) {
        tavoFile_inheritSettings(track.get(), there);
        return placing.replaceTrack(track.get());
    }
    // The appended frames continue after the last time of the old ones, also when the file's times begin
    // before 0.
    tavoTrack_commit(track.get());
    double shift = tavoTrack_getLastTime(there);
    if (there->timeTags && there->size > 0)
        shift = std::max(shift,
                         tavoTrack_getTimeTag(there, there->size - 1) - tavoTrack_getBeginTime(track.get()));
    old.capacity = -1;
    return placing.appendFrames(track.get(), old, shift);
}

int OneTrackImporter::finish(SdifFile* file)
{
    TavoPlacing placing(target);
    if (const TavoFileStatus status = place(placing)) return status;
    tavoFile_nameColumns(target, tavoSdif_getColumnNames(file, firstMatrix));
    tavoTrack_changed(placing.track());
    return TavoFileDone;
}

}

int tavoSdif_read(TavoFileTarget& target, const char* path, const char* selection, TavoTrackAttrs* attributes)
{
    if (const int result = tavoSdif_checkHeader(path)) return result;
    if (const TavoTargetTrack old(target); old.exists)
        return OneTrackImporter(target, old.layout, path, selection).read();
    return AllTracksImporter(target, path, selection, tavoFile_takeName(attributes)).read();
}

// Reading any SDIF file into time-tagged tracks.
//
// The file is read twice. The first pass only counts, so that every track is made once, with room for all of its
// frames; the second fills the tracks. Nothing in the container changes before it is known that something will come.

#include "core/containerBuffers.h"
#include "core/containerTracks.h"
#include "core/trackAttrs.h"
#include "core/trackCopy.h"
#include "core/trackFrames.h"
#include "core/trackInfo.h"
#include "core/trackListeners.h"
#include "core/trackTime.h"
#include "formats/columnNames.h"
#include "formats/sdifFile.h"
#include "formats/sdifInfo.h"
#include "formats/sdifReading.h"
#include "formats/sdifTables.h"
#include "sdif/file.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <deque>
#include <filesystem>
#include <limits>
#include <memory>
#include <string>
#include <unordered_map>

namespace {

constexpr double spareRoom = 1.2; // capacity over the number of frames
constexpr uint64_t unquestionedSize = 1 << 16;

struct FreeTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_free(track); }
};
using OwnedTrack = std::unique_ptr<TavoTrack, FreeTrack>;

struct RowRange
{
    uint32_t min = UINT32_MAX;
    uint32_t max = 0;

    void add(const RowRange& other)
    {
        min = std::min(min, other.min);
        max = std::max(max, other.max);
    }
};

/** The matrices of one type in the frames of a stream. */
struct MatrixSource
{
    SdifSignature signature;
    t_symbol* name; // or NULL
    int64_t count = 0;
    RowRange rows = {};
    uint32_t cols = 0;
    TavoTrack* track = nullptr;
};

/** The frames of one type on a stream. */
struct FrameSource
{
    uint32_t streamId;
    SdifSignature signature;
    int64_t numBare = 0; // frames without matrices
    std::vector<MatrixSource> matrices = {};
    TavoTrack* bareTrack = nullptr; // takes them
};

t_symbol* signatureSymbol(SdifSignature signature)
{
    return gensym(SdifSignatureToString(signature));
}

/** What the frame's type calls the matrix; a predefined type goes before the file's own. */
t_symbol* findMatrixName(SdifFile* file, SdifSignature frame, SdifSignature matrix)
{
    for (HashTable* types : {gSdifPredefinedTypes->FrameTypesTable, file->FrameTypesTable}) {
        FrameType* type = SdifGetFrameType(types, frame);
        const Component* component = type ? SdifFrameTypeGetComponent_MtrxS(type, matrix) : nullptr;
        if (component) return gensym(component->Name);
    }
    return nullptr;
}

/** Counts what a file holds for us. */
class Census
{
public:
    FrameSource* find(const FrameHeader& frame);
    FrameSource& findOrAdd(const FrameHeader& frame);
    static MatrixSource* find(FrameSource& frame, SdifSignature signature);

    std::deque<FrameSource> frames; // in the order of the file

private:
    std::unordered_map<uint64_t, FrameSource*> places;
};

FrameSource* Census::find(const FrameHeader& frame)
{
    const auto place = places.find(uint64_t(frame.NumID) << 32 | frame.Signature);
    return place == places.end() ? nullptr : place->second;
}

FrameSource& Census::findOrAdd(const FrameHeader& frame)
{
    FrameSource*& source = places[uint64_t(frame.NumID) << 32 | frame.Signature];
    if (!source)
        source = &frames.emplace_back(FrameSource{.streamId = frame.NumID, .signature = frame.Signature});
    return *source;
}

MatrixSource* Census::find(FrameSource& frame, SdifSignature signature)
{
    const auto matrix = std::ranges::find(frame.matrices, signature, &MatrixSource::signature);
    return matrix == frame.matrices.end() ? nullptr : &*matrix;
}

class Importer
{
public:
    Importer(const char* path, const char* selection) : path(path), selection(selection ? selection : "") {}
    virtual ~Importer() = default;

    /** The two passes. */
    int read();

protected:
    /** Between the passes: makes room for what will come. */
    virtual int prepare() = 0;
    virtual void readTables(SdifFile*) {}
    /** The track for the frames without matrices, or for those of a matrix type. */
    virtual TavoTrack* trackOf(const FrameHeader& frame) = 0;
    virtual TavoTrack* trackOf(const FrameHeader& frame, SdifSignature matrix) = 0;
    virtual int openFrame(TavoTrack* track) = 0;
    /** After the frames, while the file's types are still there. */
    virtual void finish(SdifFile* file) = 0;

    const char* const path;
    const std::string selection;
    Census census;
    int64_t numTables = 0;
    double timeShift =
        0.0; // keeps times from going backwards; one for all tracks, so that they stay together
    int status = TavoFileDone;

private:
    static int open(SdifFile* file, void* self);
    static int countFrame(SdifFile* file, void* self);
    static int countMatrix(SdifFile* file, int index, void* self);
    static int readFrame(SdifFile* file, void* self);
    static int readMatrix(SdifFile* file, int index, void* self);
    static void close(SdifFile* file, void* self);

    bool isInFile(SdifFile* file, uint64_t bytes) const;
    int appendFrame(TavoTrack* track, double time);
    void readValues(SdifFile* file, TavoTrack* track, int frame);

    TavoSdifReadReports reports;
    bool isCounting = true;
    FrameSource* currentFrame = nullptr;
    uint64_t fileSize = 0;
};

int Importer::read()
{
    SdifGenInitCond(nullptr);
    std::error_code error;
    fileSize = std::filesystem::file_size(path, error);
    sdif::readPath(path, {.openFile = open, .frame = countFrame, .matrix = countMatrix, .userData = this});
    if (reports.ranOutOfMemory()) return TavoFileOutOfMemory;
    if (const int result = prepare()) return result;

    isCounting = false;
    sdif::readPath(path, {.openFile = open,
                          .frame = readFrame,
                          .matrixData = readMatrix,
                          .closeFile = close,
                          .userData = this});
    return reports.ranOutOfMemory() ? TavoFileOutOfMemory : status;
}

int Importer::open(SdifFile* file, void* self)
{
    auto& importer = *static_cast<Importer*>(self);
    importer.reports.beginFrames();
    SdifReplaceSelection(importer.selection.c_str(), file->Selection);
    if (importer.isCounting) {
        const bool wantsTables = importer.selection.empty() || importer.selection == "1NVT";
        importer.numTables = wantsTables ? SdifFNameValueNum(file) : 0;
    } else if (importer.numTables > 0) {
        importer.readTables(file);
    }
    return 1;
}

// Counting

int Importer::countFrame(SdifFile* file, void* self)
{
    auto& importer = *static_cast<Importer*>(self);
    importer.currentFrame = &importer.census.findOrAdd(*file->CurrFramH);
    if (file->CurrFramH->NbMatrix == 0) ++importer.currentFrame->numBare;
    return 1;
}

int Importer::countMatrix(SdifFile* file, int, void* self)
{
    auto& importer = *static_cast<Importer*>(self);
    const MatrixHeader& matrix = *file->CurrMtrxH;
    // What the file announces but doesn't hold asks for no memory.
    if (!importer.isInFile(file, SdifSizeOfMatrix(matrix.DataType, matrix.NbRow, matrix.NbCol) - 16))
        return 0;
    FrameSource& frame = *importer.currentFrame;
    MatrixSource* source = Census::find(frame, matrix.Signature);
    if (!source) {
        t_symbol* name = findMatrixName(file, frame.signature, matrix.Signature);
        source = &frame.matrices.emplace_back(MatrixSource{.signature = matrix.Signature, .name = name});
    }
    ++source->count;
    const uint32_t rows = matrix.NbCol > 0 ? matrix.NbRow : 0;
    source->rows.add({rows, rows});
    if (rows > 0) source->cols = std::max(source->cols, matrix.NbCol);
    return 0;
}

bool Importer::isInFile(SdifFile* file, uint64_t bytes) const
{
    int64_t position = 0;
    if (bytes <= unquestionedSize || SdifFGetPos(file, &position) != 0) return true;
    return uint64_t(position) + bytes <= fileSize;
}

// Filling

int Importer::readFrame(SdifFile* file, void* self)
{
    auto& importer = *static_cast<Importer*>(self);
    if (file->CurrFramH->NbMatrix > 0) return 1;
    if (TavoTrack* track = importer.trackOf(*file->CurrFramH))
        importer.appendFrame(track, tavoSdif_getTime(file));
    return 1;
}

int Importer::readMatrix(SdifFile* file, int, void* self)
{
    auto& importer = *static_cast<Importer*>(self);
    if (importer.reports.hasFailed()) return 0;
    TavoTrack* track = importer.trackOf(*file->CurrFramH, file->CurrMtrxH->Signature);
    const int frame = track ? importer.appendFrame(track, tavoSdif_getTime(file)) : -1;
    if (frame < 0) return 1;
    if (SdifFCurrDataType(file) == SdifChar && track->extraType == TavoExtraLabel)
        *tavoTrack_frameExtra(track, frame) = tavoSdif_getLabel(file);
    else if (track->data)
        importer.readValues(file, track, frame);
    return 1;
}

int Importer::appendFrame(TavoTrack* track, double time)
{
    const int frame = openFrame(track);
    if (frame < 0 || !track->timeTags) return frame;
    const double last =
        frame > 0 ? tavoTrack_getTimeTag(track, frame - 1) : std::numeric_limits<double>::lowest();
    if (last > time + timeShift) timeShift = last - time;
    track->timeTags[tavoTrack_ringIndex(track, frame)] = std::max(last, time + timeShift);
    return frame;
}

/** Takes the rows and columns that the track has too. */
void Importer::readValues(SdifFile* file, TavoTrack* track, int frame)
{
    const uint32_t rows = std::min(SdifFCurrNbRow(file), uint32_t(track->rows));
    const size_t cols = SdifFCurrNbCol(file);
    float* values = tavoTrack_frameValues(track, frame);
    if (cols == size_t(track->cols) && SdifFCurrNbRow(file) == rows) {
        SdifCopyMatrixDataToFloat4(SdifFCurrMatrixData(file), values);
    } else if (cols > 0) {
        std::vector<float> all(SdifFCurrNbRow(file) * cols);
        SdifCopyMatrixDataToFloat4(SdifFCurrMatrixData(file), all.data());
        for (uint32_t row = 0; row < rows; ++row)
            std::copy_n(all.data() + row * cols, std::min(cols, size_t(track->cols)),
                        values + row * size_t(track->cols));
    }
    if (track->varRows) track->varRows[tavoTrack_ringIndex(track, frame)] = int32_t(rows);
}

void Importer::close(SdifFile* file, void* self)
{
    static_cast<Importer*>(self)->finish(file);
}

// Everything, each matrix type of a stream into a track of its own

class AllTracksImporter : public Importer
{
public:
    AllTracksImporter(TavoContainer* container, int buffer, const char* path, const char* selection,
                      t_symbol* name, bool append)
        : Importer(path, selection), container(container), buffer(buffer), name(name), append(append)
    {
        const char* slash = std::strrchr(path, '/');
        fileName = gensym(slash ? slash + 1 : path);
    }

private:
    struct NewTrack
    {
        OwnedTrack track;
        std::string key; // for the name
        SdifSignature matrix = 0;
    };

    int prepare() override;
    void readTables(SdifFile* file) override;
    TavoTrack* trackOf(const FrameHeader& frame) override;
    TavoTrack* trackOf(const FrameHeader& frame, SdifSignature matrix) override;
    int openFrame(TavoTrack* track) override { return tavoSdif_openFrame(track); }
    void finish(SdifFile* file) override;

    TavoTrack* addBareTrack(const FrameSource& frame);
    TavoTrack* addMatrixTrack(const FrameSource& frame, const MatrixSource& matrix, int64_t numFrames);
    TavoTrack* addNewTrack(TavoTrack* track, const FrameSource& frame, SdifSignature matrix);
    void describe(TavoTrack* track, t_symbol* frame, t_symbol* matrix) const;
    void addToContainer(OwnedTrack track, t_symbol* trackName, const TavoColumnNames& colNames);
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
    for (FrameSource& frame : census.frames) {
        for (MatrixSource& matrix : frame.matrices) {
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
    if (tracks.empty() && numTables == 0) return TavoFileEmpty;
    if (buffer >= 0) return TavoFileDone;
    if (!append) tavoContainer_clear(container);
    buffer = append ? tavoContainer_appendBufferUnlessEmpty(container) : 0;
    return buffer < 0 ? TavoFileOutOfMemory : TavoFileDone;
}

/** Room for this many frames and some more; -1 when there is none. */
int capacityFor(int64_t numFrames, int64_t rows, int64_t cols)
{
    const double capacity = std::ceil(double(numFrames) * spareRoom);
    return capacity < INT32_MAX && tavoSdif_fitsMemory(int64_t(capacity), rows, cols) ? int(capacity) : -1;
}

TavoTrack* AllTracksImporter::addBareTrack(const FrameSource& frame)
{
    const int capacity = capacityFor(frame.numBare, 0, 0);
    return capacity < 0 ? nullptr
                        : addNewTrack(tavoTrack_new(capacity, 0, 0, TavoExtraNone, true, true), frame, 0);
}

TavoTrack* AllTracksImporter::addMatrixTrack(const FrameSource& frame, const MatrixSource& matrix,
                                             int64_t numFrames)
{
    const bool isLabel = matrix.signature == tavoSdif_labelSignature;
    const uint32_t rows = isLabel ? 0 : matrix.rows.max, cols = isLabel ? 0 : matrix.cols;
    const int capacity = capacityFor(numFrames, rows, cols);
    if (capacity < 0) return nullptr;
    TavoTrack* track = tavoTrack_new(capacity, int(rows), int(cols), isLabel ? TavoExtraLabel : TavoExtraNone,
                                     true, !isLabel && matrix.rows.min != matrix.rows.max);
    if (track && matrix.name) {
        const t_atom matrixName = tavoAtom_fromSym(matrix.name);
        tavoTrack_setInfo(track, tavoSdif_infoKeys().matrixName, &matrixName);
    }
    return addNewTrack(track, frame, matrix.signature);
}

TavoTrack* AllTracksImporter::addNewTrack(TavoTrack* track, const FrameSource& frame, SdifSignature matrix)
{
    if (!track) return nullptr;
    const t_atom streamId = tavoAtom_fromLong(frame.streamId);
    tavoTrack_setInfo(track, tavoSdif_infoKeys().streamId, &streamId);
    describe(track, signatureSymbol(frame.signature), matrix ? signatureSymbol(matrix) : nullptr);

    std::string key = std::to_string(int32_t(frame.streamId)) + "-" + SdifSignatureToString(frame.signature);
    if (matrix) key = key + "-" + SdifSignatureToString(matrix);
    tracks.push_back({OwnedTrack(track), std::move(key), matrix});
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

void AllTracksImporter::readTables(SdifFile* file)
{
    int64_t number = 0;
    for (const ListNode* node = file->NameValues->NVTList->Head; node; node = node->Next) {
        auto* table = static_cast<NameValueTable*>(node->Data);
        OwnedTrack track(tavoTrack_new(0, 0, 0, TavoExtraNone, false, false));
        if (!track) {
            status = TavoFileOutOfMemory;
            return;
        }
        t_symbol* signature = signatureSymbol(tavoSdif_tableSignature);
        describe(track.get(), signature, signature);
        tavoSdif_nvtToInfo(table, &track->info);
        addToContainer(std::move(track), tableName(table, ++number), {});
    }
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

TavoTrack* AllTracksImporter::trackOf(const FrameHeader& frame)
{
    const FrameSource* source = census.find(frame);
    return source ? source->bareTrack : nullptr;
}

TavoTrack* AllTracksImporter::trackOf(const FrameHeader& frame, SdifSignature matrix)
{
    FrameSource* source = census.find(frame);
    const MatrixSource* found = source ? Census::find(*source, matrix) : nullptr;
    return found ? found->track : nullptr;
}

void AllTracksImporter::finish(SdifFile* file)
{
    const bool isOnly = int64_t(tracks.size()) + numTables == 1;
    for (NewTrack& made : tracks) {
        t_symbol* trackName =
            !name || isOnly ? name : gensym((std::string(name->s_name) + "-" + made.key).c_str());
        addToContainer(std::move(made.track), trackName,
                       made.matrix ? tavoSdif_getColumnNames(file, made.matrix) : TavoColumnNames());
    }
}

void AllTracksImporter::addToContainer(OwnedTrack track, t_symbol* trackName, const TavoColumnNames& colNames)
{
    tavoTrack_commit(track.get());
    const int index = tavoContainer_addTrack(container, buffer, track.get(), trackName);
    if (index < 0) {
        status = TavoFileOutOfMemory;
        return;
    }
    track.release(); // the container's now
    if (!colNames.empty())
        tavoContainer_setTrackMxColNames(container, index, colNames.data(), int(colNames.size()));
}

// Everything into one track

class OneTrackImporter : public Importer
{
public:
    OneTrackImporter(TavoContainer* container, int buffer, int trackIndex, const char* path,
                     const char* selection, bool append)
        : Importer(path, selection), container(container), buffer(buffer), trackIndex(trackIndex),
          append(append)
    {}

private:
    int prepare() override;
    TavoTrack* extend(const TavoTrack* old, int64_t numFrames);
    TavoTrack* replace(const TavoTrack* old, int64_t numFrames, const RowRange& rows, uint32_t cols);
    TavoTrack* trackOf(const FrameHeader&) override { return track; }
    TavoTrack* trackOf(const FrameHeader&, SdifSignature) override { return track; }
    int openFrame(TavoTrack*) override;
    void finish(SdifFile* file) override;

    TavoContainer* container;
    int buffer;
    int trackIndex;
    bool append;
    TavoTrack* track = nullptr;
    SdifSignature firstMatrix = 0;
};

int OneTrackImporter::prepare()
{
    int64_t numFrames = 0;
    RowRange rows;
    uint32_t cols = 0;
    for (const FrameSource& frame : census.frames) {
        numFrames += frame.numBare;
        for (const MatrixSource& matrix : frame.matrices) {
            if (!firstMatrix) firstMatrix = matrix.signature;
            numFrames += matrix.count;
            rows.add(matrix.rows);
            cols = std::max(cols, matrix.cols);
        }
    }
    track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track || numFrames == 0) return TavoFileEmpty;

    track = append ? extend(track, numFrames) : replace(track, numFrames, rows, cols);
    return track ? TavoFileDone : TavoFileOutOfMemory;
}

/** Makes room behind the frames of the track, which go on in time. */
TavoTrack* OneTrackImporter::extend(const TavoTrack* old, int64_t numFrames)
{
    const int capacity = capacityFor(numFrames, old->rows, old->cols);
    if (capacity < 0 || int64_t(capacity) + old->size >= INT32_MAX) return nullptr;
    timeShift = tavoTrack_getLastTime(old);
    return tavoContainer_setTrackMaxSize(container, buffer, trackIndex,
                                         std::max(capacity + old->size, old->capacity));
}

/** Puts an empty track in place of the old one. */
TavoTrack* OneTrackImporter::replace(const TavoTrack* old, int64_t numFrames, const RowRange& rows,
                                     uint32_t cols)
{
    const int capacity = capacityFor(numFrames, rows.max, cols);
    if (capacity < 0) return nullptr;
    OwnedTrack made(
        tavoTrack_new(capacity, int(rows.max), int(cols), TavoExtraNone, true, rows.min < rows.max));
    if (!made) return nullptr;
    tavoTrack_copySettings(made.get(), old);
    const int index =
        tavoContainer_replaceTrack(container, buffer, trackIndex, made.get(), TavoReplaceConvertOthers);
    return index < 0 ? nullptr : made.release();
}

int OneTrackImporter::openFrame(TavoTrack*)
{
    if (!append) return tavoSdif_openFrame(track);
    const int frame = track->pendingSize;
    return tavoTrack_appendFrames(track, 1) == 1 ? frame : -1;
}

void OneTrackImporter::finish(SdifFile* file)
{
    const TavoColumnNames names = tavoSdif_getColumnNames(file, firstMatrix);
    if (!names.empty())
        tavoContainer_setTrackMxColNames(container, trackIndex, names.data(), int(names.size()));
    tavoTrack_changed(track);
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

// Reading a container file.
//
// The tables tell the shape of a container, which is made first, every slot with a track; then the frames come and go
// to the tracks by their stream ids. The file may be damaged or made by hand: numbers in it are limits for what comes,
// never for what is allocated and filled, and what has no place is passed over.

#include "core/containerBuffers.h"
#include "core/containerInfo.h"
#include "core/containerMerge.h"
#include "core/containerSlots.h"
#include "core/extraTypes.h"
#include "core/trackCopy.h"
#include "core/trackFrames.h"
#include "core/trackInfo.h"
#include "core/trackListeners.h"
#include "core/trackTime.h"
#include "formats/columnNames.h"
#include "formats/containerFile.h"
#include "formats/containerSignature.h"
#include "formats/sdifReading.h"
#include "formats/sdifTables.h"
#include "sdif/file.h"

#include <climits>
#include <cmath>
#include <cstring>
#include <memory>

namespace {

/** Empty tracks that a file doesn't describe are made up to this number, whatever it says. */
constexpr int64_t maxInventedTracks = 1 << 20;

constexpr double defaultRate = 1000.0;
constexpr int defaultCapacity = 256;

/** What a file says of a track before its frames. */
struct Layout
{
    int64_t capacity = defaultCapacity;
    int64_t rows = 1;
    int64_t cols = 1;
    bool varRows = false;
    bool timeTags = false;
    int extraType = TavoExtraNone;
    double rate = defaultRate;
};

struct Place
{
    int buffer;
    int trackIndex;
};

class Reader
{
public:
    explicit Reader(const char* path)
        : fileName(gensym(std::strrchr(path, '/') ? std::strrchr(path, '/') + 1 : path))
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

    // The tables.
    TavoFileStatus readTables(SdifFile* file);
    TavoFileStatus readContainerTable(NameValueTable* table, int64_t numTables);
    void readBufferTable(NameValueTable* table, int64_t index);
    TavoFileStatus readTrackTable(SdifFile* file, NameValueTable* table);
    void readIndexEntries(SdifFile* file, NameValueTable* table, int trackIndex, Layout& layout);
    TavoTrack* addTrack(Place place, const Layout& layout);
    bool completeTracks();
    bool completeTrackIndex(int trackIndex);

    // The frames.
    TavoTrack* findTrack(uint32_t streamId) const;
    void openFrame(SdifFile* file);
    void readValues(SdifFile* file);

    t_symbol* fileName;
    bool isWhole;
    TavoFileStatus status = TavoFileDone;
    int numTracksRead = 0;
    TavoSdifReadReports reports;

    uint32_t streamId = UINT32_MAX;
    TavoTrack* track = nullptr; // of that stream
    int frame = -1;             // of that track, for the current frame of the file
};

TavoFileStatus Reader::read(const char* path)
{
    if (!isWhole) return TavoFileOutOfMemory;
    SdifGenInitCond(nullptr);
    sdif::readPath(path,
                   {.openFile = openFile, .frame = readFrame, .matrixData = readMatrix, .userData = this});
    for (int64_t i = 0; i < int64_t(container.numBuffers) * container.numTracks; ++i)
        if (container.slots[i]) tavoTrack_commit(container.slots[i]);
    if (reports.ranOutOfMemory()) return TavoFileOutOfMemory;
    if (status == TavoFileDone && numTracksRead < 1) return TavoFileNoContent;
    return status;
}

int Reader::openFile(SdifFile* file, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    reader.status = reader.readTables(file);
    if (reader.status == TavoFileDone && !reader.completeTracks()) reader.status = TavoFileOutOfMemory;
    reader.reports.beginFrames();
    return reader.status == TavoFileDone;
}

// Tables

/** Applies a number of the table when it has one. */
template <typename Field>
void take(NameValueTable* table, const char* name, Field& field)
{
    if (const auto value = tavoSdif_getInteger(table, name)) field = Field(*value);
}

TavoFileStatus Reader::readTables(SdifFile* file)
{
    const ListNode* node = file->NameValues->NVTList->Head;
    if (!node) return TavoFileReadWrite;
    TavoFileStatus result =
        readContainerTable(static_cast<NameValueTable*>(node->Data), file->NameValues->NVTList->NbData);
    while (result == TavoFileDone && (node = node->Next)) {
        auto* table = static_cast<NameValueTable*>(node->Data);
        if (const auto buffer = tavoSdif_getInteger(table, "Tavo.Buffer.Index"))
            readBufferTable(table, *buffer);
        else
            result = readTrackTable(file, table);
    }
    return result;
}

TavoFileStatus Reader::readContainerTable(NameValueTable* table, int64_t numTables)
{
    if (!tavoSdif_getText(table, "Tavo.Container.Version")) return TavoFileReadWrite;
    int64_t buffers = 1, tracks = 1;
    take(table, "Tavo.Container.NumBuffers", buffers);
    take(table, "Tavo.Container.NumTracks", tracks);
    // Every buffer has a table, and so has every track.
    buffers = std::clamp<int64_t>(buffers, 1, numTables);
    tracks = std::clamp<int64_t>(tracks, 0, std::min<int64_t>(numTables, tavoContainerFile_maxTracks));
    const bool isTooMuch = buffers * tracks > std::max(numTables, maxInventedTracks);
    return isTooMuch || tavoContainer_resize(&container, int(buffers), int(tracks)) != 0 ? TavoFileOutOfMemory
                                                                                         : TavoFileDone;
}

void Reader::readBufferTable(NameValueTable* table, int64_t index)
{
    if (index < 0) return;
    const int buffer = int(std::min<int64_t>(index, container.numBuffers - 1));
    if (const char* name = tavoSdif_getText(table, "Tavo.Buffer.Name"))
        tavoContainer_setBufferName(&container, buffer, gensym(name));
    tavoSdif_nvtToInfo(table, tavoContainer_getBufferInfoTable(&container, buffer));
}

TavoFileStatus Reader::readTrackTable(SdifFile* file, NameValueTable* table)
{
    const int64_t buffer = tavoSdif_getInteger(table, "Tavo.Track.BufferIndex").value_or(-1);
    const int64_t trackIndex = tavoSdif_getInteger(table, "Tavo.Track.Index").value_or(-1);
    if (buffer < 0 || buffer >= container.numBuffers || trackIndex < 0 || trackIndex >= container.numTracks)
        return TavoFileDone;
    const Place place{int(buffer), int(trackIndex)};
    if (tavoContainer_slot(&container, place.buffer, place.trackIndex)) return TavoFileDone;

    Layout layout;
    const TavoTrack* model = tavoContainer_slot(&container, 0, place.trackIndex);
    if (place.buffer == 0) {
        readIndexEntries(file, table, place.trackIndex, layout);
    } else if (model) {
        layout.rows = model->rows;
        layout.cols = model->cols;
        layout.extraType = model->extraType;
        layout.timeTags = model->timeTags != nullptr;
    }
    take(table, "Tavo.Track.MxRows", layout.rows);
    take(table, "Tavo.Track.MxCols", layout.cols);
    take(table, "Tavo.Track.MxVarRows", layout.varRows);
    take(table, "Tavo.Track.Capacity", layout.capacity);
    take(table, "Tavo.Track.MaxSize", layout.capacity);
    layout.rate = tavoSdif_getNumber(table, "Tavo.Track.SampleRate").value_or(layout.rate);

    TavoTrack* made = addTrack(place, layout);
    if (!made) return TavoFileOutOfMemory;
    tavoSdif_nvtToInfo(table, &made->info);
    ++numTracksRead;
    return TavoFileDone;
}

/** What holds for a track index in all buffers. */
void Reader::readIndexEntries(SdifFile* file, NameValueTable* table, int trackIndex, Layout& layout)
{
    if (const char* name = tavoSdif_getText(table, "Tavo.Track.Name"))
        tavoContainer_setTrackName(&container, trackIndex, gensym(name));
    take(table, "Tavo.Track.TimeTags", layout.timeTags);
    take(table, "Tavo.Track.NonNumType", layout.extraType);
    // Numbers of registered types are given anew in every process. An unknown one has no elements to keep.
    if (layout.extraType != TavoExtraLabel && !tavoType_getCallbacks(layout.extraType))
        layout.extraType = TavoExtraNone;

    const char* list = tavoSdif_getText(table, "Tavo.Track.MxColNames");
    const TavoColumnNames names =
        list ? tavoColumnNames_fromText(list)
             : tavoSdif_getColumnNames(file, tavoContainerFile_signature(trackIndex));
    tavoContainer_setTrackMxColNames(&container, trackIndex, names.data(), int(names.size()));
}

TavoTrack* Reader::addTrack(Place place, const Layout& layout)
{
    static t_symbol* const fileNameKey = gensym("FileName");
    if (!tavoSdif_fitsMemory(layout.capacity, layout.rows, layout.cols)) return nullptr;
    TavoTrack* made = tavoTrack_new(
        int(std::max<int64_t>(layout.capacity, 0)), int(std::max<int64_t>(layout.rows, 0)),
        int(std::max<int64_t>(layout.cols, 0)), layout.extraType, layout.timeTags, layout.varRows);
    if (!made) return nullptr;
    const t_atom name = tavoAtom_fromSym(fileName);
    tavoTrack_setInfo(made, fileNameKey, &name);
    tavoTrack_setSampleRate(made,
                            layout.rate > 0.0 && std::isfinite(layout.rate) ? layout.rate : defaultRate);
    tavoContainer_linkTrack(&container, place.buffer, place.trackIndex, made);
    return made;
}

bool Reader::completeTracks()
{
    for (int t = 0; t < container.numTracks; ++t)
        if (!completeTrackIndex(t)) return false;
    return true;
}

/** Gives every buffer a track there, all like that of the first buffer. */
bool Reader::completeTrackIndex(int trackIndex)
{
    const auto slot = [&](int buffer) -> TavoTrack*& {
        return tavoContainer_slot(&container, buffer, trackIndex);
    };
    const auto put = [&](int buffer, TavoTrack* made) {
        if (made) tavoContainer_exchangeTrack(&container, buffer, trackIndex, made);
        return made != nullptr;
    };
    int first = 0;
    while (first < container.numBuffers && !slot(first)) ++first;
    if (first == container.numBuffers && !put(0, tavoTrack_new(0, 0, 0, TavoExtraNone, false, false)))
        return false;
    if (!slot(0) && !put(0, tavoTrack_newEmptyCopy(slot(first)))) return false;

    const TavoTrack* model = slot(0);
    for (int b = 1; b < container.numBuffers; ++b) {
        const TavoTrack* own = slot(b);
        if (own && tavoTrack_isCompatible(own, model)) continue;
        TavoTrack* made =
            own ? tavoTrack_newConverted(own, own->capacity, model->rows, model->cols, model->extraType,
                                         model->timeTags != nullptr, own->varRows != nullptr, own->ringTail)
                : tavoTrack_newEmptyCopy(model);
        if (!put(b, made)) return false;
    }
    return true;
}

// Frames

int Reader::readFrame(SdifFile* file, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    const uint32_t streamId = SdifFCurrID(file);
    if (streamId != reader.streamId) {
        reader.streamId = streamId;
        reader.track = reader.findTrack(streamId);
    }
    reader.frame = -1;
    if (!reader.track) return 0;
    if (SdifFCurrNbMatrix(file) == 0) reader.openFrame(file);
    return 1;
}

int Reader::readMatrix(SdifFile* file, int index, void* self)
{
    auto& reader = *static_cast<Reader*>(self);
    if (reader.reports.hasFailed()) return 0;
    const TavoTrack* track = reader.track;
    if (!track->data && track->extraType != TavoExtraLabel) return 1;
    // All matrices of a frame belong to the frame that the first one opens.
    if (index == 0) reader.openFrame(file);
    if (reader.frame < 0) return 1;
    if (SdifFCurrDataType(file) == SdifChar && track->extraType == TavoExtraLabel)
        *tavoTrack_frameExtra(track, reader.frame) = tavoSdif_getLabel(file);
    else if (track->data)
        reader.readValues(file);
    return 1;
}

TavoTrack* Reader::findTrack(uint32_t streamId) const
{
    const auto [buffer, trackIndex] = tavoContainerFile_placeOf(streamId);
    const bool exists = buffer < uint32_t(container.numBuffers) && trackIndex < uint32_t(container.numTracks);
    return exists ? tavoContainer_slot(&container, int(buffer), int(trackIndex)) : nullptr;
}

/** Opens a frame of the track. Without time tags, the first one's time is that of the track. */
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

/** Takes a matrix that fits; the frame keeps its zeros otherwise. */
void Reader::readValues(SdifFile* file)
{
    const uint32_t rows = SdifFCurrNbRow(file), cols = SdifFCurrNbCol(file);
    if (rows <= uint32_t(track->rows) && cols == uint32_t(track->cols))
        SdifCopyMatrixDataToFloat4(SdifFCurrMatrixData(file), tavoTrack_frameValues(track, frame));
    if (!tavoSdif_setFrameRows(track, frame, rows)) reports.setOutOfMemory();
}

/** What the options choose: a number goes before a name, and neither means all. */
int choose(int number, int count, int named)
{
    return number >= 1 && number <= count ? number - 1 : named;
}

}

int tavoSdif_readContainer(TavoContainer* container, int buffer, int trackIndex, const char* path,
                           TavoTrackAttrs*, const TavoReadOptions* options, int append, int perTrack)
{
    if (tavoSdif_checkHeader(path) != TavoFileDone) return TavoFileInvalidFormat;
    Reader reader(path);
    if (const TavoFileStatus status = reader.read(path)) return status;

    buffer = std::min(buffer, container->numBuffers - 1);
    trackIndex = buffer < 0 ? -1 : std::min(trackIndex, container->numTracks - 1);
    const TavoReadOptions all;
    if (!options) options = &all;
    TavoContainer* read = &reader.container;
    const int readBuffer = choose(options->bufferNumber, read->numBuffers,
                                  tavoContainer_getBufferIndex(read, options->bufferName));
    const int readTrack =
        choose(options->trackNumber, read->numTracks, tavoContainer_getTrackIndex(read, options->trackName));
    switch (
        tavoContainer_merge(container, read, buffer, trackIndex, readBuffer, readTrack, append, perTrack)) {
    case -4: return TavoFileDoesNotFit;
    case -1: return TavoFileOutOfMemory;
    default: return TavoFileDone;
    }
}

// Makes the buffers and tracks that the tables of a container file describe. Tables are read in the order of
// the file: first the container's, then those of buffers and tracks. The table of a track in the first buffer
// describes what is the same in all buffers. Tables for the same track index in other buffers leave out what
// is the same there. At the end, track indices without a table get empty tracks.

#include "formats/container/tables.h"

#include "core/container/buffers.h"
#include "core/container/info.h"
#include "core/track/copies.h"
#include "core/track/extraTypes.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/container/signature.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/info.h"
#include "formats/sdif/reading.h"
#include "formats/sdif/tables.h"

#include <algorithm>
#include <cmath>

namespace {

/** At most this many empty tracks are made for track indices that the file only counts and doesn't
    describe. */
constexpr int64_t maxInventedTracks = 1 << 16;

constexpr double defaultRate = 1000.0;
constexpr int defaultCapacity = 256;

/** What a file says of a track before its frames. */
struct Layout
{
    int64_t capacity = defaultCapacity;
    int64_t size = 0; // the number of frames that the file should hold
    int64_t rows = 1;
    int64_t cols = 1;
    bool varRows = false;
    bool timeTags = false;
    int extraType = TavoExtraNone;
    double rate = defaultRate;
    double offset = 0.0; // replaced by the time of the first frame
    double endTime = 0.0;
};

struct Place
{
    int buffer;
    int trackIndex;
};

class TableReader
{
public:
    TableReader(SdifFile* file, TavoContainer* container, t_symbol* fileName)
        : file(file), container(container), fileName(fileName)
    {}

    TavoFileStatus readAll();

    int64_t numFrames = 0; // of all tracks

private:
    TavoFileStatus readContainerTable(NameValueTable* table, int64_t numTables);
    void readBufferTable(NameValueTable* table, int64_t index);
    TavoFileStatus readTrackTable(NameValueTable* table);
    void readNames(NameValueTable* table, int trackIndex);
    TavoTrack* addTrack(Place place, const Layout& layout);
    bool completeTrackIndex(int trackIndex);

    SdifFile* file;
    TavoContainer* container;
    t_symbol* fileName;
    int numTracksRead = 0;
};

/** Sets the field to a number in the table, if the table has it. */
template <typename Field>
void take(NameValueTable* table, const char* name, Field& field)
{
    if (const auto value = tavoSdif_getInteger(table, name)) field = Field(*value);
}

void take(NameValueTable* table, const char* name, double& field)
{
    if (const auto value = tavoSdif_getNumber(table, name); value && std::isfinite(*value)) field = *value;
}

TavoFileStatus TableReader::readAll()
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
            result = readTrackTable(table);
    }
    if (result == TavoFileDone && numTracksRead < 1) return TavoFileNoContent;
    for (int t = 0; t < container->numTracks && result == TavoFileDone; ++t)
        if (!completeTrackIndex(t)) result = TavoFileOutOfMemory;
    return result;
}

TavoFileStatus TableReader::readContainerTable(NameValueTable* table, int64_t numTables)
{
    if (!tavoSdif_getText(table, "Tavo.Container.Version")) return TavoFileReadWrite;
    int64_t buffers = 1, tracks = 1;
    take(table, "Tavo.Container.NumBuffers", buffers);
    take(table, "Tavo.Container.NumTracks", tracks);
    // Every buffer and every track has a table, so there can't be more buffers or tracks than tables.
    buffers = std::clamp<int64_t>(buffers, 1, numTables);
    tracks = std::clamp<int64_t>(tracks, 0, std::min<int64_t>(numTables, tavoContainerFile_maxTracks));
    const bool isTooMuch = buffers * tracks > std::max(numTables, maxInventedTracks);
    return isTooMuch || tavoContainer_resize(container, int(buffers), int(tracks)) != TavoDone
               ? TavoFileOutOfMemory
               : TavoFileDone;
}

void TableReader::readBufferTable(NameValueTable* table, int64_t index)
{
    if (index < 0) return;
    const int buffer = int(std::min<int64_t>(index, container->numBuffers - 1));
    if (const char* name = tavoSdif_getText(table, "Tavo.Buffer.Name"))
        tavoContainer_putBufferName(container, buffer, gensym(name));
    tavoSdif_nvtToInfo(table, tavoContainer_getBufferInfoTable(container, buffer));
}

TavoFileStatus TableReader::readTrackTable(NameValueTable* table)
{
    const int64_t buffer = tavoSdif_getInteger(table, "Tavo.Track.BufferIndex").value_or(-1);
    const int64_t trackIndex = tavoSdif_getInteger(table, "Tavo.Track.Index").value_or(-1);
    if (buffer < 0 || buffer >= container->numBuffers || trackIndex < 0 || trackIndex >= container->numTracks)
        return TavoFileDone;
    const Place place{int(buffer), int(trackIndex)};
    if (tavoContainer_getTrack(container, place.buffer, place.trackIndex)) return TavoFileDone;

    Layout layout;
    const TavoTrack* model = tavoContainer_getTrack(container, 0, place.trackIndex);
    if (place.buffer == 0) {
        readNames(table, place.trackIndex);
    } else if (model) {
        layout.rows = model->rows;
        layout.cols = model->cols;
        layout.extraType = model->extraType;
        layout.timeTags = model->timeTags != nullptr;
    }
    take(table, "Tavo.Track.TimeTags", layout.timeTags);
    take(table, "Tavo.Track.NonNumType", layout.extraType);
    // The numbers of registered types are assigned anew in every process. A number that is unknown here is
    // ignored.
    if (layout.extraType != TavoExtraLabel && !tavoType_getCallbacks(layout.extraType))
        layout.extraType = TavoExtraNone;
    take(table, "Tavo.Track.MxRows", layout.rows);
    take(table, "Tavo.Track.MxCols", layout.cols);
    take(table, "Tavo.Track.MxVarRows", layout.varRows);
    take(table, "Tavo.Track.Capacity", layout.capacity);
    take(table, "Tavo.Track.MaxSize", layout.capacity);
    take(table, "Tavo.Track.Size", layout.size);
    take(table, "Tavo.Track.SampleRate", layout.rate);
    take(table, "Tavo.Track.SampleOffset", layout.offset);
    take(table, "Tavo.Track.EndTime", layout.endTime);

    TavoTrack* made = addTrack(place, layout);
    if (!made) return TavoFileOutOfMemory;
    tavoSdif_nvtToInfo(table, &made->info);
    if (made->data || made->timeTags || made->extraType == TavoExtraLabel)
        numFrames += std::clamp<int64_t>(layout.size, 0, INT32_MAX);
    ++numTracksRead;
    return TavoFileDone;
}

/** Reads the names that a track index has in all buffers: its own and those of its columns. */
void TableReader::readNames(NameValueTable* table, int trackIndex)
{
    if (const char* name = tavoSdif_getText(table, "Tavo.Track.Name"))
        tavoContainer_setTrackName(container, trackIndex, gensym(name));
    const char* list = tavoSdif_getText(table, "Tavo.Track.MxColNames");
    const TavoColumnNames names =
        list ? tavoColumnNames_fromText(list)
             : tavoSdif_getColumnNames(file, tavoContainerFile_signature(trackIndex));
    tavoContainer_setTrackMxColNames(container, trackIndex, names.data(), int(names.size()));
}

TavoTrack* TableReader::addTrack(Place place, const Layout& layout)
{
    if (!tavoSdif_fitsMemory(layout.capacity, layout.rows, layout.cols)) return nullptr;
    TavoTrack* made = tavoTrack_new(
        int(std::max<int64_t>(layout.capacity, 0)), int(std::max<int64_t>(layout.rows, 0)),
        int(std::max<int64_t>(layout.cols, 0)), layout.extraType, layout.timeTags, layout.varRows);
    if (!made) return nullptr;
    const t_atom name = tavoAtom_fromSym(fileName);
    tavoTrack_setInfo(made, tavoSdif_infoKeys().fileName, &name);
    tavoTrack_setSampleRate(made, layout.rate > 0.0 ? layout.rate : defaultRate);
    tavoTrack_setSampleOffset(made, layout.offset);
    tavoTrack_setEndTime(made, layout.endTime);
    tavoContainer_putTrack(container, place.buffer, place.trackIndex, made);
    return made;
}

/** Makes sure that every buffer has a track at this index. Missing tracks get the layout of the first
    buffer's. */
bool TableReader::completeTrackIndex(int trackIndex)
{
    const auto get = [&](int buffer) { return tavoContainer_getTrack(container, buffer, trackIndex); };
    const auto put = [&](int buffer, TavoTrack* made) {
        return made && tavoContainer_putTrack(container, buffer, trackIndex, made) == TavoDone;
    };
    int first = 0;
    while (first < container->numBuffers && !get(first)) ++first;
    const bool exists = first < container->numBuffers;
    if (!get(0) && !put(0, exists ? tavoTrack_newEmptyCopy(get(first))
                                  : tavoTrack_new(0, 0, 0, TavoExtraNone, false, false)))
        return false;

    const TavoTrack* model = get(0);
    for (int b = 1; b < container->numBuffers; ++b)
        if (!get(b) && !put(b, tavoTrack_newEmptyCopy(model))) return false;
    return true;
}

}

TavoFileStatus tavoContainerFile_readTables(SdifFile* file, TavoContainer* container, t_symbol* fileName,
                                            int64_t& numFrames)
{
    TableReader reader(file, container, fileName);
    const TavoFileStatus status = reader.readAll();
    numFrames = reader.numFrames;
    return status;
}

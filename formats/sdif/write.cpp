// Writes tracks to an SDIF file, at the places that their info entries name: an imported table becomes a
// name-value table again, and all other tracks become matrices in the frames of streams.
//
// Tracks of several buffers may name the same stream. Each buffer gets streams of its own, and so does a
// track whose stream has a matrix of its type already: their ids in the file are the next free ones.

#include "core/track/extraTypes.h"
#include "core/track/info.h"
#include "formats/fileRange.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/file.h"
#include "formats/sdif/info.h"
#include "formats/sdif/tables.h"
#include "formats/sdif/writer.h"
#include "sdif/types.h"

#include <map>
#include <set>
#include <tuple>

namespace {

/** Where a track belongs in a file. */
struct Identity
{
    int64_t streamId = -1;
    SdifSignature frame = 0;
    SdifSignature matrix = 0; // 0 when the track names none; it is then the same as `frame`
    t_symbol* matrixName = nullptr;
};

SdifSignature getSignature(const TavoTrack* track, t_symbol* key)
{
    t_symbol* text = nullptr;
    return tavoTrack_getInfoSym(track, key, &text) ? tavoSdif_signature(text->s_name) : 0;
}

Identity identify(const TavoTrack* track)
{
    const TavoSdifInfoKeys& keys = tavoSdif_infoKeys();
    Identity identity;
    double streamId = -1.0;
    if (tavoTrack_getInfoFloat(track, keys.streamId, &streamId) && streamId >= 0.0 && streamId <= UINT32_MAX)
        identity.streamId = int64_t(streamId);
    identity.frame = getSignature(track, keys.frameSignature);
    identity.matrix = getSignature(track, keys.matrixSignature);
    tavoTrack_getInfoSym(track, keys.matrixName, &identity.matrixName);
    return identity;
}

bool hasLabels(const TavoTrack* track)
{
    for (int i = 0; track->extraType == TavoExtraLabel && i < track->size; ++i)
        if (tavoTrack_getExtraSym(track, i)) return true;
    return false;
}

class Exporter
{
public:
    Exporter(const char* path, const TavoFileOptions& options) : writer(path), options(options) {}

    bool isOpen() const { return writer.file(); }
    void add(const TavoTrack* track, const Identity& identity, const TavoSymbolArray& colNames);
    bool isEmpty() const { return numTables == 0 && writer.allStreams().empty(); }
    TavoFileStatus write();

private:
    void addTable(const TavoTrack* track);
    void leaveOut(const TavoTrack* track) { isComplete &= track->size == 0; }
    uint32_t findId(int buffer, uint32_t wanted, int number);
    TavoSdifWriteStream& findStream(int buffer, const Identity& identity, const TavoSdifWriteEntry& entry);
    void declareMatrixType(SdifSignature matrix, const TavoTrack* track, const TavoSymbolArray& colNames);
    void declareFrameType(const TavoSdifWriteStream& stream);

    TavoSdifWriter writer;
    const TavoFileOptions& options;
    std::map<std::pair<uint32_t, SdifSignature>, TavoSdifWriteStream*> streams;
    std::map<std::tuple<int, uint32_t, int>, uint32_t> ids; // what findId has answered
    std::set<uint32_t> usedIds;
    std::map<uint32_t, uint32_t> nextIds; // for each wanted id, where the search for a free one goes on
    int numTables = 0;
    bool isComplete = true;
};

void Exporter::add(const TavoTrack* track, const Identity& identity, const TavoSymbolArray& colNames)
{
    if (identity.frame == tavoSdif_tableSignature) return addTable(track);
    const SdifSignature matrix = identity.matrix ? identity.matrix : identity.frame;
    const bool isLabel = matrix == tavoSdif_labelSignature;
    const bool labels = isLabel ? track->extraType == TavoExtraLabel : hasLabels(track);
    const bool values = !isLabel && track->data;
    if (identity.frame == 0 || !(labels || values || track->timeTags)) return leaveOut(track);
    if (track->data && !values) leaveOut(track); // the values; its times and labels are written

    const SdifSignature written = values ? matrix : labels ? tavoSdif_labelSignature : 0;
    const TavoIndexRange frames = tavoFile_chooseFrames(track, &options);
    const TavoSdifWriteEntry entry{.track = track,
                                   .matrix = written,
                                   .matrixName = identity.matrixName,
                                   .values = values,
                                   .labels = labels,
                                   .next = frames.first,
                                   .end = frames.end()};
    findStream(track->bufferIndex, identity, entry).entries.push_back(entry);
    if (written) declareMatrixType(written, track, colNames);
}

void Exporter::addTable(const TavoTrack* track)
{
    tavoSdif_newTable(writer.file());
    TavoReadGuard guard(track->infoLock);
    tavoSdif_putInfo(writer.file(), &track->info);
    ++numTables;
}

/** The id in the file for the tracks of a buffer that want this id. `number` counts the tracks that can't
    share a stream. */
uint32_t Exporter::findId(int buffer, uint32_t wanted, int number)
{
    const auto [known, isNew] = ids.try_emplace({buffer, wanted, number});
    if (!isNew) return known->second;
    uint32_t& next = nextIds.try_emplace(wanted, wanted).first->second;
    while (!usedIds.insert(next).second) ++next;
    return known->second = next;
}

/** The stream for an entry: the first one of its place that has no matrix of the same type yet. */
TavoSdifWriteStream& Exporter::findStream(int buffer, const Identity& identity,
                                          const TavoSdifWriteEntry& entry)
{
    const auto collides = [&](const TavoSdifWriteEntry& other) {
        return other.matrix == entry.matrix || (other.labels && entry.labels);
    };
    for (int number = 0;; ++number) {
        const uint32_t id = findId(buffer, uint32_t(identity.streamId), number);
        TavoSdifWriteStream*& stream = streams[{id, identity.frame}];
        if (!stream) stream = &writer.addStream(id, identity.frame);
        if (std::ranges::none_of(stream->entries, collides)) return *stream;
    }
}

/** Declares a matrix type, unless it is predefined or declared in the file already. */
void Exporter::declareMatrixType(SdifSignature matrix, const TavoTrack* track,
                                 const TavoSymbolArray& colNames)
{
    SdifFile* file = writer.file();
    if (!SdifGetMatrixType(gSdifPredefinedTypes->MatrixTypesTable, matrix) &&
        !SdifGetMatrixType(file->MatrixTypesTable, matrix))
        tavoSdif_declareMatrixType(file, matrix, colNames, track->cols);
}

/** Declares those matrices of the stream's frames that their frame type doesn't include yet. */
void Exporter::declareFrameType(const TavoSdifWriteStream& stream)
{
    FrameType* type = sdif::declareFrameType(writer.file(), stream.frame);
    if (!type) return;
    const auto declare = [=](SdifSignature matrix, const std::string& name) {
        if (!SdifFrameTypeGetComponent_MtrxS(type, matrix))
            SdifFrameTypePutComponent(type, matrix, name.c_str());
    };
    for (const TavoSdifWriteEntry& entry : stream.entries) {
        if (entry.matrix) declare(entry.matrix, tavoSdif_declaredName(entry.matrixName));
        if (entry.labels) declare(tavoSdif_labelSignature, "Labels");
    }
}

TavoFileStatus Exporter::write()
{
    for (const auto& stream : writer.allStreams()) declareFrameType(*stream);
    const TavoFileStatus status = writer.write();
    return status == TavoFileDone && !isComplete ? TavoFilePartly : status;
}

}

bool tavoSdif_hasSdifTracks(const TavoContainer* container, int firstBuffer, int firstTrack, int numBuffers,
                            int numTracks)
{
    for (int b = firstBuffer; b < firstBuffer + numBuffers; ++b) {
        for (int t = firstTrack; t < firstTrack + numTracks; ++t) {
            const TavoTrack* track = tavoContainer_getTrack(container, b, t);
            if (!track) continue;
            const Identity identity = identify(track);
            if (identity.streamId >= 0 || identity.frame || identity.matrix) return true;
        }
    }
    return false;
}

int tavoSdif_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                   const TavoFileOptions& options)
{
    if (container->numTracks < 1) return TavoFileNoContent;
    const TavoFileRange range(container, buffer, trackIndex);
    const auto [buffers, tracks] = range;
    if (!tavoSdif_hasSdifTracks(container, buffers.first, tracks.first, buffers.count, tracks.count))
        return TavoFileInvalidTracks;
    if (tavoFile_isEmptyExcerpt(container, range, options)) return TavoFileNoContent;

    Exporter exporter(path, options);
    if (!exporter.isOpen()) return TavoFileCannotOpen;
    const auto addTracks = [&, buffers = buffers, tracks = tracks](bool withFrames) {
        for (int b = 0; b < buffers.count; ++b) {
            for (int t = 0; t < tracks.count; ++t) {
                const int index = tracks.first + t;
                const TavoTrack* track = tavoContainer_getTrack(container, buffers.first + b, index);
                Identity identity = identify(track);
                if (identity.streamId < 0) identity.streamId = t;
                const bool isTable = identity.frame == tavoSdif_tableSignature;
                if ((track->size > 0 || isTable) == withFrames)
                    exporter.add(track, identity, container->colNames.items[index]);
            }
        }
    };
    addTracks(true);
    // Tracks without frames only declare their types, so they are written when there is nothing else.
    if (exporter.isEmpty()) addTracks(false);
    return exporter.isEmpty() ? TavoFileNoContent : exporter.write();
}

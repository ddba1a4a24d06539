// Writes tracks to an SDIF file, at the places that their info entries name: an imported table becomes a
// name-value table again, and all other tracks become matrices in the frames of streams.

#include "core/track/info.h"
#include "formats/fileRange.h"
#include "formats/sdif/columnNames.h"
#include "formats/sdif/file.h"
#include "formats/sdif/info.h"
#include "formats/sdif/tables.h"
#include "formats/sdif/writer.h"
#include "sdif/types.h"

#include <unordered_map>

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

class Exporter
{
public:
    explicit Exporter(const char* path) : writer(path) {}

    bool isOpen() const { return writer.file(); }
    void add(TavoTrack* track, const Identity& identity, const TavoSymbolArray& colNames);
    bool isEmpty() const { return numTables == 0 && writer.allStreams().empty(); }
    TavoFileStatus write();

private:
    void addTable(const TavoTrack* track);
    void leaveOut(const TavoTrack* track) { isComplete &= track->size == 0; }
    TavoSdifWriteStream& findStream(const Identity& identity);
    void declareMatrixType(SdifSignature matrix, const TavoTrack* track, const TavoSymbolArray& colNames);
    void declareFrameType(const TavoSdifWriteStream& stream);

    TavoSdifWriter writer;
    std::unordered_map<uint64_t, TavoSdifWriteStream*> streams;
    int numTables = 0;
    bool isComplete = true;
};

void Exporter::add(TavoTrack* track, const Identity& identity, const TavoSymbolArray& colNames)
{
    if (identity.frame == tavoSdif_tableSignature) return addTable(track);
    const SdifSignature matrix = identity.matrix ? identity.matrix : identity.frame;
    const bool labels = matrix == tavoSdif_labelSignature && track->extraType == TavoExtraLabel;
    const bool values = matrix != tavoSdif_labelSignature && track->data;
    if (identity.frame == 0 || !(labels || values || track->timeTags)) return leaveOut(track);

    const SdifSignature written = labels || values ? matrix : 0;
    std::vector<TavoSdifWriteEntry>& entries = findStream(identity).entries;
    if (std::ranges::find(entries, written, &TavoSdifWriteEntry::matrix) != entries.end())
        return leaveOut(track);
    entries.push_back({.track = track,
                       .matrix = written,
                       .matrixName = identity.matrixName,
                       .values = values,
                       .labels = labels,
                       .next = 0,
                       .end = track->size});
    if (written) declareMatrixType(written, track, colNames);
}

void Exporter::addTable(const TavoTrack* track)
{
    tavoSdif_newTable(writer.file());
    TavoReadGuard guard(track->infoLock);
    tavoSdif_putInfo(writer.file(), &track->info);
    ++numTables;
}

TavoSdifWriteStream& Exporter::findStream(const Identity& identity)
{
    TavoSdifWriteStream*& stream = streams[uint64_t(identity.streamId) << 32 | identity.frame];
    if (!stream) stream = &writer.addStream(uint32_t(identity.streamId), identity.frame);
    return *stream;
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
    for (const TavoSdifWriteEntry& entry : stream.entries)
        if (entry.matrix && !SdifFrameTypeGetComponent_MtrxS(type, entry.matrix))
            SdifFrameTypePutComponent(type, entry.matrix, tavoSdif_declaredName(entry.matrixName).c_str());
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

int tavoSdif_write(TavoContainer* container, int buffer, int trackIndex, const char* path)
{
    if (container->numTracks < 1) return TavoFileNoContent;
    const auto [buffers, tracks] = TavoFileRange(container, buffer, trackIndex);
    if (!tavoSdif_hasSdifTracks(container, buffers.first, tracks.first, buffers.count, tracks.count))
        return TavoFileInvalidTracks;

    Exporter exporter(path);
    if (!exporter.isOpen()) return TavoFileCannotOpen;
    for (int b = 0; b < buffers.count; ++b) {
        for (int t = 0; t < tracks.count; ++t) {
            TavoTrack* track = tavoContainer_getTrack(container, buffers.first + b, tracks.first + t);
            Identity identity = identify(track);
            identity.streamId = (identity.streamId >= 0 ? identity.streamId : t) + b;
            const t_atom streamId = tavoAtom_fromLong(identity.streamId);
            tavoTrack_setInfo(track, tavoSdif_infoKeys().streamId, &streamId);
            exporter.add(track, identity, container->colNames.items[tracks.first + t]);
        }
    }
    return exporter.isEmpty() ? TavoFileNoContent : exporter.write();
}

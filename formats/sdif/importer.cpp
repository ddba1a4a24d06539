// The SDIF library calls the static functions: for each frame first the function for frames, which sets
// `current`, then the function for matrices. The file may change between the two passes. Frames that weren't
// counted in the first pass have no track, or no room in their track, and are skipped.

#include "formats/sdif/importer.h"

#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/time.h"
#include "formats/sdif/info.h"
#include "sdif/file.h"

#include <algorithm>
#include <filesystem>
#include <limits>

namespace {

constexpr uint64_t unquestionedSize = 1 << 16;

/** The name that the frame's type gives to the matrix. Names of predefined types are looked up before those
    of the file's own types. */
t_symbol* findMatrixName(SdifFile* file, SdifSignature frame, SdifSignature matrix)
{
    for (HashTable* types : {gSdifPredefinedTypes->FrameTypesTable, file->FrameTypesTable}) {
        FrameType* type = SdifGetFrameType(types, frame);
        const Component* component = type ? SdifFrameTypeGetComponent_MtrxS(type, matrix) : nullptr;
        if (component) return gensym(component->Name);
    }
    return nullptr;
}

/** Copies the matrix into the frame, as far as the track has rows and columns for it. */
void readValues(SdifFile* file, TavoTrack* track, int frame)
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

}

void TavoSdifRowRange::add(const TavoSdifRowRange& other)
{
    min = std::min(min, other.min);
    max = std::max(max, other.max);
}

TavoSdifMatrixSource* TavoSdifFrameSource::find(SdifSignature matrix)
{
    const auto found = std::ranges::find(matrices, matrix, &TavoSdifMatrixSource::signature);
    return found == matrices.end() ? nullptr : &*found;
}

int TavoSdifImporter::read()
{
    SdifGenInitCond(nullptr);
    std::error_code error;
    fileSize = std::filesystem::file_size(path, error);
    sdif::readPath(path,
                   {.openFile = openFile, .frame = countFrame, .matrix = countMatrix, .userData = this});
    if (!isSelectionValid) return TavoFileInvalidSelection;
    if (reports.ranOutOfMemory()) return TavoFileOutOfMemory;
    if (const int result = prepare()) return result;

    sdif::readPath(path, {.openFile = openFile,
                          .frame = readFrame,
                          .matrixData = readMatrix,
                          .closeFile = close,
                          .userData = this});
    if (reports.ranOutOfMemory()) return TavoFileOutOfMemory;
    return status == TavoFileDone && reports.hasLostData() ? TavoFilePartly : status;
}

int TavoSdifImporter::openFile(SdifFile* file, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    importer.reports.beginFrames();
    importer.isSelectionValid = SdifReplaceSelection(importer.selection.c_str(), file->Selection) != 0;
    if (!importer.isSelectionValid) return 0;
    const bool wantsTables = importer.selection.empty() || importer.selection == "1NVT";
    importer.numTables = wantsTables ? SdifFNameValueNum(file) : 0;
    return 1;
}

TavoSdifFrameSource& TavoSdifImporter::findSource(const FrameHeader& frame)
{
    if (current && current->streamId == frame.NumID && current->signature == frame.Signature) return *current;
    TavoSdifFrameSource*& source = places[uint64_t(frame.NumID) << 32 | frame.Signature];
    if (!source) source = &frames.emplace_back(TavoSdifFrameSource{frame.NumID, frame.Signature});
    return *source;
}

// Counting

int TavoSdifImporter::countFrame(SdifFile* file, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    importer.current = &importer.findSource(*file->CurrFramH);
    if (file->CurrFramH->NbMatrix == 0) ++importer.current->numBare;
    return 1;
}

int TavoSdifImporter::countMatrix(SdifFile* file, int, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    const MatrixHeader& matrix = *file->CurrMtrxH;
    // A matrix whose data isn't completely in the file isn't counted, so no memory is allocated for it.
    if (!importer.isInFile(file, SdifSizeOfMatrix(matrix.DataType, matrix.NbRow, matrix.NbCol) - 16))
        return 0;
    TavoSdifFrameSource& frame = *importer.current;
    TavoSdifMatrixSource* source = frame.find(matrix.Signature);
    if (!source)
        source = &frame.matrices.emplace_back(
            TavoSdifMatrixSource{matrix.Signature, findMatrixName(file, frame.signature, matrix.Signature)});
    ++source->count;
    const uint32_t rows = matrix.NbCol > 0 ? matrix.NbRow : 0;
    source->rows.add({rows, rows});
    if (rows > 0) source->cols = std::max(source->cols, matrix.NbCol);
    return 0;
}

bool TavoSdifImporter::isInFile(SdifFile* file, uint64_t bytes) const
{
    int64_t position = 0;
    if (bytes <= unquestionedSize || SdifFGetPos(file, &position) != 0) return true;
    return uint64_t(position) + bytes <= fileSize;
}

// Filling

int TavoSdifImporter::readFrame(SdifFile* file, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    importer.current = &importer.findSource(*file->CurrFramH);
    importer.open = {};
    if (file->CurrFramH->NbMatrix == 0)
        importer.appendFrame(importer.current->bareTrack, tavoSdif_getTime(file));
    return 1;
}

int TavoSdifImporter::readMatrix(SdifFile* file, int, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    if (importer.reports.hasFailed()) return 0;
    const TavoSdifMatrixSource* source = importer.current->find(file->CurrMtrxH->Signature);
    TavoTrack* track = source ? source->track : nullptr;
    if (!track) return 1;
    const bool takesLabels = track->extraType == TavoExtraLabel;
    const bool isLabel =
        source->signature == tavoSdif_labelSignature || (SdifFCurrDataType(file) == SdifChar && takesLabels);
    // Values and their label are two matrices of one frame, also when both go into the same track.
    OpenFrame& open = importer.open;
    if (open.track != track || (isLabel ? open.hasLabel : open.hasValues))
        open = {track, importer.appendFrame(track, tavoSdif_getTime(file))};
    (isLabel ? open.hasLabel : open.hasValues) = true;
    if (open.index < 0) return 1;
    if (isLabel && takesLabels)
        tavoTrack_setLabel(track, open.index, tavoSdif_getLabel(file));
    else if (!isLabel && track->data)
        readValues(file, track, open.index);
    return 1;
}

/** Appends a frame and answers its index, or -1 when there is no track or no room in it. */
int TavoSdifImporter::appendFrame(TavoTrack* track, double time)
{
    const int frame = track ? tavoSdif_openFrame(track) : -1;
    if (frame < 0 || !track->timeTags) return frame;
    const double last =
        frame > 0 ? tavoTrack_getTimeTag(track, frame - 1) : std::numeric_limits<double>::lowest();
    if (last > time + timeShift) timeShift = last - time;
    track->timeTags[tavoTrack_ringIndex(track, frame)] = std::max(last, time + timeShift);
    return frame;
}

void TavoSdifImporter::close(SdifFile* file, void* self)
{
    auto& importer = *static_cast<TavoSdifImporter*>(self);
    if (!importer.reports.ranOutOfMemory()) importer.status = importer.finish(file);
}

int tavoSdif_capacityFor(int64_t numFrames, int64_t rows, int64_t cols)
{
    const int capacity = tavoFile_capacityFor(numFrames);
    return tavoSdif_fitsMemory(capacity, rows, cols) ? capacity : -1;
}

// Reading a whole file with callbacks.

#include "sdif/file.h"
#include "sdif/handle.h"
#include "sdif/reporting.h"

#include <algorithm>
#include <string_view>

namespace {

enum class HeaderErrors
{
    stop,
    pass
};

/** Reads the current frame's matrices; false when the reading is to end. */
bool readMatrices(SdifFile* file, const sdif::FileReader& reader, size_t& bytes)
{
    for (uint32_t i = 0; i < file->CurrFramH->NbMatrix; ++i) {
        const size_t headerSize = SdifFReadMatrixHeader(file);
        if (headerSize == 0) return false;
        bytes += headerSize;

        const bool wanted = SdifFCurrMatrixIsSelected(file) &&
                            (!reader.matrix || reader.matrix(file, int(i), reader.userData));
        if (!wanted) {
            if (!sdif::skipMatrixData(file, bytes)) return false;
            continue;
        }
        const MatrixHeader& header = *file->CurrMtrxH;
        const bool isEmpty = header.NbRow == 0 || header.NbCol == 0;
        const size_t dataSize = SdifFReadMatrixData(file);
        if (dataSize == 0 && !isEmpty) return false;
        bytes += dataSize;
        if (reader.matrixData && !reader.matrixData(file, int(i), reader.userData)) return false;
    }
    return true;
}

bool isPrintable(SdifSignature signature)
{
    const std::string_view text = SdifSignatureToString(signature);
    return text.size() == 4 && std::ranges::all_of(text, [](char c) { return c >= ' ' && c < 127; });
}

/** Reads the signature of the next frame. It mostly stands behind the last matrix. But a frame may hold more
 *  bytes than its matrices, and the library takes another width for values of types that it doesn't know: then
 *  something else stands there, and the frame's size tells where the next one begins. */
void readNextSignature(SdifFile* file, size_t& bytes)
{
    if (SdifFGetSignature(file, &bytes) != 1 || isPrintable(file->CurrSignature)) return;
    const uint32_t size = file->CurrFramH->Size;
    if (!file->IsSeekable || size == SDIF_UNKNOWN_SIZE || size < SdifSizeOfFrameHeader()) return;
    const int64_t end = file->CurrFramPos + 8 + size;
    if (end <= sdif::position(file) - 4 || SdifFSetPos(file, &end) != 0) return;
    sdif::report(file, SdifErrSyntax, "frame of %u bytes with matrices of another size", size);
    SdifFGetSignature(file, &bytes);
}

/** Reads the rest of a frame, with its floats straight to where `reader.place` wants them, and the signature of
 *  the next frame. False, with no byte taken, when `place` isn't for such a frame or answers null. */
bool placeFrame(sdif::Handle* file, const sdif::FileReader& reader, size_t& bytes)
{
    constexpr size_t headersSize = 20 + 16, largestFrame = 1024;
    const std::span<const char> ahead = sdif::lookAhead(file, largestFrame);
    FrameHeader* frame = SdifFCreateCurrFramH(file, file->CurrSignature);
    MatrixHeader* matrix = SdifFCreateCurrMtrxH(file);
    if (file->CurrSignature == 0 || ahead.size() < headersSize || !frame || !matrix) return false;

    const char* from = ahead.data();
    sdif::takeFrameHeader(from, *frame);
    sdif::takeMatrixHeader(from, *matrix);
    const size_t rest = 20 + SdifSizeOfMatrix(SdifFloat4, matrix->NbRow, matrix->NbCol);
    const bool isOnlyFloats =
        frame->NbMatrix == 1 && matrix->DataType == SdifFloat4 && frame->Size == rest - 4;
    if (!isOnlyFloats || rest > ahead.size()) return false;
    float* values = reader.place(file, reader.userData);
    if (!values) return false;

    sdif::swapValues(values, from, sizeof(float), size_t(matrix->NbRow) * matrix->NbCol);
    file->ahead = file->ahead.subspan(rest);
    bytes += rest;
    SdifFGetSignature(file, &bytes);
    return true;
}

void readFrames(SdifFile* file, const sdif::FileReader& reader, size_t& bytes)
{
    while (const size_t headerSize = SdifFReadNextSelectedFrameHeader(file)) {
        bytes += headerSize;
        const bool wanted = !reader.frame || reader.frame(file, reader.userData);
        const bool goesOn = wanted ? readMatrices(file, reader, bytes) : sdif::skipFrame(file, bytes);
        if (!goesOn) return;
        readNextSignature(file, bytes);
        while (reader.place && placeFrame(static_cast<sdif::Handle*>(file), reader, bytes)) continue;
    }
}

size_t readFile(SdifFile* file, const sdif::FileReader& reader, HeaderErrors headerErrors)
{
    if (!file) return 0;
    const auto isGood = [=] { return headerErrors == HeaderErrors::pass || !SdifFLastError(file); };
    size_t bytes = SdifFReadGeneralHeader(file);
    if (bytes > 0 && isGood()) bytes += SdifFReadAllASCIIChunks(file);
    if (bytes == 0 || !isGood()) {
        SdifFClose(file);
        return 0;
    }
    if (!reader.openFile || reader.openFile(file, reader.userData)) readFrames(file, reader, bytes);
    if (reader.closeFile) reader.closeFile(file, reader.userData);
    SdifFClose(file);
    return bytes;
}

}

size_t sdif::readPath(const char* path, const FileReader& reader)
{
    return readFile(openPath(path, SdifReadMode), reader, HeaderErrors::pass);
}

size_t SdifReadFile(const char* name, SdifOpenFileFunc openFile, SdifFrameFunc frame, SdifMatrixFunc matrix,
                    SdifMatrixDataFunc matrixData, SdifCloseFileFunc closeFile, void* userData)
{
    return readFile(SdifFOpen(name, SdifReadMode), {openFile, frame, matrix, matrixData, closeFile, userData},
                    HeaderErrors::stop);
}

size_t SdifReadSimple(const char* name, SdifMatrixDataFunc matrixData, void* userData)
{
    return SdifReadFile(name, nullptr, nullptr, nullptr, matrixData, nullptr, userData);
}

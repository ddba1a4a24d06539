// Reading a whole file with callbacks.

#include "sdif/file.h"
#include "sdif/handle.h"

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

void readFrames(SdifFile* file, const sdif::FileReader& reader, size_t& bytes)
{
    while (const size_t headerSize = SdifFReadNextSelectedFrameHeader(file)) {
        bytes += headerSize;
        const bool wanted = !reader.frame || reader.frame(file, reader.userData);
        const bool goesOn = wanted ? readMatrices(file, reader, bytes) : sdif::skipFrame(file, bytes);
        if (!goesOn) return;
        SdifFGetSignature(file, &bytes);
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

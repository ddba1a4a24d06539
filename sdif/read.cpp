// Reading and skipping frames and matrices.
//
// Files may be truncated or damaged anywhere, so a size in a file isn't trusted before its bytes have been
// read. Memory is only allocated as data arrives. If a frame can't be skipped, the reading ends. A truncated
// matrix keeps its complete rows.

#include "sdif/chunks.h"
#include "sdif/file.h"
#include "sdif/handle.h"
#include "sdif/memory.h"
#include "sdif/values.h"

#include <algorithm>
#include <cerrno>
#include <sys/stat.h>

namespace {

constexpr size_t believedSize = 1 << 16; // up to here, memory is reserved before its bytes have come
constexpr size_t skippedByReading = 1 << 16;

/** The number of bytes between the current position and the end of a file. For other streams it is unknown,
 *  and the limit for allocations is returned. */
uint64_t bytesLeft(const SdifFile* file)
{
    struct stat status;
    if (!file->IsSeekable || fstat(fileno(file->Stream), &status) != 0 || !S_ISREG(status.st_mode)) {
        return sdif::allocationLimit;
    }
    return uint64_t(std::max<int64_t>(status.st_size - sdif::position(file), 0));
}

/** Whether a read was short for another reason than the end of the stream. */
bool readingFailed(const SdifFile* file)
{
    return std::ferror(file->Stream);
}

/** Prepares the row buffer for the current matrix. False when the file is too short for such a row. */
bool prepareRow(SdifFile* file)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    const uint64_t size = sdif::dataBytes(SdifSizeofDataType(header.DataType), 1, header.NbCol);
    if (size <= believedSize || size <= bytesLeft(file)) {
        return SdifReInitOneRow(file->CurrOneRow, header.DataType, header.NbCol);
    }
    // A matrix without rows may announce any number of columns.
    if (header.NbRow == 0) return SdifReInitOneRow(file->CurrOneRow, header.DataType, 0);
    sdif::reportShortRead(file);
    return false;
}

/** Reduces a truncated matrix to its complete rows. */
void keepCompleteRows(SdifFile* file, size_t rowSize, size_t read)
{
    sdif::reportShortRead(file);
    MatrixHeader& header = *file->CurrMtrxH;
    header.NbRow = uint32_t(read / rowSize);
    file->CurrMtrxData->Size = SdifSizeOfMatrix(header.DataType, header.NbRow, header.NbCol);
}

bool reportUnskippable(const SdifFile* file)
{
    const FrameHeader& frame = *file->CurrFramH;
    sdif::report(nullptr, SdifErrEndOfFile, "Skip  FrameData %s ID:%u T:%g\n",
                 SdifSignatureToString(frame.Signature), frame.NumID, frame.Time);
    return false;
}

}

void sdif::takeFrameHeader(const char*& from, FrameHeader& header)
{
    header.Size = takeField<uint32_t>(from);
    header.Time = takeField<double>(from);
    header.NumID = takeField<uint32_t>(from);
    header.NbMatrix = takeField<uint32_t>(from);
}

void sdif::takeMatrixHeader(const char*& from, MatrixHeader& header)
{
    header.Signature = takeField<uint32_t>(from);
    header.DataType = takeField<uint32_t>(from);
    header.NbRow = takeField<uint32_t>(from);
    header.NbCol = takeField<uint32_t>(from);
}

bool sdif::readFrameHeader(SdifFile* file)
{
    file->CurrFramPos = file->IsSeekable ? position(file) - 4 : 0;
    FrameHeader* header = SdifFCreateCurrFramH(file, file->CurrSignature);
    char block[20] = {};
    if (header && readBytes(file, block, sizeof block) == sizeof block) {
        const char* from = block;
        takeFrameHeader(from, *header);
        return true;
    }
    if (header) header->NbMatrix = 0;
    reportShortRead(file);
    file->CurrSignature = 0;
    return false;
}

bool sdif::readMatrixHeader(SdifFile* file, MatrixHeader& header)
{
    char block[16];
    const size_t read = readBytes(file, block, sizeof block);
    if (read == sizeof block) {
        const char* from = block;
        takeMatrixHeader(from, header);
        return true;
    }
    header = {0, SdifFloat4, 0, 0};
    if (read >= 4 || readingFailed(file)) reportShortRead(file);
    return false;
}

size_t sdif::readGrowing(SdifFile* file, MatrixData& data, size_t bytes)
{
    size_t read = 0;
    while (read < bytes) {
        const size_t step = std::min(bytes - read, std::max(believedSize, read));
        if (!SdifMatrixDataRealloc(&data, read + step)) return 0;
        const size_t arrived = readBytes(file, static_cast<char*>(data.Data) + read, step);
        read += arrived;
        if (arrived < step) break;
    }
    return read;
}

size_t SdifFReadGeneralHeader(SdifFile* file)
{
    file->CurrFramPos = sdif::position(file);
    char block[16] = {};
    if (sdif::readBytes(file, block, sizeof block) != sizeof block) sdif::reportShortRead(file);
    const char* from = block;
    file->CurrSignature = sdif::takeField<uint32_t>(from);
    file->ChunkSize = sdif::takeField<uint32_t>(from);
    file->FormatVersion = sdif::takeField<uint32_t>(from);
    file->TypesVersion = sdif::takeField<uint32_t>(from);

    if (file->CurrSignature != sdif::fileSignature) {
        sdif::report(file, SdifErrBadHeader, "%s not correctly read", "SDIF");
        return 0;
    }
    if (file->ChunkSize > 8) SdifFReadAndIgnore(file, file->ChunkSize - 8);
    if (file->FormatVersion < SdifFormatVersion) {
        sdif::report(file, SdifErrFormatVersion,
                     "File is in an old SDIF format version (%d).  The library (version %d) is not backwards "
                     "compatible.",
                     int(file->FormatVersion), SdifFormatVersion);
        return 0;
    }
    if (file->FormatVersion > SdifFormatVersion) {
        sdif::report(file, SdifErrFormatVersion,
                     "file is in a newer SDIF format version (%d) than the library (%d)",
                     int(file->FormatVersion), SdifFormatVersion);
        return 0;
    }
    return sizeof block;
}

int SdifFGetSignature(SdifFile* file, size_t* nbCharRead)
{
    char bytes[4];
    if (sdif::readBytes(file, bytes, sizeof bytes) != sizeof bytes) {
        if (readingFailed(file)) sdif::reportShortRead(file);
        file->CurrSignature = 0;
        return 4;
    }
    file->CurrSignature = _SdifStringToSignature(bytes);
    *nbCharRead += sizeof bytes;
    return 1;
}

size_t SdifFReadFrameHeader(SdifFile* file)
{
    if (!sdif::readFrameHeader(file)) return 0;
    // Frames of one type mostly follow each other.
    const SdifSignature signature = file->CurrFramH->Signature;
    if (!file->CurrFramT || file->CurrFramT->Signature != signature)
        file->CurrFramT = SdifTestFrameType(file, signature);
    if (file->CurrFramT) SdifFReInitMtrxUsed(file);
    return 20;
}

size_t SdifFReadNextSelectedFrameHeader(SdifFile* file)
{
    size_t bytes = 0;
    while (file->CurrSignature != 0) {
        const size_t headerSize = SdifFReadFrameHeader(file);
        if (headerSize == 0) return 0;
        bytes += headerSize;
        if (SdifFCurrFrameIsSelected(file)) return bytes;
        if (!sdif::skipFrame(file, bytes)) {
            file->CurrSignature = 0;
            return 0;
        }
        SdifFGetSignature(file, &bytes);
    }
    return 0;
}

size_t SdifFReadMatrixHeader(SdifFile* file)
{
    MatrixHeader* header = SdifFCreateCurrMtrxH(file);
    if (!header || !sdif::readMatrixHeader(file, *header)) return 0;
    // Unknown types are reported here, but the rows are read all the same.
    SdifFTestDataType(file);
    if (!prepareRow(file)) {
        *header = {0, SdifFloat4, 0, 0};
        return 0;
    }
    SdifFTestMatrixHeader(file);
    return 16;
}

size_t SdifFReadMatrixData(SdifFile* file)
{
    MatrixHeader& header = *file->CurrMtrxH;
    MatrixData& matrix = *file->CurrMtrxData;
    if (!matrix.ForeignHeader) std::free(matrix.Header);
    matrix.Header = &header;
    matrix.ForeignHeader = 1;
    if (sdif::handledType(header.DataType) != header.DataType) {
        sdif::report(file, SdifErrDataType, "SdifFReadMatrixData 0x%04x, then Float4 used", header.DataType);
        header.DataType = SdifFloat4;
    }
    const uint32_t width = SdifSizeofDataType(header.DataType);
    size_t bytes = sdif::dataBytes(width, header.NbRow, header.NbCol);
    matrix.Size = SdifSizeOfMatrix(header.DataType, header.NbRow, header.NbCol);
    if (bytes == 0) return 0;

    const uint32_t padding = SdifPaddingCalculate(bytes);
    size_t read = 0;
    if (bytes <= believedSize && SdifMatrixDataRealloc(&matrix, bytes) &&
        bytes + padding <= matrix.AllocSize) {
        read = sdif::readBytes(file, matrix.Data, bytes + padding);
    } else if ((read = sdif::readGrowing(file, matrix, bytes)) == bytes) {
        read += SdifFReadPadding(file, padding);
    }
    if (!matrix.Data) {
        sdif::report(file, SdifErrMemory, "not enough memory for Matrix Data header update");
        header.NbRow = 0;
        return 0;
    }
    if (read < bytes) {
        const size_t rowSize = sdif::dataBytes(width, 1, header.NbCol);
        keepCompleteRows(file, rowSize, read);
        read = bytes = rowSize * header.NbRow;
    }
    sdif::swapValues(matrix.Data, matrix.Data, width, bytes / width);
    return read;
}

size_t SdifFReadOneRow(SdifFile* file)
{
    OneRow& row = *file->CurrOneRow;
    if (sdif::handledType(row.DataType) != row.DataType) {
        sdif::report(file, SdifErrDataType, "OneRow 0x%04x, then Float4 used", row.DataType);
        row.DataType = SdifFloat4;
    }
    const uint32_t width = SdifSizeofDataType(row.DataType);
    const size_t bytes = size_t(width) * row.NbData;
    const size_t read = sdif::readBytes(file, row.Data, bytes);
    if (read < bytes) {
        sdif::reportShortRead(file);
        std::memset(static_cast<char*>(row.Data) + read, 0, bytes - read);
    }
    sdif::swapValues(row.Data, row.Data, width, row.NbData);
    return read;
}

size_t SdifFReadPadding(SdifFile* file, size_t padding)
{
    return SdifFReadAndIgnore(file, padding);
}

size_t SdifFReadAndIgnore(SdifFile* file, size_t bytes)
{
    char block[1024];
    size_t ignored = 0;
    while (ignored < bytes) {
        const size_t read = sdif::readBytes(file, block, std::min(sizeof block, bytes - ignored));
        if (read == 0) break;
        ignored += read;
    }
    return ignored;
}

size_t SdifFSkip(SdifFile* file, size_t bytes)
{
    if (!file->IsSeekable) return SdifFReadAndIgnore(file, bytes);
    if (bytes <= skippedByReading) {
        // Small amounts are read, because that is faster than a seek when they are in the stream's buffer.
        // Beyond the end of a file, reading counts bytes as a seek would.
        SdifFReadAndIgnore(file, bytes);
        return bytes;
    }
    const int64_t end = sdif::position(file) + int64_t(bytes);
    if (SdifFSetPos(file, &end) == 0) return bytes;
    return errno == ESPIPE ? SdifFReadAndIgnore(file, bytes) : 0;
}

size_t SdifFSkipOneRow(SdifFile* file)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    return SdifFSkip(file, sdif::dataBytes(SdifSizeofDataType(header.DataType), 1, header.NbCol));
}

size_t SdifFSkipMatrixData(SdifFile* file)
{
    size_t bytes = 0;
    sdif::skipMatrixData(file, bytes);
    return bytes;
}

size_t SdifFSkipMatrix(SdifFile* file)
{
    size_t bytes = SdifFReadMatrixHeader(file);
    return bytes > 0 && sdif::skipMatrixData(file, bytes) ? bytes : 0;
}

bool sdif::skipMatrixData(SdifFile* file, size_t& bytes)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    const size_t size = SdifSizeOfMatrix(header.DataType, header.NbRow, header.NbCol) - 16;
    const size_t skipped = SdifFSkip(file, size);
    bytes += skipped;
    return skipped == size;
}

bool sdif::skipFrame(SdifFile* file, size_t& bytes)
{
    const FrameHeader& frame = *file->CurrFramH;
    if (frame.Size != SDIF_UNKNOWN_SIZE) {
        // A frame size smaller than the header would lead back to this same frame.
        const size_t rest = frame.Size - size_t(SdifSizeOfFrameHeader());
        if (frame.Size < SdifSizeOfFrameHeader() || SdifFSkip(file, rest) < rest) {
            return reportUnskippable(file);
        }
        bytes += rest;
        return true;
    }
    for (uint32_t i = 0; i < frame.NbMatrix; ++i) {
        const size_t skipped = SdifFSkipMatrix(file);
        if (skipped == 0) {
            report(nullptr, SdifErrEndOfFile, "Skip Matrix %d in FrameData %s ID:%u T:%g\n", int(i),
                   SdifSignatureToString(frame.Signature), frame.NumID, frame.Time);
            return false;
        }
        bytes += skipped;
    }
    return true;
}

size_t SdifFSkipFrameData(SdifFile* file)
{
    size_t bytes = 0;
    return sdif::skipFrame(file, bytes) ? bytes : 0;
}

int SdifFTestMatrixHeader(SdifFile* file)
{
    const SdifSignature signature = file->CurrMtrxH->Signature;
    if (!file->CurrMtrxT || file->CurrMtrxT->Signature != signature)
        file->CurrMtrxT = SdifTestMatrixType(file, signature);
    return file->CurrMtrxT && (!file->CurrFramT || SdifFTestMatrixWithFrameHeader(file)) &&
           SdifFTestDataType(file);
}

int SdifFTestMatrixWithFrameHeader(SdifFile* file)
{
    const SdifSignature signature = file->CurrMtrxH->Signature;
    if (!SdifFrameTypeGetComponent_MtrxS(file->CurrFramT, signature)) {
        sdif::report(file, SdifErrNoComponent, "%s", SdifSignatureToString(signature));
    }
    if (!SdifFIsInMtrxUsed(file, signature)) return 1;
    sdif::report(file, SdifErrMatrixUsed, "%s", SdifSignatureToString(signature));
    return 0;
}

int SdifFTestDataType(SdifFile* file)
{
    uint32_t& dataType = file->CurrMtrxH->DataType;
    if (SdifDataTypeKnown(dataType)) return 1;
    sdif::report(file, SdifErrDataType, " 0x%04x, then Float4 used", dataType);
    dataType = SdifFloat4;
    return 0;
}

int SdifFTestNotEmptyMatrix(SdifFile* file)
{
    return file->CurrMtrxH->NbRow > 0 || file->CurrMtrxH->NbCol > 0;
}

int SdifFTestNbColumns(void)
{
    return 1;
}

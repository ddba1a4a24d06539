// Writing frames and matrices.
//
// Headers, and small matrices with their data, are put together in memory and written with one call. This
// makes files of many small frames fast to write.

#include "sdif/chunks.h"
#include "sdif/file.h"
#include "sdif/handle.h"
#include "sdif/memory.h"
#include "sdif/values.h"

namespace {

// Signature 4, size 4, time 8, stream id 4 and matrix count 4. `SdifUpdateFrameHeader` relies on
// this layout for its offsets.
constexpr size_t frameHeaderSize = 24;
constexpr size_t matrixHeaderSize = 16;
constexpr size_t smallMatrix = 1024; // bytes of data that are put together with their header

// Returns the place behind the header, where the data can follow.
char* putMatrixHeader(char* to, const MatrixHeader& header)
{
    sdif::putField(to, header.Signature);
    sdif::putField(to, header.DataType);
    sdif::putField(to, header.NbRow);
    sdif::putField(to, header.NbCol);
    return to;
}

// Writes the current matrix header, the data and the padding in one call. `dataSize` must not
// exceed `smallMatrix`, or the block overflows, and the data type must be a handled one, so that
// its width is never zero.
size_t writeSmallMatrix(SdifFile* file, size_t dataSize, const void* data)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    const uint32_t width = SdifSizeofDataType(header.DataType);
    // The last 8 bytes leave room for the padding, which is at most 7.
    char block[matrixHeaderSize + smallMatrix + 8];
    char* to = putMatrixHeader(block, header);
    sdif::swapValues(to, data, width, dataSize / width);
    const uint32_t padding = SdifPaddingCalculate(dataSize);
    // `to` still points to the start of the data. With 20 bytes of data, 4 zeros follow and 40
    // bytes are written.
    std::memset(to + dataSize, 0, padding);
    return sdif::writeBytes(file, block, matrixHeaderSize + dataSize + padding);
}

/** Writes `n` values, each of which takes `width` bytes in memory. Readers expect values of an unknown type
 *  to be as wide as Float4, so such values are written with that width, with zeros when they are narrower in
 *  memory. */
size_t writeTypedValues(SdifFile* file, uint32_t dataType, uint32_t width, const void* data, size_t n)
{
    // `writeValues` counts values, while the callers add up bytes, hence the factor.
    if (sdif::handledType(dataType) == dataType) return sdif::writeValues(file, data, width, n) * width;
    sdif::report(file, SdifErrDataType, "OneRow 0x%04x, then Float4 used", dataType);
    if (width >= sizeof(float)) return sdif::writeValues(file, data, 4, n) * 4;
    size_t written = 0;
    for (const float zero = 0; n > 0; --n) written += sdif::writeValues(file, &zero, 4, 1) * 4;
    return written;
}

/** Writes a field of the frame written last. */
bool rewriteField(SdifFile* file, int offset, uint32_t value)
{
    // `CurrFramPos` must still be the start of the header to change. The file is left behind the
    // rewritten field, so callers have to go back to the end themselves.
    const int64_t place = file->CurrFramPos + offset;
    return SdifFSetPos(file, &place) == 0 && sdif::writeValues(file, &value, sizeof value, 1) == 1;
}

}

size_t SdifFWriteGeneralHeader(SdifFile* file)
{
    // Kept so that `SdifUpdateChunkSize` can find the size field later.
    file->CurrFramPos = sdif::position(file);
    char block[16];
    char* to = block;
    sdif::putField(to, sdif::fileSignature);
    // The size counts only what follows it: the two version numbers, 4 bytes each.
    sdif::putField(to, uint32_t(8));
    sdif::putField(to, file->FormatVersion);
    sdif::putField(to, file->TypesVersion);
    file->ChunkSize = sizeof block;
    return sdif::writeBytes(file, block, sizeof block);
}

// Takes its fields from `CurrFramH`, which must be set before, and remembers where the header
// starts for later updates.
size_t SdifFWriteFrameHeader(SdifFile* file)
{
    file->CurrFramPos = sdif::position(file);
    const FrameHeader& header = *file->CurrFramH;
    char block[frameHeaderSize];
    char* to = block;
    sdif::putField(to, header.Signature);
    sdif::putField(to, header.Size);
    sdif::putField(to, header.Time);
    sdif::putField(to, header.NumID);
    sdif::putField(to, header.NbMatrix);
    return sdif::writeBytes(file, block, sizeof block);
}

size_t SdifFWriteMatrixHeader(SdifFile* file)
{
    char block[matrixHeaderSize];
    putMatrixHeader(block, *file->CurrMtrxH);
    return sdif::writeBytes(file, block, sizeof block);
}

// Writes no padding. A caller that uses it directly must add `SdifFWritePadding` after the data,
// as `SdifFWriteMatrix` does.
size_t SdifFWriteMatrixData(SdifFile* file, const void* data)
{
    const MatrixHeader& header = *file->CurrMtrxH;
    return writeTypedValues(file, header.DataType, SdifSizeofDataType(header.DataType), data,
                            size_t(header.NbRow) * header.NbCol);
}

size_t SdifFWritePadding(SdifFile* file, size_t padding)
{
    constexpr char zeros[8] = {};
    // `zeros` has 8 bytes, so a larger request is cut to 8.
    return padding == 0 ? 0 : sdif::writeBytes(file, zeros, padding < 8 ? padding : 8);
}

size_t SdifFWriteMatrix(SdifFile* file, SdifSignature signature, uint32_t dataType, uint32_t nbRow,
                        uint32_t nbCol, const void* data)
{
    // When the header can't be set, nothing is written and the result is 0.
    if (!SdifFSetCurrMatrixHeader(file, signature, dataType, nbRow, nbCol)) return 0;
    const size_t dataSize = sdif::dataBytes(SdifSizeofDataType(dataType), nbRow, nbCol);
    // Unknown types take the longer way even when small, because `writeTypedValues` reports them
    // and writes them as Float4.
    if (dataSize <= smallMatrix && sdif::handledType(dataType) == dataType) {
        return writeSmallMatrix(file, dataSize, data);
    }
    size_t bytes = SdifFWriteMatrixHeader(file);
    bytes += SdifFWriteMatrixData(file, data);
    // The header is 16 bytes, a multiple of 8, so the padding for header and data together is that
    // of the data alone. 1100 bytes of data make 1116, and 4 zeros follow. Counting what was
    // written also suits unknown types, whose width in the file may differ.
    return bytes + SdifFWritePadding(file, SdifPaddingCalculate(bytes));
}

size_t SdifFWriteOneRow(SdifFile* file)
{
    const OneRow& row = *file->CurrOneRow;
    // A row in memory has at least 4 bytes per value of an unknown type, so `memoryWidth` is used
    // here instead of the width in the type. The padding is left to the caller.
    return writeTypedValues(file, row.DataType, sdif::memoryWidth(row.DataType), row.Data, row.NbData);
}

size_t SdifFWriteFrameAndOneMatrix(SdifFile* file, SdifSignature frameSignature, uint32_t numID, double time,
                                   SdifSignature matrixSignature, uint32_t dataType, uint32_t nbRow,
                                   uint32_t nbCol, const void* data)
{
    // The size must match what will be written, and unknown types are written as Float4, so it is
    // calculated with the handled type. A matrix of three rows and five Float4 columns gives 16 +
    // 80 = 96.
    const size_t size = SdifSizeOfFrameHeader() + SdifSizeOfMatrix(sdif::handledType(dataType), nbRow, nbCol);
    if (!SdifFSetCurrFrameHeader(file, frameSignature, sdif::frameSizeField(size), 1, numID, time)) return 0;
    const size_t bytes = SdifFWriteFrameHeader(file);
    return bytes + SdifFWriteMatrix(file, matrixSignature, dataType, nbRow, nbCol, data);
}

size_t SdifFWriteTextMatrix(SdifFile* file, SdifSignature signature, size_t length, const char* text)
{
    // Text is a matrix of one column with a row for each character.
    return SdifFWriteMatrix(file, signature, SdifChar, uint32_t(length), 1, text);
}

size_t SdifFWriteTextFrame(SdifFile* file, SdifSignature frameSignature, uint32_t numID, double time,
                           SdifSignature matrixSignature, const char* text, size_t length)
{
    return SdifFWriteFrameAndOneMatrix(file, frameSignature, numID, time, matrixSignature, SdifChar,
                                       uint32_t(length), 1, text);
}

size_t SdifFWriteTextFrameSdifString(SdifFile* file, SdifSignature frameSignature, uint32_t numID,
                                     double time, SdifSignature matrixSignature, const SdifString* string)
{
    // One more than `SizeW`, so the terminating zero is written too.
    return SdifFWriteTextFrame(file, frameSignature, numID, time, matrixSignature, string->Str,
                               string->SizeW + 1);
}

int SdifUpdateChunkSize(SdifFile* file, size_t size)
{
    // Counts as success, unlike in `SdifUpdateFrameHeader`: the size field just keeps the value it
    // was written with.
    if (!file->IsSeekable) return 0;
    if (SdifFGetPos(file, &file->Pos) != 0) {
        sdif::notice("SdifUpdateChunkSize, SdifFGetPos erreur\n");
        return -1;
    }
    const int64_t end = file->Pos;
    const bool written = rewriteField(file, 4, sdif::frameSizeField(size));
    // Going back comes first in the condition, so the position is restored even when rewriting
    // failed. Otherwise the next write would land in the header.
    if (SdifFSetPos(file, &end) == 0 && written) return 0;
    sdif::notice("SdifUpdateChunkSize, SdifFSetPos erreur\n");
    return -1;
}

int SdifUpdateFrameHeader(SdifFile* file, size_t size, uint32_t nbMatrix)
{
    if (!file->IsSeekable) {
        sdif::notice("SdifUpdateFrameHeader: Can't update non-seekable stream\n");
        return -1;
    }
    if (SdifFGetPos(file, &file->Pos) != 0) {
        sdif::notice("SdifUpdateFrameHeader, SdifFGetPos error\n");
        return -1;
    }
    const int64_t end = file->Pos;
    // Offset 4 is behind the signature; offset 20 is behind signature, size, time and stream id (4
    // + 4 + 8 + 4). The count isn't touched if the size couldn't be written.
    const bool written =
        rewriteField(file, 4, sdif::frameSizeField(size)) && rewriteField(file, 20, nbMatrix);
    if (SdifFSetPos(file, &end) == 0 && written) return 0;
    sdif::notice("SdifUpdateFrameHeader, SdifFSetPos error\n");
    return -1;
}

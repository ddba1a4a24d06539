// Matrices in memory: a header and its values, row after row.

#include "sdif/file.h"
#include "sdif/memory.h"
#include "sdif/values.h"

#include <algorithm>

namespace {

// Creates, grows, reads, writes and frees matrices made of a header and one contiguous block of
// values. The header gives shape and value type, AllocSize gives the bytes the block has, and the
// two can be out of step. Access by row and column therefore goes through holds, which checks
// both, and then valueIndex. Access by column name first gets the column's number from the
// matrix's type, then takes the same path. Changing the header does not resize the block;
// SdifMatrixDataRealloc does that.
constexpr size_t granule = 1024;

// Rows and columns count from 1, and so does the index here, hence the <=. For a 2 by 3 matrix,
// row 2, column 3 gives (2 - 1) * 3 + 3 = 6, which a 24-byte block of 4-byte values just holds.
// After a failed reallocation AllocSize is 0, so every position is refused.
bool holds(const MatrixData* matrix, uint32_t row, uint32_t column)
{
    const MatrixHeader& header = *matrix->Header;
    if (row < 1 || row > header.NbRow || column < 1 || column > header.NbCol) return false;
    // The data may still be that of the matrix before: the handle's current matrix gets its new header before
    // its data is read.
    const size_t index = size_t(row - 1) * header.NbCol + column;
    return index <= matrix->AllocSize / sdif::memoryWidth(header.DataType);
}

// Counts from 0, unlike the index in holds, which must have accepted the position first: row 0
// would wrap round.
size_t valueIndex(const MatrixData* matrix, uint32_t row, uint32_t column)
{
    return size_t(row - 1) * matrix->Header->NbCol + (column - 1);
}

/** Finds a column by its name in the matrix's type. Returns 0, with a report, when there is none. */
uint32_t findColumn(HashTable* matrixTypes, const MatrixData* matrix, const char* name)
{
    const SdifSignature signature = matrix->Header->Signature;
    MatrixType* type = SdifGetMatrixType(matrixTypes, signature);
    if (!type) {
        sdif::report(nullptr, SdifErrNotFound, "'%s' Matrix type", SdifSignatureToString(signature));
        return 0;
    }
    const uint32_t column = SdifMatrixTypeGetNumColumnDef(type, name);
    if (column == 0) {
        sdif::report(nullptr, SdifErrNotFound, "'%s' of '%s' matrix type", name,
                     SdifSignatureToString(signature));
    }
    return column;
}

}

MatrixHeader* SdifCreateMatrixHeader(SdifSignature signature, uint32_t dataType, uint32_t nbRow,
                                     uint32_t nbCol)
{
    auto* header = sdif::newRecord<MatrixHeader>("MatrixHeader allocation");
    if (header) *header = {signature, dataType, nbRow, nbCol};
    return header;
}

MatrixHeader* SdifCreateMatrixHeaderEmpty(void)
{
    return SdifCreateMatrixHeader(0, SdifFloat4, 0, 0);
}

void SdifKillMatrixHeader(MatrixHeader* header)
{
    if (!header) sdif::report(nullptr, SdifErrFreeNull, "MatrixHeader free");
    std::free(header);
}

MatrixData* SdifCreateMatrixData(SdifSignature signature, uint32_t dataType, uint32_t nbRow, uint32_t nbCol)
{
    auto* matrix = sdif::newRecord<MatrixData>("MatrixData allocation");
    if (!matrix) return nullptr;
    matrix->Header = SdifCreateMatrixHeader(signature, dataType, nbRow, nbCol);
    matrix->Size = SdifSizeOfMatrix(dataType, nbRow, nbCol);
    matrix->AllocSize = sdif::dataBytes(sdif::memoryWidth(dataType), nbRow, nbCol);
    if (matrix->AllocSize <= sdif::allocationLimit) {
        // Asks for at least one byte, because calloc may return null for zero bytes and an empty
        // matrix would then count as failed.
        matrix->Data = std::calloc(std::max<size_t>(matrix->AllocSize, 1), 1);
    }
    if (matrix->Header && matrix->Data) return matrix;
    sdif::report(nullptr, SdifErrMemory, "MatrixData->Data allocation");
    // Works on a half-built matrix: the record was zeroed, so missing parts are null and
    // ForeignHeader is unset.
    SdifKillMatrixData(matrix);
    return nullptr;
}

void SdifKillMatrixData(MatrixData* matrix)
{
    if (!matrix) return;
    std::free(matrix->Data);
    if (!matrix->ForeignHeader) std::free(matrix->Header);
    std::free(matrix);
}

// Old values are kept, but added bytes are not zeroed. Sizes go up to whole granules: 1000 bytes
// become 1024, and 1024 become 2048.
int SdifMatrixDataRealloc(MatrixData* matrix, size_t bytes)
{
    if (matrix->AllocSize >= bytes) return 1;
    const size_t size = (bytes / granule + 1) * granule;
    void* grown = size <= sdif::allocationLimit ? std::realloc(matrix->Data, size) : nullptr;
    if (!grown) {
        sdif::report(nullptr, SdifErrMemory, "MatrixData reallocation from %zu to %zu returned %p",
                     matrix->AllocSize, size, grown);
        // The old block is still allocated when realloc fails or is not tried. Clearing both
        // fields lets a later call start afresh.
        std::free(matrix->Data);
        matrix->Data = nullptr;
        matrix->AllocSize = 0;
        return 0;
    }
    matrix->Data = grown;
    matrix->AllocSize = size;
    return 1;
}

double SdifMatrixDataGetValue(MatrixData* matrix, uint32_t row, uint32_t column)
{
    if (!holds(matrix, row, column)) {
        sdif::report(nullptr, SdifErrIndex, "SdifMatrixDataGetValue:  row %d, col %d", int(row), int(column));
        return sdif::noValue;
    }
    return sdif::getValue(matrix->Header->DataType, matrix->Data, valueIndex(matrix, row, column));
}

// Returns the matrix whether or not the value was stored; a refused position shows in the report
// alone.
MatrixData* SdifMatrixDataPutValue(MatrixData* matrix, uint32_t row, uint32_t column, double value)
{
    if (holds(matrix, row, column)) {
        sdif::putValue(matrix->Header->DataType, matrix->Data, valueIndex(matrix, row, column), value);
    } else {
        sdif::report(nullptr, SdifErrIndex, "SdifMatrixDataPutValue: row %d, col %d ", int(row), int(column));
    }
    return matrix;
}

double SdifMatrixDataColNameGetValue(HashTable* matrixTypes, MatrixData* matrix, uint32_t row,
                                     const char* columnName)
{
    const uint32_t column = findColumn(matrixTypes, matrix, columnName);
    return column ? SdifMatrixDataGetValue(matrix, row, column) : sdif::noValue;
}

MatrixData* SdifMatrixDataColNamePutValue(HashTable* matrixTypes, MatrixData* matrix, uint32_t row,
                                          const char* columnName, double value)
{
    const uint32_t column = findColumn(matrixTypes, matrix, columnName);
    return column ? SdifMatrixDataPutValue(matrix, row, column, value) : matrix;
}

void SdifCopyMatrixDataToFloat4(MatrixData* matrix, float* destination)
{
    const uint32_t type = matrix->Header->DataType;
    if (sdif::handledType(type) != type) {
        sdif::report(nullptr, SdifErrValueType, "SdifCopyMatrixDataToFloat4 source");
        return;
    }
    // Limits the copy to the values the block has room for; destination elements after them stay
    // as they were.
    const size_t n = std::min(size_t(matrix->Header->NbRow) * matrix->Header->NbCol,
                              matrix->AllocSize / SdifSizeofDataType(type));
    // Also keeps a null block, left by a failed reallocation, away from memcpy.
    if (n == 0) return;
    if (type == SdifFloat4) {
        std::memcpy(destination, matrix->Data, n * sizeof(float));
    } else {
        for (size_t i = 0; i < n; ++i) destination[i] = float(sdif::getValue(type, matrix->Data, i));
    }
}

// A buffer for one row of a matrix. It grows with the rows that it is made ready for, and never shrinks.

#include "sdif/file.h"
#include "sdif/memory.h"
#include "sdif/values.h"

namespace {

// Keeps one row of values in a block whose size is counted in granules of 1024 bytes. A new row
// has room but no columns, so SdifReInitOneRow must set its type and length before values can be
// put or read. Columns count from 1 and are checked against NbData.
constexpr size_t granule = 1024;

}

OneRow* SdifCreateOneRow(uint32_t dataType, uint32_t nbGranuleAlloc)
{
    if (nbGranuleAlloc == 0) {
        sdif::report(nullptr, SdifErrMemory,
                     "NbGranuleAlloc of OneRow <= 0. You must protect it at upper level.");
        return nullptr;
    }
    if (!SdifDataTypeKnown(dataType)) {
        sdif::report(nullptr, SdifErrValueType, "Data of a OneRow : 0x%x", dataType);
        return nullptr;
    }
    auto* row = sdif::newRecord<OneRow>("OneRow allocation");
    if (!row) return nullptr;
    *row = {dataType, 0, std::calloc(nbGranuleAlloc, granule), nbGranuleAlloc};
    if (row->Data) return row;
    sdif::report(nullptr, SdifErrMemory, "OneRow->Data allocation");
    std::free(row);
    return nullptr;
}

// Values of the former row are not cleared. On failure the row itself remains the caller's to
// free.
OneRow* SdifReInitOneRow(OneRow* row, uint32_t dataType, uint32_t nbData)
{
    row->DataType = dataType;
    row->NbData = nbData;
    const size_t bytes = size_t(sdif::memoryWidth(dataType)) * nbData;
    if (bytes <= row->NbGranuleAlloc * granule) return row;

    // For 300 values of 8 bytes, 2400 / 1024 + 1 gives 3 granules.
    const size_t granules = bytes / granule + 1;
    void* grown = bytes <= sdif::allocationLimit ? std::realloc(row->Data, granules * granule) : nullptr;
    if (!grown) {
        // The old block and its granule count stay valid, but with no columns every access is
        // refused until the next successful call.
        row->NbData = 0;
        sdif::report(nullptr, SdifErrMemory, "OneRow->Data RE-allocation");
        return nullptr;
    }
    row->Data = grown;
    row->NbGranuleAlloc = uint32_t(granules);
    return row;
}

void SdifKillOneRow(OneRow* row)
{
    if (!row) {
        sdif::report(nullptr, SdifErrFreeNull, "OneRow free");
        return;
    }
    if (!row->Data) sdif::report(nullptr, SdifErrFreeNull, "OneRow->Data free");
    std::free(row->Data);
    std::free(row);
}

OneRow* SdifOneRowPutValue(OneRow* row, uint32_t column, double value)
{
    if (column >= 1 && column <= row->NbData) {
        sdif::putValue(row->DataType, row->Data, column - 1, value);
    } else {
        sdif::report(nullptr, SdifErrIndex, "OneRow Put Value Col : %d ", int(column));
    }
    return row;
}

double SdifOneRowGetValue(OneRow* row, uint32_t column)
{
    if (column >= 1 && column <= row->NbData) return sdif::getValue(row->DataType, row->Data, column - 1);
    sdif::report(nullptr, SdifErrIndex, "OneRow Get Value Col : %d ", int(column));
    return sdif::noValue;
}

double SdifOneRowGetValueColName(OneRow* row, MatrixType* type, const char* columnName)
{
    // An unknown name gives column 0, which SdifOneRowGetValue reports as a wrong index, returning
    // noValue.
    return SdifOneRowGetValue(row, SdifMatrixTypeGetNumColumnDef(type, columnName));
}

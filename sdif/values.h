// Data types of the values in matrices: their widths, and their conversion to and from doubles.
//
// Unknown data types are treated as Float4 everywhere, so their values get at least four bytes in memory.
#pragma once

#include "sdif/sdif.h"

namespace sdif {

constexpr double noValue = 4294967295.0; // returned for a value that doesn't exist

/** The same type, or Float4 for one that the library doesn't handle. */
constexpr uint32_t handledType(uint32_t dataType)
{
    switch (dataType) {
    case SdifFloat8:
    case SdifInt1:
    case SdifInt2:
    case SdifInt4:
    case SdifUInt1:
    case SdifUInt2:
    case SdifUInt4:
    case SdifChar: return dataType;
    default: return SdifFloat4;
    }
}

/** Bytes of a value in memory. */
constexpr uint32_t memoryWidth(uint32_t dataType)
{
    const uint32_t width = dataType & 0xFF;
    return handledType(dataType) == dataType || width > 4 ? width : 4;
}

/** The number of bytes that a matrix needs. If the product is too large, the result is a size that no
 *  allocation and no file can have. */
constexpr size_t dataBytes(uint32_t width, uint32_t rows, uint32_t columns)
{
    constexpr size_t tooMuch = SIZE_MAX / 4;
    const size_t values = size_t(rows) * columns;
    return values > tooMuch / 256 ? tooMuch : values * width;
}

double getValue(uint32_t dataType, const void* data, size_t index);
void putValue(uint32_t dataType, void* data, size_t index, double value);

}

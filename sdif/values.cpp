// Data types and sizes, and conversions between stored values and doubles.

#include "sdif/values.h"
#include "sdif/reporting.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace sdif {

namespace {

// Types for 8-byte integers, which the format defines and this library doesn't support.
constexpr uint32_t int8Type = 0x0108;
constexpr uint32_t uint8Type = 0x0208;

// Copies the bytes, because `data` needn't be aligned for `Value`. `index` counts values: index 3
// of `int16_t` reads bytes 6 and 7.
template <class Value>
double get(const void* data, size_t index)
{
    Value value;
    std::memcpy(&value, static_cast<const char*>(data) + index * sizeof value, sizeof value);
    return value;
}

// The type of the argument decides how many bytes are written, so callers convert the value first.
template <class Value>
void put(void* data, size_t index, Value value)
{
    std::memcpy(static_cast<char*>(data) + index * sizeof value, &value, sizeof value);
}

/** Toward zero; what the integer can't hold becomes its nearest value. */
template <class Integer>
Integer truncated(double value)
{
    // NaN fails every comparison below and would reach the cast, which is undefined for it.
    if (std::isnan(value)) return 0;
    // `Integer` must be signed. Its minimum is a power of two and exact as a double, and `-low` is
    // one more than the maximum. The maximum of `int64_t` itself has no exact double.
    const double low = double(std::numeric_limits<Integer>::min());
    if (value <= low) return std::numeric_limits<Integer>::min();
    if (value >= -low) return std::numeric_limits<Integer>::max();
    return Integer(value);
}

}

double getValue(uint32_t dataType, const void* data, size_t index)
{
    switch (dataType) {
    case SdifFloat8: return get<double>(data, index);
    case SdifInt1:
    case SdifChar: return get<int8_t>(data, index);
    case SdifInt2: return get<int16_t>(data, index);
    case SdifInt4: return get<int32_t>(data, index);
    case SdifUInt1: return get<uint8_t>(data, index);
    case SdifUInt2: return get<uint16_t>(data, index);
    case SdifUInt4: return get<uint32_t>(data, index);
    default: return get<float>(data, index);
    }
}

void putValue(uint32_t dataType, void* data, size_t index, double value)
{
    // An integer that is too large for the type is cut to its lower bytes.
    switch (dataType) {
    case SdifFloat8: return put(data, index, value);
    case SdifInt1:
    // 300 becomes 44 here, its lowest byte. Beyond the range of `int32_t` the value is limited
    // first, and then cut.
    case SdifChar: return put(data, index, int8_t(truncated<int32_t>(value)));
    case SdifInt2: return put(data, index, int16_t(truncated<int32_t>(value)));
    // No narrower cast follows, so 3e9 is stored as 2147483647 and not cut.
    case SdifInt4: return put(data, index, truncated<int32_t>(value));
    case SdifUInt1: return put(data, index, uint8_t(truncated<int64_t>(value)));
    case SdifUInt2: return put(data, index, uint16_t(truncated<int64_t>(value)));
    // The step through `int64_t` covers the whole unsigned range, and makes -1 into 4294967295.
    case SdifUInt4: return put(data, index, uint32_t(truncated<int64_t>(value)));
    default: return put(data, index, float(value));
    }
}

}

int SdifDataTypeKnown(uint32_t dataType)
{
    if (sdif::handledType(dataType) == dataType) return 1;
    if (dataType == sdif::int8Type || dataType == sdif::uint8Type) {
        sdif::notice("standard datatypes Int8, UInt8 not yet handled");
    }
    return 0;
}

uint32_t SdifSizeofDataType(uint32_t dataType)
{
    // The low byte of a type is its width: 0x0108 has 8 bytes.
    return dataType & 0xFF;
}

uint32_t SdifPaddingCalculate(size_t bytes)
{
    // Negating an unsigned size wraps around at a multiple of 8, so the remainder is the distance
    // to the next multiple: 13 gives 3, and 16 gives 0.
    return uint32_t(-bytes % 8);
}

uint32_t SdifFPaddingCalculate(FILE*, size_t bytes)
{
    return SdifPaddingCalculate(bytes);
}

uint32_t SdifSizeOfFrameHeader(void)
{
    // What the size field of a frame counts of its header: 24 bytes without the signature and the
    // size field itself.
    return 16;
}

size_t SdifSizeOfMatrix(uint32_t dataType, uint32_t nbRow, uint32_t nbCol)
{
    const size_t data = sdif::dataBytes(SdifSizeofDataType(dataType), nbRow, nbCol);
    // Three rows of five Float4 values have 60 bytes of data and 4 of padding, which makes 80 with
    // the header.
    return 16 + data + SdifPaddingCalculate(data);
}

int SdifFloat8Equ(double a, double b)
{
    // The tolerance is absolute, about 1.2e-7, and doesn't grow with the values.
    return std::fabs(a - b) < 0x1p-23;
}

// Converts numbers between big-endian, as they are in SDIF files, and the order of this machine. This is
// inline because each field of millions of frames goes through it.
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>

namespace sdif {

inline uint16_t swapped(uint16_t value)
{
    return __builtin_bswap16(value);
}
inline uint32_t swapped(uint32_t value)
{
    return __builtin_bswap32(value);
}
inline uint64_t swapped(uint64_t value)
{
    return __builtin_bswap64(value);
}

template <class Value>
void swapAll(char* destination, const char* source, size_t n)
{
    for (size_t i = 0; i < n * sizeof(Value); i += sizeof(Value)) {
        Value value;
        std::memcpy(&value, source + i, sizeof value);
        value = swapped(value);
        std::memcpy(destination + i, &value, sizeof value);
    }
}

/** Converts `n` values of `width` bytes (1, 2, 4, 8) between big-endian and the order of this machine. Source
 *  and destination may be the same. */
inline void swapValues(void* destination, const void* source, uint32_t width, size_t n)
{
    if (n == 0) return; // `source` may be null then
    auto* to = static_cast<char*>(destination);
    const auto* from = static_cast<const char*>(source);
    if (std::endian::native == std::endian::big || width == 1) {
        if (to != from) std::memcpy(to, from, width * n);
    } else if (width == 2) {
        swapAll<uint16_t>(to, from, n);
    } else if (width == 4) {
        swapAll<uint32_t>(to, from, n);
    } else if (width == 8) {
        swapAll<uint64_t>(to, from, n);
    }
}

/** These two read or write one field of a big-endian record in memory, and move the pointer behind it. */
template <class Field>
Field takeField(const char*& from)
{
    Field field;
    swapValues(&field, from, sizeof field, 1);
    from += sizeof field;
    return field;
}

template <class Field>
void putField(char*& to, Field field)
{
    swapValues(to, &field, sizeof field, 1);
    to += sizeof field;
}

}

// Bytes between a handle's stream and memory.

#include "sdif/handle.h"
#include "sdif/reporting.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>

namespace sdif {

namespace {

constexpr size_t blockSize = 4096;

uint16_t swapped(uint16_t value)
{
    return __builtin_bswap16(value);
}
uint32_t swapped(uint32_t value)
{
    return __builtin_bswap32(value);
}
uint64_t swapped(uint64_t value)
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

}

int64_t position(const SdifFile* file)
{
    return file->Stream && file->IsSeekable ? ftello(file->Stream) : 0;
}

size_t readBytes(SdifFile* file, void* destination, size_t bytes)
{
    return std::fread(destination, 1, bytes, file->Stream);
}

size_t writeBytes(SdifFile* file, const void* source, size_t bytes)
{
    const size_t written = std::fwrite(source, 1, bytes, file->Stream);
    if (written != bytes) report(file, SdifErrEndOfFile, "Sdiffwrite %ld", long(position(file)));
    return written;
}

void reportShortRead(SdifFile* file)
{
    report(file, SdifErrEndOfFile, "Sdiffread %ld", long(position(file)));
}

void swapValues(void* destination, const void* source, uint32_t width, size_t n)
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

size_t writeValues(SdifFile* file, const void* source, uint32_t width, size_t n)
{
    if (std::endian::native == std::endian::big || width == 1)
        return writeBytes(file, source, width * n) / width;
    char block[blockSize];
    const size_t perBlock = blockSize / width;
    const auto* from = static_cast<const char*>(source);
    size_t done = 0;
    while (done < n) {
        const size_t count = std::min(perBlock, n - done);
        swapValues(block, from + done * width, width, count);
        const size_t written = writeBytes(file, block, count * width) / width;
        done += written;
        if (written != count) break;
    }
    return done;
}

}

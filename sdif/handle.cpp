// Bytes between a handle's stream and memory.

#include "sdif/handle.h"
#include "sdif/reporting.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

namespace sdif {

namespace {

constexpr size_t blockSize = 4096;

}

int64_t position(const SdifFile* file)
{
    if (!file->Stream || !file->IsSeekable) return 0;
    return ftello(file->Stream) - int64_t(static_cast<const Handle*>(file)->ahead.size());
}

size_t readBytes(SdifFile* file, void* destination, size_t bytes)
{
    std::span<const char>& ahead = static_cast<Handle*>(file)->ahead;
    const size_t known = std::min(bytes, ahead.size());
    auto* to = std::copy_n(ahead.data(), known, static_cast<char*>(destination));
    ahead = ahead.subspan(known);
    return known == bytes ? bytes : known + std::fread(to, 1, bytes - known, file->Stream);
}

std::span<const char> lookAhead(Handle* file, size_t bytes)
{
    if (file->ahead.size() < bytes) {
        char* to = std::ranges::copy(file->ahead, file->aheadBuffer).out;
        to += std::fread(to, 1, size_t(std::end(file->aheadBuffer) - to), file->Stream);
        file->ahead = {file->aheadBuffer, to};
    }
    return file->ahead.first(std::min(bytes, file->ahead.size()));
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

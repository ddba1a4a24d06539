// Both formats have a header of 12 bytes, followed by chunks. A chunk is four letters, a length and that many
// bytes, padded to an even number. WAV and AIFF differ in the byte order and in the names of the chunks.

#include "formats/audio/chunks.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr int fileHeadSize = 12;
constexpr int chunkHeadSize = 8;

/** The header of a chunk; zeros when the file ends before it. */
struct Head
{
    Head(std::FILE* file, int64_t position)
    {
        if (fseeko(file, position, SEEK_SET) == 0)
            isThere = std::fread(bytes, 1, sizeof bytes, file) >= chunkHeadSize;
    }

    std::string_view name() const { return {reinterpret_cast<const char*>(bytes), 4}; }

    int64_t number(int at, int size, bool bigEndian) const
    {
        uint64_t value = 0;
        for (int i = 0; i < size; ++i) value = value << 8 | bytes[bigEndian ? at + i : at + size - 1 - i];
        return int64_t(value & (UINT64_MAX >> 2));
    }

    unsigned char bytes[24] = {};
    bool isThere = false;
};

/** Zeros behind the sound, and samples whose chunk has no length in its header, are no chunks. */
bool isNamed(const Head& chunk)
{
    return std::ranges::all_of(chunk.name(), [](char letter) { return letter >= ' ' && letter <= '~'; });
}

/** Whether a chunk counts more entries than it has room for, or announces an impossible sample width. JUCE
    would guess at such samples, and make up the missing markers and comments. */
bool isImpossible(const Head& chunk, int64_t size)
{
    constexpr int smallestEntry = 7;
    if (chunk.name() == "MARK" || chunk.name() == "COMT")
        return chunk.number(8, 2, true) * smallestEntry > size;
    return chunk.name() == "fmt " && chunk.number(22, 2, false) > 64;
}

/** Whether the chunk of samples has the length 0 although samples follow. Behind a chunk that is really empty
    there is another chunk, or the end of the file. */
bool lacksLength(std::FILE* file, const Head& chunk, int64_t position, int64_t left, bool isAiff)
{
    if (chunk.number(4, 4, isAiff) > 0 || left < 1) return false;
    const Head next(file, position + chunkHeadSize);
    return !next.isThere || !isNamed(next) || next.number(4, 4, isAiff) > left - chunkHeadSize;
}

TavoCorrectedLength correct(int64_t position, int64_t value, bool isAiff)
{
    const auto number = uint32_t(std::min<int64_t>(value, isAiff ? INT32_MAX : UINT32_MAX));
    TavoCorrectedLength corrected{position, {}};
    for (int i = 0; i < 4; ++i) corrected.bytes[isAiff ? 3 - i : i] = char(number >> 8 * i);
    return corrected;
}

}

std::optional<TavoSoundChunks> tavoAudioFile_checkChunks(std::FILE* file, int64_t length)
{
    const Head head(file, 0);
    const bool isAiff = head.name() == "FORM", isLarge = head.name() == "RF64";
    if (!isAiff && !isLarge && head.name() != "RIFF") return std::nullopt;

    TavoSoundChunks found;
    bool hasSamples = false;
    if (head.number(4, 4, isAiff) == 0) found.corrected.push_back(correct(4, length - chunkHeadSize, isAiff));
    int64_t largeSize = 0;           // bytes of samples, when 32 bits are too few for it
    int64_t frameCountPosition = -1; // in an AIFF file
    int64_t position = fileHeadSize;
    for (Head chunk(file, position); chunk.isThere && isNamed(chunk); chunk = Head(file, position)) {
        const int64_t left = length - position - chunkHeadSize;
        int64_t size = chunk.number(4, 4, isAiff);
        if (chunk.name() == "COMM") frameCountPosition = position + 10;
        if (chunk.name() == "ds64") largeSize = chunk.number(16, 8, false);
        if (chunk.name() == (isAiff ? "SSND" : "data")) {
            if (isLarge) size = largeSize;
            if (!isLarge && lacksLength(file, chunk, position, left, isAiff)) {
                size = left + 1; // counts as cut: nobody knows how many samples are missing
                found.corrected.push_back(correct(position + 4, left, isAiff));
                if (isAiff && frameCountPosition > 0)
                    found.corrected.push_back(correct(frameCountPosition, INT32_MAX, true));
            }
            const int64_t skipped = isAiff ? 8 + chunk.number(8, 4, true) : 0;
            found.sampleBytes = std::max<int64_t>(std::min(size, left) - skipped, 0);
            found.isCut = size > left;
            hasSamples = true;
        } else if (size > left || isImpossible(chunk, size)) {
            break;
        }
        position += std::min(chunkHeadSize + size + size % 2, length - position);
    }
    found.usableLength = hasSamples ? position : 0;
    return found;
}

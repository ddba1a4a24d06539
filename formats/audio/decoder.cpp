// JUCE answers a block of samples as a row for each channel. They are rearranged into frames on their way
// into the track, whose memory is touched only then.
//
// JUCE reads samples that are missing from a file as silence, so missing samples are detected here: in WAV
// and AIFF files by the number that is known beforehand; in a FLAC file by its decoder meeting the end of the
// file; in an Ogg file by its pages, which are checked while they are read.

#include "formats/audio/decoder.h"

#include "core/track/frames.h"
#include "formats/audio/chunks.h"
#include "formats/audio/oggPages.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <bit>
#include <filesystem>

/** A buffered input file. It can pretend to be shorter than it is, so that JUCE never sees a damaged part at
    the end. */
class TavoAudioInput : public juce::InputStream
{
public:
    explicit TavoAudioInput(const char* path) : file(std::fopen(path, "rb"))
    {
        std::error_code error;
        const auto size = std::filesystem::file_size(path, error);
        if (!file || error) return;
        std::setvbuf(file, buffer, _IOFBF, sizeof buffer);
        chunks = tavoAudioFile_checkChunks(file, int64_t(size));
        length = chunks ? chunks->usableLength : int64_t(size);
        std::rewind(file);
    }
    ~TavoAudioInput() override
    {
        if (file) std::fclose(file);
    }

    juce::int64 getTotalLength() override { return length; }
    juce::int64 getPosition() override { return position; }

    bool setPosition(juce::int64 wanted) override
    {
        if (wanted != position && fseeko(file, std::clamp<int64_t>(wanted, 0, length), SEEK_SET) != 0)
            return false;
        if (wanted != position && pages) pages->restart();
        position = std::max<int64_t>(wanted, 0);
        return true;
    }

    bool isExhausted() override
    {
        metEnd |= position >= length;
        return position >= length;
    }

    int read(void* destination, int wanted) override
    {
        if (wanted < 1) return 0;
        if (position >= length) {
            // The position moves past the end, because a reader that waits for a last byte of padding would
            // wait for ever.
            position = std::max(position, length + 1);
            return 0;
        }
        const auto count = size_t(std::min<int64_t>(wanted, length - position));
        const size_t got = std::fread(destination, 1, count, file);
        if (chunks) correctLengths(static_cast<char*>(destination), int64_t(got));
        position += int64_t(got);
        if (pages) pages->add(destination, int(got));
        if (got < count) {
            length = position;
            failed = true;
        }
        return int(got);
    }

    /** Whether pages are missing among those that were read. With `toEnd`, also whether the last page of the
        sound is missing. */
    bool lacksPages(bool toEnd)
    {
        if (!pages) return false;
        char rest[1 << 12];
        while (toEnd && read(rest, sizeof rest) > 0) {
        }
        return pages->hasGap || (toEnd && !pages->isEnded);
    }

    std::optional<TavoSoundChunks> chunks;
    std::unique_ptr<TavoOggPages> pages; // only for Ogg files
    bool metEnd = false;
    bool failed = false;

private:
    /** Corrects the lengths of the header among the bytes that were just read. */
    void correctLengths(char* bytes, int64_t count) const
    {
        for (const TavoCorrectedLength& corrected : chunks->corrected)
            for (int i = 0; i < 4; ++i)
                if (const int64_t at = corrected.position + i - position; at >= 0 && at < count)
                    bytes[at] = corrected.bytes[i];
    }

    std::FILE* file;
    int64_t length = 0;
    int64_t position = 0;
    char buffer[1 << 16];
};

namespace {

template <typename Convert>
void toFrames(float* frames, int64_t frameSize, const int* const* channels, int numChannels, int n,
              Convert convert)
{
    if (numChannels == 2 && frameSize == 2) {
        const int *left = channels[0], *right = channels[1];
        for (int64_t i = 0; i < n; ++i) {
            frames[2 * i] = convert(left[i]);
            frames[2 * i + 1] = convert(right[i]);
        }
        return;
    }
    for (int c = 0; c < numChannels; ++c) {
        const int* samples = channels[c];
        for (int i = 0; i < n; ++i) frames[i * frameSize + c] = convert(samples[i]);
    }
}

/** Whether no sound in an Ogg file has fewer channels than the first one. Such a file may be a chain of
    sounds, and JUCE reads as many channels from each as the first one has. */
bool keepsItsChannels(const char* path)
{
    OggVorbis_File file;
    if (ov_fopen(path, &file) != 0) return false;
    bool keeps = true;
    for (int i = 1; i < ov_streams(&file); ++i)
        keeps &= ov_info(&file, i)->channels >= ov_info(&file, 0)->channels;
    ov_clear(&file);
    return keeps;
}

/** How many of a block's frames there are before the silence at its end. */
int withoutSilence(const int* const* channels, int numChannels, int n)
{
    while (n > 0 &&
           std::all_of(channels, channels + numChannels, [=](const int* row) { return row[n - 1] == 0; }))
        --n;
    return n;
}

}

TavoAudioDecoder::TavoAudioDecoder(const char* path)
{
    juce::AudioFormat* format = tavoAudioFile_findFormat(path);
    if (!format) return;
    auto stream = std::make_unique<TavoAudioInput>(path);
    if (stream->getTotalLength() < 1) return;
    const bool isOgg = format->getFormatName().startsWith("Ogg");
    if (isOgg) stream->pages = std::make_unique<TavoOggPages>();
    input = stream.release();
    reader.reset(format->createReaderFor(input, true));
    if (!reader) return;

    length = reader->lengthInSamples;
    channelCount = int(reader->numChannels);
    rate = reader->sampleRate;
    bool isSound = channelCount >= 1 && channelCount <= tavoAudioFile_maxChannels && rate > 0 && length >= 0;
    if (isOgg) {
        isSound = isSound && keepsItsChannels(path);
    } else if (isSound && input->chunks) {
        const unsigned bits = reader->bitsPerSample;
        isSound = bits == 8 || bits == 16 || bits == 24 || bits == 32;
        if (isSound) length = std::min(length, input->chunks->sampleBytes / (numChannels() * bits / 8));
        isCut = input->chunks->isCut;
    }
    if (!isSound) reader.reset();
}

void TavoAudioDecoder::read(TavoIndexRange channels, TavoIndexRange frames, TavoTrack* track)
{
    const int64_t frameSize = tavoTrack_frameSize(track);
    const int width = int(std::min<int64_t>(channels.count, frameSize));
    const bool isFlac = reader->getFormatName().startsWith("FLAC");
    TavoChannelBlock block(numChannels(), std::min(frames.count, tavoAudioFile_blockSize));
    const int* const* chosen = block.channels() + channels.first;

    // Seeking to the first frame may reach the end of an undamaged file, so it is done before the flags for
    // damage are reset.
    if (frames.first > 0) reader->read(block.channels(), numChannels(), frames.first, 1, false);
    input->metEnd = false;
    if (input->pages) input->pages->hasBegun = true;
    int done = 0;
    while (done < frames.count && !damaged) {
        int n = std::min(frames.count - done, tavoAudioFile_blockSize);
        if (!reader->read(block.channels(), numChannels(), int64_t(frames.first) + done, n, false)) n = 0;
        damaged = n == 0 || input->failed || (isFlac && input->metEnd);
        if (damaged) n = withoutSilence(block.channels(), numChannels(), n);
        float* values = track->data + done * frameSize;
        if (reader->usesFloatingPointData)
            toFrames(values, frameSize, chosen, width, n,
                     [](int bits) { return std::bit_cast<float>(bits); });
        else
            toFrames(values, frameSize, chosen, width, n,
                     [](int sample) { return float(sample) * 0x1p-31f; });
        done += n;
    }
    tavoTrack_setSize(track, done);
    const bool toEnd = frames.end() == length;
    damaged |= (isCut && toEnd) || input->lacksPages(toEnd);
}

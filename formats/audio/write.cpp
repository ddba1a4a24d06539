// Writes a track as an audio file. Samples are rounded to 16 bits here, because JUCE would truncate them, and
// a sound that was read from a 16-bit file would change when it is written again. JUCE's writers own their
// stream and complete the file when they are deleted, so only a check of the file itself, afterwards, shows
// whether everything was written.

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "formats/audio/file.h"
#include "formats/audio/markers.h"
#include "formats/audio/metadata.h"
#include "formats/fileRange.h"
#include "maxhelpers/newFile.h"

#include <cmath>
#include <fstream>

namespace {

constexpr int bitsPerSample = 16;

class Output : public juce::OutputStream
{
public:
    explicit Output(std::ofstream& file) : file(file) {}

    void flush() override { file.flush(); }
    bool setPosition(juce::int64 position) override { return file.seekp(position).good(); }
    juce::int64 getPosition() override { return file.tellp(); }
    bool write(const void* bytes, size_t count) override
    {
        return file.write(static_cast<const char*>(bytes), std::streamsize(count)).good();
    }

private:
    std::ofstream& file;
};

/** A sample as a 16-bit value in the upper half of 32 bits. Values that are too loud are clipped, and NaN
    becomes silence. */
int toSample(float value)
{
    const float scaled = value == value ? value * 32768.f : 0.f;
    const float clipped = std::min(std::max(scaled, -32768.f), 32767.f);
    return (int(clipped + 32768.5f) - 32768) * 65536;
}

/** Converts frames that are contiguous in the track's storage. Rows that a frame doesn't use become
    silence. */
void toChannels(int* const* rows, TavoIndexRange channels, const TavoTrack* track, int frame, int n)
{
    const int64_t frameSize = tavoTrack_frameSize(track);
    const float* values = tavoTrack_frameValues(track, frame) + channels.first;
    for (int c = 0; c < channels.count; ++c) {
        int* samples = rows[c];
        const auto convert = [=](auto step) {
            for (int64_t i = 0; i < n; ++i) samples[i] = toSample(values[i * step + c]);
        };
        // A constant for stereo, so that the loop is vectorised.
        frameSize == 2 ? convert(std::integral_constant<int, 2>()) : convert(frameSize);
        for (int i = 0; i < n && track->varRows; ++i)
            if (channels.first + c >= tavoFile_usedRows(track, frame + i) * track->cols) samples[i] = 0;
    }
}

bool writeSamples(juce::AudioFormatWriter& writer, const TavoTrack* track, TavoIndexRange channels,
                  TavoIndexRange frames)
{
    TavoChannelBlock block(channels.count, tavoAudioFile_blockSize);
    for (int done = 0; done < frames.count;) {
        const int frame = frames.first + done;
        const int64_t beforeTurn = tavoTrack_storageFrames(track) - tavoTrack_ringIndex(track, frame);
        const int n = int(std::min<int64_t>({frames.count - done, tavoAudioFile_blockSize, beforeTurn}));
        toChannels(block.channels(), channels, track, frame, n);
        if (!writer.write(const_cast<const int**>(block.channels()), n)) return false;
        done += n;
    }
    return true;
}

/** The track of markers to write; NULL when the options don't ask for markers, or name no track that can have
    some. */
const TavoTrack* findMarkers(const TavoContainer* container, int buffer, const TavoFileOptions& options)
{
    if (!options.writeMarkers) return nullptr;
    const int index = options.markersIndex >= 0 ? options.markersIndex
                                                : tavoContainer_getTrackIndex(container, options.markersName);
    const TavoTrack* markers = tavoContainer_getTrack(container, buffer, index);
    return markers && markers->timeTags ? markers : nullptr;
}

/** The metadata for the file. The cue points are those of the track of markers, if there is one. */
TavoTrackMetadata makeMetadata(const TavoTrack* track, const TavoTrack* markers, TavoIndexRange frames)
{
    TavoTrackMetadata metadata = tavoAudioFile_getMetadata(track);
    if (markers) {
        std::erase_if(metadata.entries,
                      [](const auto& entry) { return tavoAudioFile_isCueKey(entry.first); });
        const bool areAllWithin = tavoAudioFile_writeMarkers(metadata.entries, markers, track);
        metadata.missing = areAllWithin ? TavoFileDone : TavoFileMarkersOutside;
    }
    tavoAudioFile_cutMarkers(metadata.entries, frames, track->size);
    tavoAudioFile_boundCueCounts(metadata.entries);
    return metadata;
}

/** The status of a file that was written: done, or what had to be left out of it. */
TavoFileStatus findMissing(const TavoTrack* track, const TavoFileOptions& options, bool hasMarkers,
                           TavoFileStatus missingMarkers)
{
    if (options.writeMarkers && !hasMarkers) return TavoFileMissingMarkers;
    if (missingMarkers == TavoFileMarkersOutside) return missingMarkers;
    if (track->size > 0 && (track->timeTags || tavoTrack_hasSymbolicExtra(track))) return TavoFileOnlyValues;
    return missingMarkers;
}

/** Whether the header of a WAV or AIFF file can hold this number of channels and this rate. The encoders of
    FLAC and Ogg check their own limits. */
bool fitsHead(int numChannels, double rate, bool isAiff)
{
    const double bytesPerSecond = rate * numChannels * bitsPerSample / 8;
    const double lowestRate = isAiff ? 2 : 1; // JUCE writes an AIFF file of 1 Hz, but doesn't read it
    return numChannels <= tavoAudioFile_maxChannels && rate >= lowestRate && bytesPerSecond <= INT32_MAX;
}

/** Gives a JUCE writer another number of channels than it was made for. JUCE's WAV writer has names only for
    a limited number of channels. But with more than 8 channels no name is written, and the header is written
    again at the end, so a writer that was made for fewer channels can be told the true number. */
struct WideWriter : juce::AudioFormatWriter
{
    static constexpr int mostNamed = 128;
    static void setChannels(juce::AudioFormatWriter& writer, int count)
    {
        writer.*& WideWriter::numChannels = unsigned(count);
    }
};

/** A writer for the file, or NULL when the format doesn't allow this number of channels or this rate. */
std::unique_ptr<juce::AudioFormatWriter> makeWriter(juce::AudioFormat& format, std::ofstream& file,
                                                    double rate, int numChannels,
                                                    const TavoMetadata& metadata)
{
    auto output = std::make_unique<Output>(file);
    juce::StringPairArray entries;
    entries.addUnorderedMap(metadata);
    const bool isWav = format.getFormatName().startsWith("WAV");
    const int announced = isWav ? std::min(numChannels, WideWriter::mostNamed) : numChannels;
    std::unique_ptr<juce::AudioFormatWriter> writer(
        format.createWriterFor(output.get(), rate, unsigned(announced), bitsPerSample, entries, 0));
    if (!writer) return nullptr;
    output.release(); // the writer owns the stream now
    WideWriter::setChannels(*writer, numChannels);
    return writer;
}

/** Appends a chunk to a complete AIFF file, and corrects the length in the file's header. */
void appendChunk(std::ofstream& file, const juce::MemoryBlock& chunk)
{
    if (chunk.isEmpty()) return;
    Output output(file);
    file.seekp(0, std::ios::end);
    output << chunk;
    const juce::int64 length = output.getPosition();
    output.setPosition(4);
    output.writeIntBigEndian(int(length - 8));
}

}

int tavoAudioFile_write(const TavoContainer* container, int buffer, int trackIndex, const char* path,
                        const TavoFileOptions& options)
{
    const TavoTrack* track = nullptr;
    if (const TavoFileStatus status = tavoFile_chooseTrack(container, buffer, trackIndex, &track))
        return status;
    juce::AudioFormat* format = tavoAudioFile_findFormat(path);
    if (!format) return TavoFileInvalidFormat;
    const auto channels =
        TavoIndexRange::part(options.startChannel, options.numChannels, int(tavoTrack_frameSize(track)));
    const auto frames = TavoIndexRange::part(options.startFrame, options.numFrames, track->size);
    if (channels.count < 1 || (frames.count < 1 && track->size > 0)) return TavoFileNoContent;
    const bool isAiff = format->getFormatName().startsWith("AIFF");
    const bool holdsMarkers = isAiff || format->getFormatName().startsWith("WAV");
    const double rate = std::round(track->sampleRate); // JUCE would cut the fraction off
    if (!fitsHead(channels.count, rate, isAiff)) return TavoFileReadWrite;

    TavoNewFile newFile(path);
    std::ofstream file(newFile.path(), std::ios::binary);
    if (!file.is_open()) return TavoFileCannotOpen;
    const TavoTrack* markers = findMarkers(container, track->bufferIndex, options);
    TavoTrackMetadata metadata = makeMetadata(track, markers, frames);
    const juce::MemoryBlock lastChunk =
        isAiff ? tavoAudioFile_takeAiffMarkers(metadata.entries) : juce::MemoryBlock();
    auto writer = makeWriter(*format, file, rate, channels.count, metadata.entries);
    if (!writer) return TavoFileReadWrite;
    const bool isWritten = writeSamples(*writer, track, channels, frames);
    writer.reset();
    appendChunk(file, lastChunk);
    file.close();
    if (!isWritten || !file.good() || !newFile.takePlace()) return TavoFileReadWrite;
    return findMissing(track, options, markers && holdsMarkers, metadata.missing);
}

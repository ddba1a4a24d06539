// What reading and writing audio share: JUCE's formats, and the metadata that travels with the samples.
#pragma once

#include <juce_audio_formats/juce_audio_formats.h>

#include <unordered_map>

/** More channels than this are refused: with very many, JUCE's readers hang. */
constexpr int tavoAudioFile_maxChannels = 1024;
/** Frames that go through a codec at a time: few enough to stay in the processor's cache. */
constexpr int tavoAudioFile_blockSize = 4096;

/** The format that belongs to the path's extension, or NULL. Formats keep no state, so any thread may use
    them. */
juce::AudioFormat* tavoAudioFile_findFormat(const char* path);

/** A block of samples as codecs want it: a row of 32-bit values for each channel. */
class TavoChannelBlock
{
public:
    explicit TavoChannelBlock(int numChannels, int numFrames)
        : samples(size_t(numChannels) * size_t(numFrames)), rows(size_t(numChannels) + 1, nullptr)
    {
        for (int c = 0; c < numChannels; ++c) rows[c] = samples.data() + size_t(c) * numFrames;
    }

    /** Pointers to the rows of the channels, followed by NULL. */
    int** channels() { return rows.data(); }

private:
    std::vector<int> samples;
    std::vector<int*> rows;
};

/** A hash map, because JUCE's own StringPairArray searches through all keys at every look-up. */
using TavoMetadata = std::unordered_map<juce::String, juce::String>;

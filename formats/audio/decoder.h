// An open audio file, whose samples go into the frames of a track.
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileRange.h"

class TavoAudioInput;

class TavoAudioDecoder
{
public:
    explicit TavoAudioDecoder(const char* path);

    /** Whether it is an audio file that can be read. The rest is only for those that are. */
    bool isOpen() const { return reader != nullptr; }

    int numChannels() const { return channelCount; }
    /** As far as it is known before reading, only those that are really there. */
    int64_t numFrames() const { return length; }
    double sampleRate() const { return rate; }
    const juce::StringPairArray& metadata() const { return reader->metadataValues; }

    /** Fills an empty track that has room for the frames. Each takes as many channels as it has values. */
    void read(TavoIndexRange channels, TavoIndexRange frames, TavoTrack* track);

    /** Whether frames that were asked for are missing from the file. */
    bool isDamaged() const { return damaged; }

private:
    std::unique_ptr<juce::AudioFormatReader> reader;
    TavoAudioInput* input = nullptr; // the reader's
    // As at the opening: a damaged FLAC file can tell its reader otherwise later.
    int channelCount = 0;
    double rate = 0.0;
    int64_t length = 0;
    bool isCut = false;
    bool damaged = false;
};

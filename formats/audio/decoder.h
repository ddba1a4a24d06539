// Reads an open audio file into the frames of a track.
#pragma once

#include "formats/audio/codecs.h"
#include "formats/fileRange.h"

class TavoAudioInput;

class TavoAudioDecoder
{
public:
    explicit TavoAudioDecoder(const char* path);

    /** Whether the file is an audio file that can be read. Only then may the functions below be called. */
    bool isOpen() const { return reader != nullptr; }

    int numChannels() const { return channelCount; }
    /** The number of frames that are really in the file, as far as this is known before reading. */
    int64_t numFrames() const { return length; }
    double sampleRate() const { return rate; }
    const juce::StringPairArray& metadata() const { return reader->metadataValues; }

    /** Reads the chosen channels and frames into an empty track that has room for the frames. Channels beyond
        the width of the track's frames are left out. */
    void read(TavoIndexRange channels, TavoIndexRange frames, TavoTrack* track);

    /** Whether frames that were asked for are missing from the file. */
    bool isDamaged() const { return damaged; }
    /** Whether the file has only the header of its sound yet, and none of the frames that it announces. */
    bool lacksAllFrames() const { return isCut && length < 1; }

private:
    std::unique_ptr<juce::AudioFormatReader> reader;
    TavoAudioInput* input = nullptr; // owned by `reader`
    // These values are kept from the moment of opening, because the reader of a damaged FLAC file may change
    // its own later.
    int channelCount = 0;
    double rate = 0.0;
    int64_t length = 0;
    bool isCut = false;
    bool damaged = false;
};

// Finds out how much of a WAV or AIFF file is undamaged. Both formats consist of chunks that announce their
// lengths.
//
// JUCE's readers trust these lengths: they allocate as much memory as is announced, wait for ever for bytes
// that aren't there, and read missing samples as silence. So they are only shown the part of the file that is
// found good here. A program that ended while it recorded leaves lengths of 0 in the header. JUCE gets
// corrected lengths in their place.
#pragma once

#include <array>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <vector>

/** A length in the header that JUCE gets to see in place of the one in the file. */
struct TavoCorrectedLength
{
    int64_t position;
    std::array<char, 4> bytes;
};

struct TavoSoundChunks
{
    int64_t usableLength = 0; // bytes before the first damaged chunk
    int64_t sampleBytes = 0;  // bytes of samples that are really in the file
    bool isCut = false;       // the file announces more samples than it holds, or none
    std::vector<TavoCorrectedLength> corrected = {};
};

/** No value for a file of another format. When there are no usable samples, `usableLength` is 0. */
std::optional<TavoSoundChunks> tavoAudioFile_checkChunks(std::FILE* file, int64_t length);

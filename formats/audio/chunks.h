// A first look at a file made of chunks, as WAV and AIFF files are.
//
// JUCE's readers believe the lengths that chunks announce: they ask for that much memory, wait for ever for
// bytes that aren't there, and make silence of missing samples. This finds out how much of a file they may see.
#pragma once

#include <cstdint>
#include <cstdio>
#include <optional>

struct TavoSoundChunks
{
    int64_t usableLength = 0; // up to the first chunk that is damaged
    int64_t sampleBytes = 0;  // as many as are really there
    bool isCut = false;       // more were announced
};

/** Nothing for a file of another kind. Without samples that can be used, the usable length is 0. */
std::optional<TavoSoundChunks> tavoAudioFile_checkChunks(std::FILE* file, int64_t length);

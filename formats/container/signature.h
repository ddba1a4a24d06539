// The signatures and stream ids by which the frames in a container file belong to its tracks.
#pragma once

#include "sdif/sdif.h"

#include <utility>

/** Signatures have three digits for the track index. */
constexpr int tavoContainerFile_maxTracks = 1000;
constexpr uint32_t tavoContainerFile_streamsPerBuffer = 10000;
/** Stream ids have 32 bits, and the highest have a meaning of their own. */
constexpr int tavoContainerFile_maxBuffers = int(UINT32_MAX / tavoContainerFile_streamsPerBuffer);

/** "M000" to "M999". */
constexpr SdifSignature tavoContainerFile_signature(int trackIndex)
{
    const auto digit = [=](int power) { return SdifSignature('0' + trackIndex / power % 10); };
    return SdifSignature('M') << 24 | digit(100) << 16 | digit(10) << 8 | digit(1);
}

constexpr uint32_t tavoContainerFile_streamId(int buffer, int trackIndex)
{
    return uint32_t(buffer) * tavoContainerFile_streamsPerBuffer + uint32_t(trackIndex);
}

/** Buffer and track index of a stream. */
constexpr std::pair<uint32_t, uint32_t> tavoContainerFile_placeOf(uint32_t streamId)
{
    return {streamId / tavoContainerFile_streamsPerBuffer, streamId % tavoContainerFile_maxTracks};
}

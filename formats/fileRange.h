// Which buffers and track indices of a container a writer takes: an index below 0 means all, one too large
// the last.
#pragma once

#include "core/container/record.h"

#include <algorithm>

struct TavoIndexRange
{
    int first = 0;
    int count = 0;

    static TavoIndexRange of(int index, int count)
    {
        if (index < 0 || count < 1) return {0, count};
        return {std::min(index, count - 1), 1};
    }
};

struct TavoFileRange
{
    TavoFileRange(const TavoContainer* container, int buffer, int trackIndex)
        : buffers(TavoIndexRange::of(buffer, container->numBuffers)),
          tracks(TavoIndexRange::of(trackIndex, container->numTracks))
    {}

    TavoIndexRange buffers;
    TavoIndexRange tracks;
};

// A track's layout as one value, to be compared, edited and made into a track.
//
// The layout is everything that is fixed for a track's life: to change it, a converted copy is made.
#pragma once

#include "core/track/copies.h"

#include <algorithm>

/** The capacity of a new track when none is given, in frames. */
constexpr int TavoDefaultCapacity = 256;

struct TavoTrackLayout
{
    int capacity = 0;
    int rows = 1;
    int cols = 1;
    int extraType = TavoExtraNone;
    bool timeTags = false;
    bool varRows = false;
    int ringTail = -1;

    static TavoTrackLayout of(const TavoTrack* track)
    {
        return {.capacity = track->capacity,
                .rows = track->rows,
                .cols = track->cols,
                .extraType = track->extraType,
                .timeTags = track->timeTags != nullptr,
                .varRows = track->varRows != nullptr,
                .ringTail = track->ringTail};
    }
    /** The layout for a copy of a track to which more frames can be added. */
    static TavoTrackLayout withRoom(const TavoTrack* copied)
    {
        TavoTrackLayout layout = of(copied);
        layout.capacity = std::max(copied->size, TavoDefaultCapacity);
        return layout;
    }
    bool operator==(const TavoTrackLayout&) const = default;
};

inline TavoTrack* tavoTrack_newConverted(const TavoTrack* source, const TavoTrackLayout& to)
{
    return tavoTrack_newConverted(source, to.capacity, to.rows, to.cols, to.extraType, to.timeTags,
                                  to.varRows, to.ringTail);
}

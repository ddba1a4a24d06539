// Where frames at a steady rate lie in the domain, for every view that places them by `getFrameScale`.
#pragma once

#include "editors/framework/editor/editor.h"

/**
    Up to the time of a frame. The domain begins at 0 also when the first frame comes later, and moves on with a
    ring. It is never empty.
*/
inline ValueRange getSampledDomain(const WexaEditor& view, WexaData track, int lastFrame)
{
    const EditorDomain& domain = view.domain;
    const double moved = view.getRingTimeOffset(track);
    const double start = std::min(domain.offset, 0.0), end = lastFrame * domain.scale + domain.offset;
    return {moved + start, moved + (end > start ? end : start + 1)};
}

/** The numbers of the frames between which some times lie. */
inline ValueRange getFramesAround(const EditorDomain& domain, ValueRange times)
{
    constexpr double roundingError = 1e-7; // a frame's own time must give that frame
    const auto frameAt = [&](double time) { return (time - domain.offset) / oneIfZero(domain.scale); };
    return between(saturatedInt(std::floor(frameAt(times.lower) + roundingError)),
                   saturatedInt(std::ceil(frameAt(times.upper) - roundingError)));
}

/** The frames that a list of indices stands for: its first pair, or from its first to its last. */
inline std::optional<ValueRange> getSpanOf(const Indices& indices, bool asRanges)
{
    if (indices.size() < (asRanges ? 2 : 1)) return std::nullopt;
    return between(indices[0], asRanges ? indices[1] : indices.back());
}

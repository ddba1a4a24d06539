// Where the frames of a track lie in the domain. Those at a steady rate are placed by `getFrameScale`, those with
// time tags at their times.
#pragma once

#include "editors/framework/editor/editor.h"

/**
    The domain of a track up to the time of its frame number `lastFrame`. It begins at 0, or at the first
    frame if that comes earlier; in a ring that has wrapped, it begins later. It is never empty.
*/
inline ValueRange getSampledDomain(const WexaEditor& view, WexaData track, int lastFrame)
{
    const double origin = view.getFrameOrigin(track);
    const double end = lastFrame * view.getInterface()->getSampleTiming(track).period + origin;
    const double start = std::min(origin, view.getRingTimeOffset(track));
    return {start, end > start ? end : start + 1};
}

/**
    Where the domain of a track with time tags begins: at 0, or at the first frame if that comes earlier; in a ring
    that has wrapped, later.
*/
inline double getStartOfTimes(const FrameData& frames)
{
    if (frames.timeOffset > 0 || frames.numFrames < 1) return frames.timeOffset;
    const double first = frames.time(0);
    return isFiniteValue(first) ? std::min(first, 0.0) : 0;
}

/** The times of two frames of the view's own track. */
inline ValueRange getTimesOf(const WexaEditor& view, ValueRange frames)
{
    const double origin = view.getFrameOrigin(view.data);
    return {frames.lower * view.domain.scale + origin, frames.upper * view.domain.scale + origin};
}

/** The frame at or before the first time, and the frame at or behind the second. */
inline ValueRange getFramesAround(const WexaEditor& view, ValueRange times)
{
    constexpr double roundingError = 1e-7; // a frame's own time must give that frame
    const double origin = view.getFrameOrigin(view.data);
    const auto frameAt = [&](double time) { return (time - origin) / oneIfZero(view.domain.scale); };
    return between(saturatedInt(std::floor(frameAt(times.lower) + roundingError)),
                   saturatedInt(std::ceil(frameAt(times.upper) - roundingError)));
}

/** The frames that a list of indices stands for: its first pair, or from its first to its last. */
inline std::optional<ValueRange> getSpanOf(const Indices& indices, bool asRanges)
{
    if (indices.size() < (asRanges ? 2 : 1)) return std::nullopt;
    return between(indices[0], asRanges ? indices[1] : indices.back());
}

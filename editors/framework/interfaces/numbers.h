// The small value types in which views, their container and the box speak to each other.
//
// A view has three numbers that are easily mixed up: the track slot that it shows, its place in the list of
// views, and the number by which messages name it. Each is a type of its own, so that none passes for
// another.
#pragma once

#include <algorithm>
#include <cmath>
#include <compare>
#include <limits>

/** A stretch of times or values. */
template <typename T>
struct Interval
{
    T lower{};
    T upper{};

    constexpr T extent() const { return upper - lower; }
    constexpr bool contains(T x) const { return lower <= x && x <= upper; }
    /** Unlike std::clamp, safe when the ends are the wrong way round. */
    constexpr T clamp(T x) const { return std::max(lower, std::min(x, upper)); }
    constexpr Interval joined(Interval other) const
    {
        return {std::min(lower, other.lower), std::max(upper, other.upper)};
    }
    bool operator==(const Interval&) const = default;
};

using ValueRange = Interval<double>;

/** Zero lies between the ends, and on neither. */
constexpr bool hasZeroInside(ValueRange values)
{
    return values.lower < 0 && values.upper > 0;
}

/** Only what is finite as a 32-bit float is drawn, or taken into a range. */
inline bool isFiniteValue(double number)
{
    return std::abs(number) <= std::numeric_limits<float>::max();
}

/** Frames that follow each other, counted from the oldest. */
struct FrameRange
{
    int first = 0;
    int count = 0;

    constexpr int end() const { return first + count; }
    /** The range from the first frame of either to the last frame of either; an empty range adds nothing. */
    constexpr FrameRange joined(FrameRange other) const
    {
        if (count < 1 || other.count < 1) return count < 1 ? other : *this;
        const int from = std::min(first, other.first);
        return {from, std::max(end(), other.end()) - from};
    }
    bool operator==(const FrameRange&) const = default;
};

/** An index that counts from 0; -1 stands for none or for all, as the operation says. */
template <typename Kind>
struct IndexOf
{
    constexpr IndexOf() = default;
    constexpr explicit IndexOf(int index) : value(index) {}
    auto operator<=>(const IndexOf&) const = default;

    int value = -1;
};

using TrackSlot = IndexOf<struct TrackSlotKind>; // a track index of the container
using ViewIndex = IndexOf<struct ViewIndexKind>; // a place in the editor container's list of views

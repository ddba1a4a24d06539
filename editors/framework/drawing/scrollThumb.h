// The arithmetic of a scroll bar: where the thumb lies for a shown part of some range, and what dragging it shows.
#pragma once

#include "editors/framework/drawing/axes.h"

class ScrollThumb
{
public:
    /** For a bar of this size, with a button of `buttonLength` at each end. */
    ScrollThumb(ValueRange limits, ValueRange shown, int length, int thickness, int buttonLength = 0)
        : limits(limits), shownSize(std::clamp(shown.extent(), 0., std::max(limits.extent(), 0.)))
    {
        shownStart = clampStart(shown.lower);
        const int leastSize = 2 * std::min(length, thickness);
        trackLength = length < leastSize + leastTravel ? 0 : length - 2 * buttonLength;
        if (trackLength <= leastSize) return;
        size = limits.extent() > 0 ? saturatedInt(shownSize * trackLength / limits.extent()) : trackLength;
        size = std::clamp(size, leastSize, trackLength);
        start = buttonLength + saturatedInt((shownStart - limits.lower) / oneIfZero(unitsPerPixel()));
    }

    /** How far the shown part moves with one pixel of the thumb. */
    double unitsPerPixel() const { return (limits.extent() - shownSize) / oneIfZero(trackLength - size); }
    /** The nearest start with which the shown part stays within the limits. */
    double clampStart(double wanted) const
    {
        return ValueRange{limits.lower, limits.upper - shownSize}.clamp(wanted);
    }
    bool canBeDragged() const { return size > 0 && size < trackLength; }
    /** -1 before the thumb, 1 behind it, 0 on it. */
    int sideOf(int pixel) const { return pixel < start ? -1 : pixel >= start + size; }

    /** The steps that a turn of the wheel scrolls towards the start: one at least, unless it stood still. */
    static double wheelSteps(float delta)
    {
        return delta == 0 ? 0 : std::copysign(std::max(10. * std::abs(delta), 1.), delta);
    }

    ValueRange limits;
    double shownSize;
    double shownStart;
    int trackLength; // 0 in a bar that is too short for one
    int start = 0;   // the thumb's pixels; it has none where there is no room
    int size = 0;

private:
    static constexpr int leastTravel = 32;
};

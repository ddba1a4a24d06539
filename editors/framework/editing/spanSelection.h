// A selected stretch of the domain, and the rubber band that makes it.
//
// While the mouse is down one end of the stretch is fixed and the other follows the pointer, so the two
// change places by themselves when the pointer passes the fixed one. The unit is the owner's: frames or
// times.
#pragma once

#include "editors/framework/drawing/axes.h"

#include <optional>

struct SpanSelection
{
    ValueRange span{-1, -1};      // nothing is selected while the ends are equal
    std::optional<double> anchor; // where the user clicked without selecting anything

    bool isEmpty() const { return span.lower == span.upper; }
    void clear() { span = {-1, -1}; }

    /** Starts anew, or with `extend` takes the nearer end of what is selected; of two as near, the upper. */
    void press(double at, bool extend)
    {
        anchor = extend && isEmpty() ? std::nullopt : std::optional(at);
        if (!extend || isEmpty())
            fixedEnd = at;
        else
            fixedEnd = span.upper - at > at - span.lower ? span.upper : span.lower;
        span = between(fixedEnd, at);
    }

    void dragTo(double at)
    {
        span = between(fixedEnd, at);
        anchor.reset();
    }

    /**
        From a list of indices: its first pair, or its first and last. A list that is too short changes
        nothing.
    */
    void setFromIndices(const std::vector<int>& indices, bool asRanges)
    {
        if (indices.size() >= (asRanges ? 2 : 1))
            span = between(indices[0], asRanges ? indices[1] : indices.back());
    }

private:
    double fixedEnd = -1;
};

// The frames of a track or a buffer~ as they lie in memory, for views that read very many of them.
//
// Frames are counted from the oldest one. In a ring that has wrapped, the oldest lies at `head` and the
// others follow it around the storage, so a range of frames is one run of memory or two. The functions here
// take care of that. The record is a snapshot: it holds between a table's `getSampleData` and
// `releaseSampleData` (see `FrameAccess`), and no longer.
#pragma once

#include "editors/framework/interfaces/numbers.h"

#include <cstddef>

struct FrameData
{
    const float* values = nullptr;    // frame after frame, row after row; null without matrix data
    const double* timeTags = nullptr; // ms; null for frames at a steady rate
    const int* rowCounts = nullptr;   // null when every frame uses all rows
    int numFrames = 0;
    int rows = 0; // a buffer~ has one row and a column a channel
    int cols = 0;
    int head = 0;          // 0 unless a ring has wrapped
    int storageFrames = 0; // at least `numFrames`
    double timeOffset = 0; // ms by which a wrapped ring has moved on

    /** Floats a frame. */
    int stride() const { return rows * cols; }
    bool has(int frame) const { return 0 <= frame && frame < numFrames; }
    bool hasColumn(int column) const { return values && 0 <= column && column < cols; }
    FrameRange all() const { return {0, numFrames}; }

    /** The part of a range that exists. */
    FrameRange clip(FrameRange range) const
    {
        const auto end = std::min<long long>(0LL + range.first + range.count, numFrames);
        const int first = std::clamp(range.first, 0, numFrames);
        return {first, int(std::max(end - first, 0LL))};
    }

    // Single frames. They must exist, and so must the array that is asked.

    /** Where a frame lies in storage. */
    int place(int frame) const
    {
        return frame < storageFrames - head ? head + frame : frame - (storageFrames - head);
    }
    const float* frame(int frame) const { return values + std::ptrdiff_t(place(frame)) * stride(); }
    /** Elements are counted row by row. */
    float value(int frame, int element) const { return this->frame(frame)[element]; }
    double time(int frame) const { return timeTags[place(frame)]; }
    int numRows(int frame) const { return rowCounts ? std::min(rowCounts[place(frame)], rows) : rows; }

    // Searches among time tags, by bisection. They answer `numFrames` when there is no such frame.

    int firstAtOrAfter(double t) const
    {
        return firstThatIsNot([&](int i) { return time(i) < t; });
    }
    int firstAfter(double t) const
    {
        return firstThatIsNot([&](int i) { return time(i) <= t; });
    }

    /** Calls `visit(FrameRange run)` for the one or two parts of a range that lie side by side in memory. */
    template <typename Visit>
    void forEachRun(FrameRange range, Visit&& visit) const
    {
        range = clip(range);
        const int turn = std::clamp(storageFrames - head, range.first, range.end());
        if (turn > range.first) visit(FrameRange{range.first, turn - range.first});
        if (turn < range.end()) visit(FrameRange{turn, range.end() - turn});
    }

private:
    template <typename Test>
    int firstThatIsNot(Test test) const
    {
        int first = 0;
        for (int end = numFrames; first < end;) {
            const int middle = first + (end - first) / 2;
            if (test(middle))
                first = middle + 1;
            else
                end = middle;
        }
        return first;
    }
};

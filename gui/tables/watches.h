// Watches tell a view's caches which frames of a track or a buffer~ have changed. Grips tell whether an
// element that the user holds with the mouse has moved in its track. Followers find selected frames again
// after other frames were inserted or removed.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

std::unique_ptr<ChangeWatch> itavo_watchTrack(WexaData data);
std::unique_ptr<ChangeWatch> itavo_watchBuffer(WexaData data);
std::unique_ptr<ElementGrip> itavo_holdFrame(WexaData data, int frame);
std::unique_ptr<FrameFollower> itavo_followFrames(WexaData data);

/** A grip for a row that isn't a frame. `subjectOf(data, row)` tells what the row stands for; the row counts
    as moved when this changes. */
template <auto subjectOf>
std::unique_ptr<ElementGrip> itavo_holdRow(WexaData data, int row)
{
    struct RowGrip final : ElementGrip
    {
        RowGrip(WexaData data, int row) : data(data), row(row), subject(subjectOf(data, row)) {}
        bool isInPlace() const override { return subjectOf(data, row) == subject; }

        const WexaData data;
        const int row;
        const decltype(subjectOf(data, row)) subject;
    };
    return std::make_unique<RowGrip>(data, row);
}

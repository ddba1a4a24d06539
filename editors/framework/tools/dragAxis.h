// A drag that does one thing along the domain and another across it: which of the two it is, and how far it went.
#pragma once

#include "editors/framework/drawing/axes.h"

#include <optional>

class DragAxis
{
public:
    enum class Choice
    {
        once,     // by the first event whose two distances differ
        switching // by the first event, and anew by every brisk move the other way
    };

    explicit DragAxis(Choice choice) : choice(choice) {}

    void reset() { *this = DragAxis(choice); }
    bool isDecided() const { return across.has_value(); }
    bool isAcross() const { return across.value_or(false); }

    /** Takes the distance from the press, and answers with the pixels gone on the drag's axis since the last call. */
    int step(AxisPoint distance)
    {
        const AxisPoint move = distance - std::exchange(last, distance);
        const double along = std::abs(move.along), over = std::abs(move.across);
        if (choice == Choice::once) {
            if (!across && std::abs(distance.along) != std::abs(distance.across))
                across = std::abs(distance.across) > std::abs(distance.along);
        } else if (!across || (along != over && std::max(along, over) > briskMove)) {
            across = over >= along;
        }
        return saturatedInt(isAcross() ? move.across : move.along);
    }

private:
    static constexpr double briskMove = 5; // pixels in one event

    Choice choice;
    std::optional<bool> across;
    AxisPoint last;
};

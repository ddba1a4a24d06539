// A stretch of the domain that is selected with the mouse, in times or in frames as the view likes.
//
// A press starts a new stretch, or with shift grabs the nearer end of the one there is. The grabbed end
// follows the pointer, and the ends change roles when it passes the other.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <functional>
#include <limits>
#include <optional>

class RubberBand
{
public:
    ValueRange range;             // empty when its ends are equal
    std::optional<double> anchor; // the place of a click that made no range
    /**
        Keeps one end of a new stretch where it was pressed, also when a fast pointer jumps past that place.
    */
    bool holdsPress = false;

    bool isEmpty() const { return range.lower == range.upper; }
    /** The selection as views answer it: the range of the selected elements, or else of the last press. */
    SelectionRecord getRecord(bool hasElements) const;

    void press(double position, bool shift);
    /** What a press with shift does. Unlike `press`, this also extends a stretch whose ends are equal. */
    void grabNearerEnd(double position);
    /**
        `pressPixel` and `distance` are along the domain; `positionAt(pixel)` converts. An end that is pulled
        outwards stays within `limits`.
    */
    void drag(int pressPixel, int distance, const std::function<double(double)>& positionAt,
              ValueRange limits = {-unlimited, unlimited});

private:
    static constexpr double unlimited = std::numeric_limits<double>::infinity();

    // Which end is grabbed, and which way it last went.
    enum class Edge
    {
        startRising,
        startFalling,
        endRising,
        endFalling,
        none
    };

    void rise(bool behindPress, double pointer);
    void fall(bool behindPress, double pointer);

    Edge edge = Edge::none;
    bool extending = false;
    int lastDistance = 0;
};

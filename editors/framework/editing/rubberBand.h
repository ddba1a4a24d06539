// A stretch of the domain that is selected with the mouse, in times or in frames as the view likes.
//
// A press starts a new stretch, or with shift grabs the nearer end of the one there is. The other end stays in its
// place while the pointer moves, also past it.
#pragma once

#include "editors/framework/interfaces/kinds.h"

#include <functional>
#include <limits>
#include <optional>
#include <span>

class RubberBand
{
public:
    ValueRange range;             // empty when its ends are equal
    std::optional<double> anchor; // the place of a click that made no range

    bool isEmpty() const { return range.lower == range.upper; }
    /** The selection as views answer it: the range of the selected elements, or else of the last press. */
    SelectionRecord getRecord(bool hasElements) const;

    void press(double position, bool shift);
    /** What a press with shift does. Unlike `press`, this also extends a stretch whose ends are equal. */
    void grabNearerEnd(double position);
    /** Moves the grabbed end to the pointer, but not beyond the limits. A new stretch lies within them as a whole. */
    void drag(double pointer, ValueRange limits = {-unlimited, unlimited});
    /** Keeps the stretch on its samples when others were inserted or removed. `find` replaces each place by
        the one where it is now. */
    void follow(const std::function<void(std::span<double> places)>& find);

private:
    static constexpr double unlimited = std::numeric_limits<double>::infinity();

    double fixedEnd = 0;
    bool extending = false; // an older stretch, whose fixed end may lie outside the limits
};

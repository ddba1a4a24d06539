// Which end of the rubber band stays where it is, and which one follows the pointer.

#include "editors/framework/editing/rubberBand.h"

#include "editors/framework/drawing/axes.h"

#include <array>
#include <cmath>

SelectionRecord RubberBand::getRecord(bool hasElements) const
{
    if (hasElements || !isEmpty()) return {range, {}};
    return {{anchor.value_or(0), anchor.value_or(0)}, {}};
}

void RubberBand::press(double position, bool shift)
{
    if (shift && !isEmpty()) return grabNearerEnd(position);
    extending = false;
    anchor = position;
    range = {position, position};
    fixedEnd = position;
}

void RubberBand::grabNearerEnd(double position)
{
    extending = true;
    anchor = position;
    const bool grabsStart = range.upper - position > position - range.lower;
    fixedEnd = grabsStart ? range.upper : range.lower;
    (grabsStart ? range.lower : range.upper) = position;
}

void RubberBand::follow(const std::function<void(std::span<double>)>& find)
{
    // The upper end follows the last selected sample, so samples that are inserted right behind it aren't
    // selected.
    const double toLast = isEmpty() ? 0 : 0.5;
    std::array places{range.lower, range.upper - toLast, anchor.value_or(-1), fixedEnd};
    find(places);
    range = {places[0], std::floor(places[1] + toLast)};
    if (anchor) anchor = places[2];
    fixedEnd = places[3];
}

void RubberBand::drag(double pointer, ValueRange limits)
{
    anchor.reset();
    range = between(extending ? fixedEnd : limits.clamp(fixedEnd), limits.clamp(pointer));
    if (isEmpty()) anchor = range.lower; // a place for a paste, as after a click
}

// Which end of the rubber band stays where it is, and which one follows the pointer.

#include "editors/framework/editing/rubberBand.h"

#include "editors/framework/drawing/axes.h"

SelectionRecord RubberBand::getRecord(bool hasElements) const
{
    if (hasElements || !isEmpty()) return {range, {}};
    return {{anchor.value_or(0), anchor.value_or(0)}, {}};
}

void RubberBand::press(double position, bool shift)
{
    if (shift && !isEmpty()) return grabNearerEnd(position);
    extending = false;
    anchor = shift ? std::nullopt : std::optional(position);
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

void RubberBand::drag(double pointer, ValueRange limits)
{
    anchor.reset();
    range = between(extending ? fixedEnd : limits.clamp(fixedEnd), limits.clamp(pointer));
}

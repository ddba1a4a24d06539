// Which end of the rubber band follows the pointer, and how the two ends change roles.

#include "editors/framework/editing/rubberBand.h"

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
    lastDistance = 0;
    anchor = shift ? std::nullopt : std::optional(position);
    range = {position, position};
    edge = shift ? Edge::startRising : Edge::endRising;
}

void RubberBand::grabNearerEnd(double position)
{
    extending = true;
    lastDistance = 0;
    anchor = position;
    const bool nearerToStart = std::trunc(range.upper - position) > std::trunc(position - range.lower);
    const bool start = position < range.lower || (position <= range.upper && nearerToStart);
    (start ? range.lower : range.upper) = position;
    edge = start ? Edge::startRising : Edge::endRising;
}

void RubberBand::drag(int pressPixel, int distance, const std::function<double(double)>& positionAt,
                      ValueRange limits)
{
    const bool rising = distance > 0 ? distance >= lastDistance : distance < 0 && distance > lastDistance;
    lastDistance = distance;
    anchor.reset();

    const bool behindPress = distance >= 0;
    const double pressed = positionAt(pressPixel), pointer = positionAt(double(pressPixel) + distance);
    if (holdsPress && !extending) {
        range = {limits.clamp(std::min(pressed, pointer)), limits.clamp(std::max(pressed, pointer))};
        return;
    }
    if (rising)
        rise(behindPress, pointer);
    else
        fall(behindPress, pointer);

    const double start = extending || !behindPress ? pointer : pressed;
    const double end = extending || behindPress ? pointer : pressed;
    switch (edge) {
    case Edge::startRising: range.lower = start; break;
    case Edge::startFalling: range.lower = std::max(start, limits.lower); break;
    case Edge::endRising: range.upper = std::min(end, limits.upper); break;
    case Edge::endFalling: range.upper = end; break;
    case Edge::none: break;
    }
}

void RubberBand::rise(bool behindPress, double pointer)
{
    if (edge == Edge::startFalling) {
        edge = Edge::startRising;
    } else if (edge == Edge::startRising && extending && pointer > range.upper) {
        range.lower = range.upper;
        edge = Edge::endRising;
    } else if (behindPress && (edge == Edge::endFalling || (edge == Edge::startRising && !extending))) {
        edge = Edge::endRising;
    }
}

void RubberBand::fall(bool behindPress, double pointer)
{
    const bool turns = behindPress || extending;
    if (edge == Edge::startRising && turns) {
        edge = Edge::startFalling;
        return;
    }
    if (edge == Edge::endRising && turns) {
        edge = Edge::endFalling;
        if (behindPress) return;
    }
    if (!behindPress && (isEmpty() || (edge == Edge::endFalling && !extending))) {
        edge = Edge::startFalling;
    } else if (edge == Edge::endFalling && extending && pointer < range.lower) {
        range.upper = range.lower;
        edge = Edge::startFalling;
    }
}

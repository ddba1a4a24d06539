// The sizes of the steps, which are powers of ten or a fifth of one, and the ticks at them.

#include "editors/framework/drawing/ticks.h"

#include <cmath>

double computeStepSize(double range)
{
    if (!(range > 0) || std::isinf(range)) return 1;
    if (range <= 1) {
        constexpr double tenth =
            0.1f; // a little more than 0.1, so that labels, which are cut, come out round
        double step = tenth;
        while (range / step < 1) step *= tenth;
        return step > 0 ? step : range;
    }
    double power = 1;
    while (range / power > 10) power *= 10;
    return range / power < 5 ? power / 5 : power;
}

double computeStepSizeForUnit(double range, DomainUnit unit)
{
    double milliseconds = 1;
    if (unit == DomainUnit::seconds) milliseconds = 1000;
    if (unit == DomainUnit::minutes) milliseconds = 60000;
    if (unit == DomainUnit::hours) milliseconds = 3600000;
    return computeStepSize(range / milliseconds) * milliseconds;
}

DomainUnit effectiveUnit(DomainUnit unit, ValueRange shown)
{
    using enum DomainUnit;
    if (unit != automatic) return unit;
    constexpr DomainUnit units[] = {milliseconds, seconds, minutes, hours};
    const bool longLabels = shown.upper >= 100000 || shown.upper <= -10000;
    return units[(shown.extent() > 10000) + (shown.extent() > 600000) + longLabels];
}

int stepsPerLabel(double labelSize, double pixelsPerStep, double gap)
{
    for (const int steps : {1, 2, 4})
        if (labelSize + gap <= steps * pixelsPerStep) return steps;
    return 6;
}

std::vector<double> ticksIn(ValueRange range, double phase, double step, int most)
{
    const double first = std::ceil((range.lower - phase) / step);
    const double count = std::floor((range.upper - phase) / step) - first + 1;
    if (!(step > 0) || !(count > 0) || std::isinf(count) || most < 1) return {};

    const double stride = std::ceil(count / most);
    std::vector<double> ticks(size_t(std::ceil(count / stride)));
    for (size_t i = 0; i < ticks.size(); ++i) ticks[i] = phase + (first + double(i) * stride) * step;
    return ticks;
}

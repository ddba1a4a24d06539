// Chooses which values of the domain axis get a label, so that the widest one has room, and writes their texts.

#include "editors/framework/drawing/domainLabels.h"

#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/ticks.h"

DomainLabels::DomainLabels(ValueRange shown, int length, DomainUnit setUnit, int depth)
    : shown(shown), length(length), unit(effectiveUnit(setUnit, shown)),
      scale(Scale::rising(shown, {0, double(length)})), step(computeStepSizeForUnit(shown.extent(), unit)),
      font(float(std::max(depth - 4, 1)), juce::Font::italic),
      every(stepsPerLabel(getWidestText(), step * scale.pixelsPerUnit, font.getHeight() / 2))
{}

/** The last label needn't be the widest: "4" is shorter than "3.8". */
int DomainLabels::getWidestText() const
{
    int widest = font.getStringWidth(textOf(shown.upper));
    for (const double value : ticksIn(shown, 0, step, length))
        widest = std::max(widest, font.getStringWidth(textOf(value)));
    return widest;
}

std::vector<double> DomainLabels::getValues() const
{
    return ticksIn({shown.lower, shown.upper + step * every}, -step, step * every, length);
}

juce::String DomainLabels::textOf(double value) const
{
    if (unit == DomainUnit::hours) value = std::round(value / 1000) * 1000;
    if (std::abs(value) < step * 1e-6) value = 0;
    if (unit == DomainUnit::minutes) return formatDomainValue(value, unit);
    const double size = unit == DomainUnit::seconds ? 1000 : 1;
    return valueLabel(value / size, getNumDecimals(value / size), step / size);
}

// Setting, dragging and reporting the region. A drag moves one of its ends, which may pass the other.
#include "editors/container/region.h"

#include "editors/container/editorContainer.h"
#include "editors/framework/interfaces/editorListener.h"

void Region::setRegion(ValueRange newBounds)
{
    bounds = newBounds;
    isSet = true;
    container.repaintContainer();
}

void Region::clearRegion()
{
    if (!std::exchange(isSet, false)) return;
    bounds = {};
    tellChange();
}

void Region::outputRegion() const
{
    const EditorAtom atoms[] = {"region", bounds.lower, bounds.upper};
    if (auto* listener = container.getUnmutedListener()) listener->outputAtoms(atoms);
}

void Region::beginRegion(double position, bool extend)
{
    if (!extend) clearRegion();
    const ValueRange old = between(bounds.lower, bounds.upper);
    if (old.extent() == 0)
        anchor = position;
    else
        anchor = old.upper - position > position - old.lower ? old.upper : old.lower;
    setRegion(between(*anchor, position));
    // Shift moves an end of the region at once, and a mere click has no drag that would report it. A click
    // without shift only marks a place, which isn't saved.
    if (bounds.extent() > 0) container.getListener()->regionChanged(bounds);
}

void Region::dragRegion(double pressed, double current)
{
    const double fixed = anchor.value_or(pressed);
    const ValueRange reach = getReach();
    setRegion(between(fixed, reach.contains(fixed) ? reach.clamp(current) : current));
    tellChange();
}

void Region::moveRegion(ValueRange newBounds)
{
    if (!isSet) return;
    const ValueRange reach = getReach().joined(bounds);
    const double back = std::max(reach.lower - newBounds.lower, std::min(reach.upper - newBounds.upper, 0.));
    setRegion({newBounds.lower + back, newBounds.upper + back});
    tellChange();
}

ValueRange Region::getReach() const
{
    const DomainState& domain = container.getDomain();
    return {std::min(domain.bounds.lower, 0.), std::max(domain.bounds.upper, domain.shown.upper)};
}

void Region::tellChange() const
{
    container.getListener()->regionChanged(bounds);
    outputRegion();
    container.repaintContainer();
}

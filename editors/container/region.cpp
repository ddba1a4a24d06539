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
}

void Region::dragRegion(double pressed, double current)
{
    const double fixed = anchor.value_or(pressed), earliest = getEarliestEnd();
    setRegion(between(fixed, fixed >= earliest ? std::max(current, earliest) : current));
    tellChange();
}

void Region::moveRegion(ValueRange newBounds)
{
    if (!isSet) return;
    const double earliest = std::min(getEarliestEnd(), bounds.lower);
    const double back = std::max(earliest - newBounds.lower, 0.);
    setRegion({newBounds.lower + back, newBounds.upper + back});
    tellChange();
}

/** How far to the front the mouse takes a region: to 0, or to the start of data that begin before it. */
double Region::getEarliestEnd() const
{
    return std::min(container.getDomainBoundsMin(), 0.);
}

void Region::tellChange() const
{
    container.getListener()->regionChanged(bounds);
    outputRegion();
    container.repaintContainer();
}

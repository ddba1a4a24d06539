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
    const double fixed = anchor.value_or(pressed);
    setRegion(between(fixed, fixed >= 0 ? std::max(current, 0.) : current));
    tellChange();
}

void Region::tellChange() const
{
    container.getListener()->regionChanged(bounds);
    outputRegion();
    container.repaintContainer();
}

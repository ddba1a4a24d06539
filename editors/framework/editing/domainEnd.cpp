// Finding the zoom that keeps the end of the data on its pixel. If the end lies at or before the view's
// start, no zoom could do that, and the old one stays.

#include "editors/framework/editing/domainEnd.h"

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"

void keepLastElementInPlace(WexaEditor& view, double end)
{
    if (!isFiniteValue(end)) return;
    WexaContainer& container = view.container;
    const double pixel = std::trunc(view.pixelOfDomain(end));
    const double oldEnd = std::exchange(view.domain.data.upper, end);
    if (end > container.getDomainBoundsMax() || container.getDomainBoundsMax() == oldEnd)
        container.setDomainBoundsMax(end);

    // refreshDomain works the zoom out anew, but a zoom of 1 would tell it that the whole domain is shown.
    const double zoom = container.getDomainBoundsMax() * pixel /
                        ((container.getDomainScrollOffset() + end) * view.getAxes().length);
    if (std::isfinite(zoom) && zoom > 0) container.setDomainZoom(zoom);
    container.refreshDomain(SeenDomain::asBefore);
}

void adjustZoomForEnd(WexaEditor& view, double time, double pixel)
{
    const double start = view.container.getVisibleDomainStart();
    if (pixel > 0 && time > start)
        view.container.setDomain({start, start + (time - start) * view.getAxes().length / pixel});
}

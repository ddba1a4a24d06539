// Moving the shown part of a domain, for the editor container and for the buffer chooser's strip alike.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/interfaces/container.h"

inline constexpr double leastDomainZoom = 0.01f;

/** Stores a zoom factor, unless it isn't finite and positive. */
inline void storeZoom(DomainState& domain, double zoom)
{
    if (std::isfinite(zoom) && zoom > 0) domain.zoom = zoom;
}

/** Makes the zoom and the scroll offset say what is shown. */
inline void followShownDomain(DomainState& domain)
{
    domain.scrollOffset = domain.bounds.lower - domain.shown.lower;
    storeZoom(domain, domain.bounds.extent() / oneIfZero(domain.shown.extent()));
}

/** Shows a stretch of the domain. False, and nothing changes, if it can't be drawn. */
inline bool showDomain(DomainState& domain, ValueRange shown)
{
    if (!isFiniteValue(shown.lower) || !isFiniteValue(shown.upper) || shown.extent() <= 0) return false;
    domain.shown = shown;
    followShownDomain(domain);
    return true;
}

/** What is shown after zooming in by so many steps, with `anchor` staying where it is seen. */
inline ValueRange zoomedDomain(const DomainState& domain, int steps, double anchor, double leastZoom)
{
    constexpr double stepsPerDoubling = 500;
    const double zoom = domain.bounds.extent() / oneIfZero(domain.shown.extent());
    const double factor = zoom / std::max(zoom + zoom / stepsPerDoubling * steps, leastZoom);
    return {anchor + (domain.shown.lower - anchor) * factor, anchor + (domain.shown.upper - anchor) * factor};
}

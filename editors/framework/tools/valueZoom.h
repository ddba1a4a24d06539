// Zooming the values of a view by dragging. The steps add up from the bounds that the zoom began with, so that moving
// the pointer back restores them.
#pragma once

#include "editors/framework/editor/editor.h"
#include "editors/framework/interfaces/container.h"

struct ValueZoom
{
    double distance = 0; // pixels since the zoom began
    ValueRange from, to;

    /**
        Zooms by so many pixels more, and hands the new bounds to `setBounds`. The value at `share` of the view's
        height stays where it is: 0 is the upper bound, 1 the lower.
    */
    template <typename SetBounds>
    void step(const WexaEditor& view, int pixels, double share, SetBounds setBounds)
    {
        if (view.getValueBounds() != to) *this = {0, view.getValueBounds(), {}};
        distance += view.container.isVerticalOrientation() ? -pixels : pixels;
        const double growth = 2 * distance * from.extent() / view.getAxes().breadth;
        const ValueRange wider{from.lower - growth * (1 - share), from.upper + growth * share};
        if (wider.extent() > 0) setBounds(wider);
        to = view.getValueBounds();
    }
};

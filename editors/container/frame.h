// How a container's area is divided among the widgets along its edges and the views in its middle.
//
// All of this is worked out for the horizontal orientation. The vertical one is the same picture turned clockwise,
// and `Frame::turn` is the only place that knows it.
#pragma once

#include "editors/widgets/settings.h"

struct Frame
{
    using Area = juce::Rectangle<int>;

    Area whole;
    Area bufferChooser;
    Area bufferPanel; // all that the chooser leaves
    Area toolbar;
    Area rangeRuler;
    Area domainScrollbar;
    Area domainRuler;
    Area views;                 // with a tab bar above or below them, but not with one at their left
    juce::AffineTransform turn; // from these areas to the container's own coordinates

    Area turned(Area area) const { return area.transformedBy(turn); }
};

Frame divideContainer(juce::Rectangle<int> bounds, const ContainerSettings&, bool toolbarCollapsed,
                      bool hasTabs);

// The labels of the domain axis: which values get one, and its text.
//
// The domain ruler writes them, and the grid in the views has a line at each, whether the ruler is shown or not.
#pragma once

#include "editors/framework/drawing/axes.h"
#include "editors/framework/interfaces/kinds.h"

#include <vector>

struct DomainLabels
{
    /** For a ruler of this length and depth in pixels, that shows a stretch of the domain. */
    DomainLabels(ValueRange shown, int length, DomainUnit, int depth);

    /** The last value may lie a little beyond what is shown. */
    std::vector<double> getValues() const;
    /**
        The text of a value, without the rounding errors of the steps: almost 0 becomes 0, and hours come out in
        whole seconds. Values one step apart never get the same text.
    */
    juce::String textOf(double value) const;

    ValueRange shown;
    int length;
    DomainUnit unit; // never `automatic`
    Scale scale;     // from the domain to the ruler's pixels
    double step;     // between two ticks
    juce::Font font;
    int every; // steps from label to label

private:
    int getWidestText() const;
};

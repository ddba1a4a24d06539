// A bevelled bar in the colours of its view, with the view's name.

#include "editors/framework/editor/placeholder.h"

#include "editors/framework/interfaces/container.h"

// The bevel lies inside a darker frame one pixel from the edge: light lines at the left and top,
// dark ones at the bottom and right. The dark lines come last, so they win the corner pixels they
// share with the light ones.
void EditorPlaceholder::paint(juce::Graphics& g)
{
    const juce::Colour background = owner.getBackgroundColour();
    const int w = getWidth(), h = getHeight();
    g.fillAll(background);
    g.setColour(background.darker(0.3f));
    g.drawRect(getLocalBounds().reduced(1));
    g.setColour(background.brighter(0.3f));
    g.drawVerticalLine(2, 2, float(h - 2));
    g.drawHorizontalLine(2, 2, float(w - 2));
    g.setColour(background.darker(0.3f));
    g.drawHorizontalLine(h - 3, 2, float(w - 2));
    g.drawVerticalLine(w - 3, 2, float(h - 2));

    // The label is placed in the coordinates of the axes, so one position serves both
    // orientations.
    const Axes axes = Axes::of(owner.container.isVerticalOrientation(), w, h);
    g.setColour(owner.getForegroundColour());
    g.setFont(juce::Font("Verdana", 8, juce::Font::plain));
    axes.text(g, owner.getPlaceholderLabel(), {3, axes.breadth - 3.0});
}

void EditorPlaceholder::mouseDoubleClick(const juce::MouseEvent&)
{
    needsRedraw = true;
    owner.container.setEditorVisible(owner.getViewIndex(), true);
}

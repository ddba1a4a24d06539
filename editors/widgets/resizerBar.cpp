// The look of a resizer bar, and the mouse cursor over it.
#include "editors/widgets/resizerBar.h"

#include "editors/framework/interfaces/editorListener.h"

// Paints the bar's ground and its edges, passes drags on to the listener, and sets the cursor
// while the mouse is over the bar. With the automatic colour the ground stays unpainted until the
// bar is hovered, but the edges are drawn in either case.
void EditorResizerBar::paint(juce::Graphics& g)
{
    if (!settings.automaticColour)
        g.fillAll(settings.colour.withAlpha(hovered ? 0.8f : 0.95f).contrasting(0.05f));
    else if (hovered)
        g.fillAll(SplitSettings().colour.contrasting(0.05f));

    const auto all = getLocalBounds();
    g.setColour(settings.colour.brighter(0.2f));
    g.fillRect(all.withHeight(1));
    g.fillRect(all.withWidth(1));
    g.setColour(settings.colour.darker(0.2f));
    g.fillRect(all.withTop(getHeight() - 1));
    g.fillRect(all.withLeft(getWidth() - 1));
}

void EditorResizerBar::mouseDrag(const juce::MouseEvent& event)
{
    // The distance counts from the press, so it is added to the position noted then and not to the
    // last one: 100 and a drag of 12 give 112, however many events came between.
    listener.resizerMoved(number, dragStart + event.getDistanceFromDragStartY());
}

void EditorResizerBar::setHovered(bool isHovered)
{
    using Cursor = juce::MouseCursor;
    hovered = isHovered;
    const auto arrows =
        container.isVerticalOrientation() ? Cursor::LeftRightResizeCursor : Cursor::UpDownResizeCursor;
    if (auto* box = container.getUnmutedListener())
        box->setMouseCursor(hovered ? arrows : Cursor::NormalCursor);
    redraw();
}

// Painting the scroll bar, and what the mouse does on it. The bar stores no range: the thumb is worked out
// from the container's domain whenever it is needed.
#include "editors/widgets/domainScrollbar.h"

#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/tools/boundsReport.h"

namespace {

constexpr double singleStep = 0.1; // for the wheel in units of the domain, for a press on the track in pixels
constexpr int firstRepeatDelay = 400;
constexpr int leastRepeatDelay = 10;
constexpr int leastSizeWithGrip = 17;

void drawGrip(juce::Graphics& g, juce::Rectangle<int> thumb)
{
    const auto line = thumb.toFloat().reduced(0, 0.2f * float(thumb.getHeight())).withWidth(1);
    for (int offset : {-4, 0, 4}) {
        const auto x = float(thumb.getCentreX() + offset);
        g.setColour(juce::Colours::black.withAlpha(0.15f));
        g.fillRect(line.withX(x));
        g.setColour(juce::Colours::white.withAlpha(0.15f));
        g.fillRect(line.withX(x - 1));
    }
}

}

ScrollThumb EditorDomainScrollbar::getThumb() const
{
    return {container.getDomain().bounds, container.getDomain().shown, getWidth(), getHeight()};
}

void EditorDomainScrollbar::containerChanged()
{
    const ScrollThumb thumb = getThumb();
    repaintIfChanged(paintedThumb, {thumb.start, container.getNumEditors() > 0 ? thumb.size : 0});
}

void EditorDomainScrollbar::paint(juce::Graphics& g)
{
    const auto [start, size] = paintedThumb;
    if (size == 0) return;
    const juce::Colour colour = settings.colour.value_or(container.getBackgroundColour());
    const juce::Colour shade = colour.darker(0.2f);
    g.fillAll(colour.withAlpha(0.55f));
    g.setColour(shade.withAlpha(hovered ? 0.4f : 0.15f));
    g.fillRect(0, juce::roundToInt(0.35 * getHeight()), getWidth(), juce::roundToInt(0.3 * getHeight()));

    const juce::Rectangle thumb(start, 0, size, getHeight());
    g.setColour(shade.withAlpha(hovered ? 0.95f : 0.7f));
    g.fillRect(thumb);
    g.setColour(juce::Colours::black.withAlpha(hovered ? 0.7f : 0.5f));
    g.drawRect(thumb);
    if (size >= leastSizeWithGrip) drawGrip(g, thumb);
}

void EditorDomainScrollbar::setHovered(bool isHovered)
{
    hovered = isHovered;
    redraw();
}

void EditorDomainScrollbar::mouseDown(const juce::MouseEvent& event)
{
    const ScrollThumb thumb = getThumb();
    pointer = event.x;
    pressStart = thumb.shownStart;
    if (event.mods.isCtrlDown()) {
        gesture = Gesture::zoom;
        zoomAxis.reset();
        actions.setZoomDragState(true, event.mods.isAltDown());
    } else if (thumb.canBeDragged() && thumb.sideOf(pointer) == 0) {
        gesture = Gesture::dragThumb;
    } else {
        gesture = Gesture::pressTrack;
        timerCallback();
        startTimer(firstRepeatDelay);
    }
}

void EditorDomainScrollbar::mouseDrag(const juce::MouseEvent& event)
{
    if (gesture == Gesture::zoom)
        zoom(event);
    else if (gesture == Gesture::dragThumb)
        scrollTo(pressStart + event.getDistanceFromDragStartX() * getThumb().unitsPerPixel());
    else
        pointer = event.x;
}

/** Down and right zoom in, in both orientations. */
void EditorDomainScrollbar::zoom(const juce::MouseEvent& event)
{
    const double across = event.getDistanceFromDragStartY() * (container.isVerticalOrientation() ? -1 : 1);
    const int steps =
        zoomAxis.step({double(event.getDistanceFromDragStartX()), across}) * getDragSpeed(event.mods);
    if (zoomAxis.isAcross()) {
        actions.getScrollZoom().zoomDomainAt(steps, pointer);
        report();
    } else {
        actions.getScrollZoom().zoomDomainBy(steps);
        scrollTo(container.getDomainMin());
    }
}

void EditorDomainScrollbar::mouseUp(const juce::MouseEvent&)
{
    stopTimer();
    gesture = Gesture::none;
    actions.setZoomDragState(false, false);
}

void EditorDomainScrollbar::mouseDoubleClick(const juce::MouseEvent& event)
{
    if (!event.mods.isCtrlDown()) return;
    const BoundsReport boundsReport(container);
    actions.getScrollZoom().resetDomainZoom(event.mods.isAltDown());
    report();
}

void EditorDomainScrollbar::mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails& wheel)
{
    scrollTo(getThumb().shownStart - singleStep * ScrollThumb::wheelSteps(wheel.deltaY));
}

void EditorDomainScrollbar::timerCallback()
{
    const ScrollThumb thumb = getThumb();
    scrollTo(thumb.shownStart + thumb.sideOf(pointer) * singleStep * thumb.unitsPerPixel());
    startTimer(std::max(getTimerInterval() - 2, leastRepeatDelay));
    refreshBox();
}

/** Scrolls, unless the shown part is wider than the bounds: it has nowhere to go. */
void EditorDomainScrollbar::scrollTo(double start)
{
    if (container.getDomainExtent() < container.getDomainBoundsWidth())
        actions.getScrollZoom().scrollDomainTo(getThumb().clampStart(start));
    report();
}

void EditorDomainScrollbar::report() const
{
    if (auto* listener = container.getUnmutedListener()) listener->domainBoundsChanged();
}

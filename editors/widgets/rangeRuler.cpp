// Painting the value ruler, and what drags on it do. "Across" means across the domain, as everywhere, and
// that is along this ruler.
#include "editors/widgets/rangeRuler.h"

#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/tools/boundsReport.h"
#include "editors/widgets/widget.h"

namespace {

/** Gives the range of an opened editor to the view in which it was opened. If the columns of that view have
    ranges of their own, only the opened column gets it. */
void takeRangeOf(const WexaEditor& opened, WexaEditor& outer)
{
    const auto [lower, upper] = opened.getValueBounds();
    std::vector<double> pairs = outer.getOwnColumnBounds();
    const size_t place = 2 * size_t(opened.getColumnIndex());
    if (place + 1 >= pairs.size()) {
        outer.setBounds(opened.getValueBounds());
        return;
    }
    pairs[place] = lower;
    pairs[place + 1] = upper;
    outer.setBoundsList(pairs);
}

}

Axes EditorRangeRuler::getAxes() const
{
    return Axes::of(container.isVerticalOrientation(), getWidth(), getHeight());
}

PixelRange EditorRangeRuler::getSpan(const WexaEditor& view) const
{
    const auto area = getLocalArea(&view, view.getLocalBounds());
    return between(getAxes().fromXY(area.getTopLeft()).across,
                   getAxes().fromXY(area.getBottomRight()).across);
}

void EditorRangeRuler::paint(juce::Graphics& g)
{
    const Axes axes = getAxes();
    const juce::Colour ground = container.getBackgroundColour().withAlpha(1.f);
    const std::vector<WexaEditor*> views = owner.getViewsWithRulers();
    for (WexaEditor* view : views) {
        const PixelRange span = getSpan(*view);
        const auto corner = axes.rectangle(axes.wholeLength(), span).getPosition().toInt();
        g.setOpacity(1);
        g.drawImageAt(view->getRangeRulerImage(), corner.x, corner.y);
        g.setColour(ground.darker(0.4f));
        axes.lineAlong(g, span.lower - 1);
        g.setColour(ground.brighter(0.6f));
        axes.lineAlong(g, span.lower);
    }
    g.setColour(ground.darker(0.4f));
    axes.lineAcross(g, axes.length - 1);
}

bool EditorRangeRuler::hit(const juce::MouseEvent& event)
{
    hitIndex = {};
    const double across = getAxes().fromXY(event.getPosition()).across;
    for (const WexaEditor* view : owner.getViewsWithRulers()) {
        const PixelRange span = getSpan(*view);
        if (!span.contains(across) && !container.isSuperposedLayout()) continue;
        // A tab that only lends its ruler to a foremost view without one can't be dragged there.
        const WexaEditor* front = container.getEditor(container.getForemostEditorIndex());
        const bool isLent = view->isShownSuperposed() && !view->placement.isForemost;
        if (isLent && front && front->placement.visible) continue;
        hitIndex = view->getViewIndex();
        hitShare = (across - span.lower) / oneIfZero(span.extent());
        break;
    }
    return hitIndex != ViewIndex();
}

void EditorRangeRuler::mouseDown(const juce::MouseEvent& event)
{
    if (!hit(event)) return;
    owner.makeEditorForemost(hitIndex);
    axis.reset();
    zooms.clear();
    setEndlessDrag(container, true);
}

void EditorRangeRuler::mouseDrag(const juce::MouseEvent& event)
{
    using Cursor = juce::MouseCursor;
    if (hitIndex == ViewIndex()) return;
    const bool vertical = container.isVerticalOrientation(), first = !axis.isDecided();
    const int step = axis.step(getAxes().distance(event.getOffsetFromDragStart()));
    const int pixels = (vertical && axis.isAcross() ? step : -step) * getDragSpeed(event.mods);

    const auto zoomCursor = vertical ? Cursor::LeftRightResizeCursor : Cursor::UpDownResizeCursor;
    if (auto* listener = container.getUnmutedListener(); listener && first)
        listener->setMouseCursor(axis.isAcross() ? Cursor::DraggingHandCursor : zoomCursor);
    if (pixels == 0) return;

    const BoundsReport boundsReport(container);
    const bool aligned = container.getAlignViewBounds(), alone = event.mods.isCtrlDown() && !aligned;
    // Views that share their bounds may differ in height, so only the pressed one goes by its pixels.
    for (int i = 0; i < container.getNumEditors(); ++i)
        if (i == hitIndex.value || !(alone || aligned)) dragBounds(ViewIndex(i), pixels);
    if (aligned) owner.shareBoundsOf(hitIndex);
    container.refreshEditors(alone ? hitIndex : allViews, Stale::dataAndRuler);
}

void EditorRangeRuler::dragBounds(ViewIndex index, int pixels)
{
    WexaEditor& outer = *container.getEditor(index);
    WexaEditor& view = outer.innermost(); // its scale is the one that the ruler shows
    if (view.getAxes().breadth == 0) return;
    if (axis.isAcross())
        view.scrollBounds(pixels);
    else if (view.isMultiColumn())
        view.zoomBounds(pixels);
    else
        zooms[index].step(view, pixels, hitShare, [&](ValueRange wider) { view.setBounds(wider); });
    if (&view != &outer) takeRangeOf(view, outer);
}

void EditorRangeRuler::mouseUp(const juce::MouseEvent&)
{
    hitIndex = {};
    setEndlessDrag(container, false);
}

void EditorRangeRuler::mouseDoubleClick(const juce::MouseEvent& event)
{
    if (!hit(event)) return;
    const BoundsReport boundsReport(container, hitIndex);
    owner.fitBoundsToData(event.mods.isCtrlDown() ? hitIndex : allViews);
    hitIndex = {};
}

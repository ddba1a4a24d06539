// The ruler's graduation, and its gestures. Ticks stand on the edge that faces the views.
#include "editors/widgets/domainRuler.h"

#include "editors/framework/drawing/domainLabels.h"
#include "editors/framework/drawing/ticks.h"
#include "editors/framework/interfaces/editorListener.h"
#include "editors/framework/interfaces/listeners.h"
#include "editors/framework/tools/boundsReport.h"

namespace {

const char* unitText(DomainUnit unit)
{
    switch (unit) {
    case DomainUnit::seconds: return "sec";
    case DomainUnit::minutes: return "min";
    case DomainUnit::none: return "";
    default: return "ms";
    }
}

/** Cuts characters off until half the label fits into the space. */
juce::String fitLabel(const juce::String& label, const juce::Font& font, int space)
{
    juce::String fitted = label;
    for (int kept = label.length() - 1; kept >= 0 && font.getStringWidth(fitted) / 2 > space; --kept)
        fitted = label.substring(0, kept) + "..";
    return fitted;
}

/** Draws the ticks and the texts of a ruler. */
class Graduation
{
public:
    Graduation(juce::Rectangle<int> ruler, bool atTop, ValueRange shown, DomainUnit unit)
        : labels(shown, ruler.getWidth(), unit, ruler.getHeight()), depth(ruler.getHeight()), atTop(atTop)
    {}

    void drawTicks(juce::Graphics& g) const
    {
        const int finest = labels.unit == DomainUnit::minutes ? 6 : 10;
        const int parts = labels.step * labels.scale.pixelsPerUnit / finest < 4 ? finest / 2 : finest;
        for (double value : ticksIn(labels.shown, 0, labels.step / parts, labels.length))
            drawTick(g, value, std::max(atTop ? 2 : 3, depth / 5 - 1));
        for (double value : ticksIn(labels.shown, 0, labels.step, labels.length))
            drawTick(g, value, depth / 4 - 1);
        for (double value : labels.getValues()) drawTick(g, value, depth / 3 - 1);
    }

    /** The unit stands at the start, and labels give way to it. */
    void drawTexts(juce::Graphics& g) const
    {
        const juce::Font unitFont(8, juce::Font::italic), font = labels.font;
        const int unitEnd = unitFont.getStringWidth(unitText(labels.unit));
        g.setFont(unitFont);
        g.drawSingleLineText(unitText(labels.unit), 0, atTop ? 6 : depth - 2);

        g.setFont(font);
        const std::vector<double> values = labels.getValues();
        for (size_t i = 0; i < values.size(); ++i) {
            const int x = pixelOf(values[i]);
            juce::String label = labels.textOf(values[i]);
            if (i + 1 < values.size())
                label = fitLabel(label, font,
                                 pixelOf(values[i + 1]) -
                                     font.getStringWidth(labels.textOf(values[i + 1])) / 2 - x);
            const int width = font.getStringWidth(label), left = x - width / 2;
            if (left > unitEnd && left + width <= labels.length)
                g.drawSingleLineText(label, left, atTop ? depth - depth / 3 : depth - 2);
        }
    }

private:
    int pixelOf(double value) const { return saturatedInt(labels.scale.toPixel(value) + 0.5); }

    void drawTick(juce::Graphics& g, double value, int size) const
    {
        if (size > 0) g.fillRect(pixelOf(value), atTop ? depth - 1 - size : 1, 1, size);
    }

    DomainLabels labels;
    int depth;
    bool atTop;
};

}

void EditorDomainRuler::paint(juce::Graphics& g)
{
    const juce::Colour ground = container.getBackgroundColour(), fill = settings.background.value_or(ground);
    g.fillAll(fill);
    g.setColour(fill.contrasting(0.1f));
    g.fillRect(0, settings.atTop ? getHeight() - 1 : 0, getWidth(), 1);

    g.setColour(settings.foreground.value_or(ground == juce::Colours::white ? juce::Colours::black
                                                                            : ground.contrasting(0.5f)));
    const ValueRange shown = painted.extent() > 0 ? painted : ValueRange{0, 1};
    const Graduation graduation(getLocalBounds(), settings.atTop, shown, container.getDomainUnit());
    graduation.drawTicks(g);
    graduation.drawTexts(g);
}

void EditorDomainRuler::mouseDown(const juce::MouseEvent&)
{
    axis.reset();
    setEndlessDrag(container, true);
}

/** Along the ruler a drag scrolls; towards the views it zooms in. */
void EditorDomainRuler::mouseDrag(const juce::MouseEvent& event)
{
    const juce::Point distance = event.getOffsetFromDragStart();
    const int pixels = axis.step({double(distance.x), double(distance.y)}) * getDragSpeed(event.mods);
    actions.setZoomDragState(axis.isAcross(), false);
    if (axis.isAcross())
        actions.getScrollZoom().zoomDomainAt(settings.atTop ? pixels : -pixels, event.getMouseDownX());
    else
        scrollBy(pixels);
    report();
}

/** In the vertical orientation a drag stops at the bounds, but doesn't pull back what lies beyond them already. */
void EditorDomainRuler::scrollBy(int pixels) const
{
    const DomainState& domain = container.getDomain();
    double start = domain.shown.lower - pixels * domain.shown.extent() / oneIfZero(getWidth());
    if (container.isVerticalOrientation()) {
        const ValueRange starts = between(domain.bounds.lower, domain.bounds.upper - domain.shown.extent());
        start = starts.joined({domain.shown.lower, domain.shown.lower}).clamp(start);
    }
    actions.getScrollZoom().scrollDomainTo(start);
}

void EditorDomainRuler::mouseUp(const juce::MouseEvent&)
{
    actions.setZoomDragState(false, false);
    setEndlessDrag(container, false);
}

void EditorDomainRuler::mouseDoubleClick(const juce::MouseEvent& event)
{
    const BoundsReport boundsReport(container);
    actions.getScrollZoom().resetDomainZoom(event.mods.isAltDown());
    report();
}

void EditorDomainRuler::report() const
{
    if (auto* listener = container.getUnmutedListener()) listener->domainBoundsChanged();
}

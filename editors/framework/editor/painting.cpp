// The order in which every view is painted, and what all of them draw around their data.
//
// The data are rendered into a picture that is kept until something in it changes. What follows the mouse is drawn
// over it at each paint. Rendering never waits for the data: while a writer has them, the last picture stays.

#include "editors/framework/drawing/domainLabels.h"
#include "editors/framework/drawing/numberLabels.h"
#include "editors/framework/drawing/valueRuler.h"
#include "editors/framework/editor/pictures.h"
#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

namespace {

constexpr int retryDelay = 20; // ms

CachedPicture::Subject contentOf(const WexaEditor& view)
{
    return {view.getAxes(), view.container.getDomain().shown, view.bounds.shown};
}

/** The read lock, taken only if that needs no waiting. */
class TriedRead
{
public:
    explicit TriedRead(const WexaEditor& view)
        : table(*view.getInterface()), data(view.data), held(table.tryLock(data))
    {}
    TriedRead(const TriedRead&) = delete;
    ~TriedRead()
    {
        if (held) table.unlock(data);
    }
    explicit operator bool() const { return held; }

private:
    const WexaGuiInterface& table;
    const WexaData data;
    const bool held;
};

/** While only the size has changed, the old picture can stand in until there is time for a new one. */
bool canStretch(const CachedPicture& picture, CachedPicture::Subject wanted)
{
    wanted.axes.length = picture.subject.axes.length;
    wanted.axes.breadth = picture.subject.axes.breadth;
    return picture.image.isValid() && picture.shows(wanted);
}

void drawZoomBands(juce::Graphics& g, const WexaEditor& view)
{
    const juce::Rectangle<int> area = view.getZoomRectangle();
    g.setColour(juce::Colour::contrasting(view.colours.background, juce::Colours::lightblue).withAlpha(0.2f));
    g.fillRect(area.withX(0).withWidth(view.getDrawingAreaWidth()));
    g.fillRect(area.withY(0).withHeight(view.getDrawingAreaHeight()));
}

void drawLasso(juce::Graphics& g, const juce::Path& lasso, juce::Colour colour)
{
    juce::Path area = lasso;
    area.closeSubPath();
    g.setColour(colour.withAlpha(0.3f));
    g.fillPath(area);
    g.setColour(colour.withAlpha(1.0f));
    g.strokePath(lasso, juce::PathStrokeType(1));
}

}

void CachedPicture::begin(const Subject& wanted)
{
    drawnParts.reset();
    const juce::Rectangle size(std::max(wanted.axes.width(), 1), std::max(wanted.axes.height(), 1));
    if (image.getBounds() == size)
        image.clear(size);
    else
        image = {juce::Image::ARGB, size.getWidth(), size.getHeight(), true, juce::SoftwareImageType()};
    subject = wanted;
    stale = false;
}

void CachedPicture::findDrawnParts()
{
    constexpr int size = 8; // pixels of a tile
    juce::RectangleList<int>& parts = drawnParts.emplace();
    const juce::Image::BitmapData pixels(image, juce::Image::BitmapData::readOnly);
    const auto isDrawnOn = [&](juce::Rectangle<int> tile) {
        juce::uint32 any = 0;
        for (int y = tile.getY(); y < tile.getBottom(); ++y) {
            const auto* line = reinterpret_cast<const juce::uint32*>(pixels.getLinePointer(y));
            for (int x = tile.getX(); x < tile.getRight(); ++x) any |= line[x];
        }
        return any != 0;
    };
    for (int y = 0; y < image.getHeight(); y += size) {
        juce::Rectangle<int> run; // of such tiles in a row
        for (int x = 0; x < image.getWidth(); x += size) {
            const auto tile = juce::Rectangle(x, y, size, size).getIntersection(image.getBounds());
            if (isDrawnOn(tile))
                run = run.getUnion(tile);
            else
                parts.addWithoutMerging(std::exchange(run, {}));
        }
        parts.addWithoutMerging(run);
    }
}

void CachedPicture::drawOnto(juce::Graphics& g) const
{
    // Scaled, a part would reach a little over its edges.
    const bool isScaled = g.getInternalContext().getPhysicalPixelScaleFactor() != 1;
    if (!drawnParts || isScaled) return g.drawImageAt(image, 0, 0);
    for (const juce::Rectangle<int>& part : *drawnParts)
        g.drawImageAt(image.getClippedImage(part), part.getX(), part.getY());
}

WexaEditor::Pictures::Pictures(WexaEditor& view)
    : retry([&view] {
          view.container.repaintContainer();
          view.listener.editorCommand(EditorCommand::refresh);
      })
{}

void WexaEditor::markStale(Stale stale)
{
    pictures->content.stale |= isDataStale(stale);
    pictures->ruler.stale |= isRulerStale(stale);
    forward(&WexaEditor::markStale, stale);
    for (const auto& editor : subEditors) editor->markStale(stale);
}

void WexaEditor::refresh(Stale stale)
{
    markStale(stale);
    container.repaintContainer();
}

void WexaEditor::renderImage()
{
    if (!placement.visible || getDrawingAreaWidth() < 1 || getDrawingAreaHeight() < 1) return;
    const TriedRead read(*this);
    if (!read) return pictures->retry.startOnce(retryDelay);
    pictures->content.begin(contentOf(*this));
    Graphics g(pictures->content.image);
    try {
        drawTrackContents(g);
    } catch (const std::bad_alloc&) {
        listener.outOfMemory(data.track);
    }
    if (isShownSuperposed()) pictures->content.findDrawnParts();
}

juce::Image WexaEditor::getRangeRulerImage()
{
    CachedPicture& ruler = pictures->ruler;
    const CachedPicture::Subject wanted{getRulerAxes(*this), {}, bounds.shown};
    if (ruler.shows(wanted) && !innerEditor) return ruler.image;
    const TriedRead read(*this);
    if (!read) {
        pictures->retry.startOnce(retryDelay);
        return ruler.image;
    }
    ruler.begin(wanted);
    Graphics g(ruler.image);
    g.fillAll(getBackgroundColour());
    if (innerEditor)
        g.drawImageAt(innerEditor->getRangeRulerImage(), 0, wanted.axes.vertical ? 0 : innerEditor->getY());
    else
        drawRangeRuler(g);
    return ruler.image;
}

void WexaEditor::paint(Graphics& g)
{
    if (!placement.visible || innerEditor) return;
    if (drawsDecorations() || container.isOpacityProgressive())
        g.fillAll(colours.background.withAlpha(colours.backgroundAlpha));

    CachedPicture& content = pictures->content;
    const CachedPicture::Subject wanted = contentOf(*this);
    const bool upToDate = content.shows(wanted);
    if (!upToDate && !placement.bypassImageCache && canStretch(content, wanted)) {
        content.stale = true;
        pictures->retry.startOnce(retryDelay);
    } else if (!upToDate) {
        renderImage();
    }
    g.setOpacity(1);
    if (content.subject.axes == wanted.axes)
        content.drawOnto(g);
    else if (content.image.isValid())
        g.drawImage(content.image, juce::Rectangle(wanted.axes.width(), wanted.axes.height()).toFloat());
    drawOverlays(g);
}

void WexaEditor::drawOverlays(Graphics& g)
{
    drawForemostFrame(g);
    if (const TriedRead read{*this}) {
        if (!container.isHighlightLayerEnabled() && hasHighlight()) drawHighlight(g);
        if (!container.isProgressLayerEnabled() && getShowProgress() && isProgressActive()) drawProgress(g);
        g.setColour(colours.foreground);
        // Every view keeps its place for a paste, but only the one in front shows it.
        if (getViewIndex() == container.getForemostEditorIndex() || !selectsPlace()) drawSelection(g);
        if (!drawGesture(g) && gestures.lasso) drawLasso(g, *gestures.lasso, getSelectionColour());
    } else {
        pictures->retry.startOnce(retryDelay);
    }
    drawRegion(g);
    if (isZoomRectangleActive()) drawZoomBands(g, *this);
}

bool WexaEditor::drawsDecorations() const
{
    if (editContext) return editContext->drawsDecorations();
    return !isShownSuperposed() || placement.isForemost ||
           getViewIndex() == container.getForemostEditorIndex();
}

void WexaEditor::drawTrackContents(Graphics& g)
{
    drawBackground(g);
    for (const ShownTrack& shown : getShownTracks(buffers.drawInvisible)) {
        const Graphics::ScopedSaveState saved(g);
        drawInDisplayMode(g, shown.data);
    }
    drawTexts(g);
}

void WexaEditor::drawBackground(Graphics& g)
{
    if (!isShownSuperposed()) g.fillAll(colours.background);
    drawDomainGrid(g);
}

void WexaEditor::drawRangeRuler(Graphics& g)
{
    drawValueRuler(g, *this, ValueTicks::aroundZero);
}

bool WexaEditor::drawGesture(Graphics& g)
{
    if (gestures.hover) drawReadOut(g, positionText(domainAt(*gestures.hover), valueAt(*gestures.hover)));
    return gestures.hover.has_value();
}

void WexaEditor::drawReadOut(Graphics& g, const String& text) const
{
    if (container.isVerticalOrientation()) return;
    const Graphics::ScopedSaveState saved(g);
    g.setColour(colours.foreground);
    g.setFont(getValueFont());
    g.drawText(text, 2, 2, std::max(getDrawingAreaWidth() - 4, 0), 10, juce::Justification::centredLeft,
               true);
}

void WexaEditor::drawSelectionBand(Graphics& g, PixelRange along) const
{
    const Axes axes = getAxes();
    const bool isLine = along.lower == along.upper;
    g.setColour(getSelectionColour().withAlpha(isLine ? 0.2f : 0.3f));
    if (isLine) return axes.lineAcross(g, along.lower);
    axes.fill(g, {std::trunc(along.lower), std::trunc(along.upper)}, axes.wholeBreadth());
}

void WexaEditor::drawForemostFrame(Graphics& g) const
{
    if (!placement.isForemost || isShownSuperposed() || container.getNumEditors() < 2) return;
    if (!container.isForemostFrameShown()) return;
    const bool hasHeaders = isTable() && tableStyle.headerVisible != noHeaders;
    g.setColour((hasHeaders ? tableStyle.headerBackground : colours.background).contrasting(0.2f));
    g.drawRect(0, 0, getDrawingAreaWidth(), getDrawingAreaHeight(), 2);
}

void WexaEditor::drawRegion(Graphics& g) const
{
    const ValueRange region = container.getRegionBounds();
    if (!container.isRegionVisible() || region.extent() == 0 || !showsDomainGrid()) return;
    if (!container.hasRegionInEditor(editContext ? editContext : this)) return;
    const Axes axes = getAxes();
    const double start = pixelOfDomain(region.lower);
    const double size = std::max(1.0, std::trunc(pixelOfDomain(region.upper) - start));
    g.setColour(container.getRegionColour().withAlpha(0.3f));
    axes.fill(g, {std::trunc(start), std::trunc(start) + size}, axes.wholeBreadth());
}

juce::Font WexaEditor::getLabelFont() const
{
    return {float(style.fontSize), juce::Font::italic};
}

/** Writes the view's texts over the data. When all buffers are shown, no bounds and no name hold for all of
    them. */
void WexaEditor::drawTexts(Graphics& g) const
{
    if (style.showValueAxis) drawDomainLabels(g);
    if (getAllBuffersVisible()) return;
    drawEditorName(g);
    if (style.showExtraInfo && drawsDecorations()) drawBoundsLabels(g);
}

/** Writes the bounds at the ends of the value axis, clear of the other texts that may stand there. */
void WexaEditor::drawBoundsLabels(Graphics& g) const
{
    const Axes axes = getAxes();
    const double line = getLabelFont().getHeight();
    const bool hasName = style.showName && !isShownSuperposed();
    g.setColour(colours.foreground.withAlpha(0.8f));
    g.setFont(getLabelFont());
    axes.text(g, numberText(bounds.shown.upper), {2, style.showValueAxis ? 2 * line : line});
    axes.text(g, numberText(bounds.shown.lower), {2, axes.breadth - 2 - (hasName ? line : 0)});
}

void WexaEditor::drawDomainLabels(Graphics& g) const
{
    const Axes axes = getAxes();
    const ValueRange shown = container.getDomain().shown;
    const DomainLabels labels(shown, axes.length, container.getDomainUnit(), container.getDomainRulerSize());
    const String end = labels.textOf(shown.upper);
    const double baseline = getLabelFont().getHeight() - 2;
    g.setColour(colours.foreground);
    g.setFont(getLabelFont());
    axes.text(g, labels.textOf(shown.lower), {0, baseline});
    axes.text(g, end, {axes.length - 2.0 - getLabelFont().getStringWidth(end), baseline});
}

void WexaEditor::drawEditorName(Graphics& g) const
{
    if (!style.showName || isShownSuperposed()) return;
    const Axes axes = getAxes();
    g.setColour(colours.foreground.withAlpha(0.8f));
    g.setFont(getLabelFont());
    axes.text(g, getEditorName(), {2, axes.breadth - 2.0});
}

/** A line at each label of the domain ruler. */
void WexaEditor::drawDomainGrid(Graphics& g) const
{
    const ValueRange shown = container.getDomain().shown;
    if (!container.isDomainRulerGridVisible() || !drawsDecorations() || shown.extent() <= 0) return;
    const Axes axes = getAxes();
    const DomainLabels labels(shown, axes.length, container.getDomainUnit(), container.getDomainRulerSize());
    g.setColour(getBackgroundColour().contrasting(0.2f));
    for (const double value : labels.getValues()) axes.lineAcross(g, pixelOfDomain(value));
}

void WexaEditor::drawProgress(Graphics& g)
{
    switch (overlays.progressMode) {
    case ProgressMode::rectangle: return drawProgressRectangle(g);
    case ProgressMode::bar: return drawProgressBar(g);
    case ProgressMode::foreground: return drawProgressForeground(g);
    }
}

void WexaEditor::drawProgressBar(Graphics& g)
{
    if (!(overlays.progress > 0 && overlays.progress < 1)) return;
    const int width = getDrawingAreaWidth(), height = getDrawingAreaHeight();
    const juce::Rectangle<int> bar = juce::Rectangle(width, height).reduced(width / 10, 2 * (height / 5));
    const juce::Rectangle<int> inside = bar.reduced(1);
    g.setColour(EditorColours::lightGrey.withAlpha(0.7f));
    g.fillRect(bar);
    g.setColour(juce::Colours::black);
    g.drawRect(bar);
    g.setColour(colours.progress.withAlpha(0.2f));
    g.fillRect(inside.withWidth(int(inside.getWidth() * overlays.progress)));
}

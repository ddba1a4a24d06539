// Making the container, its settings, and the requests of views that it hands on to its parts.
#include "editors/container/editorContainer.h"

#include "editors/container/arrangement.h"
#include "editors/container/cursor.h"
#include "editors/container/domainEngine.h"
#include "editors/container/hostEvents.h"
#include "editors/container/region.h"
#include "editors/container/thumbnails.h"
#include "editors/container/toolSet.h"
#include "editors/container/valueAxes.h"
#include "editors/container/widgets.h"
#include "editors/framework/interfaces/editorListener.h"

EditorContainer::EditorContainer(WexaEditorListener* listener, const ContainerSettings& initial)
    : WexaContainer(listener, settings), settings(initial),
      domainPart(std::make_unique<DomainEngine>(*this, domain)),
      valuePart(std::make_unique<ValueAxes>(*this)), cursorPart(std::make_unique<EditorCursor>(*this)),
      secondCursorPart(std::make_unique<EditorCursor>(*this, false)),
      regionPart(std::make_unique<Region>(*this)), toolPart(std::make_unique<ToolSet>(*this)),
      widgetPart(std::make_unique<Widgets>(*this)), arrangementPart(std::make_unique<Arrangement>(*this)),
      eventPart(std::make_unique<HostEvents>(*this))
{
    setVisible(true);
}

EditorContainer::~EditorContainer()
{
    // Views and panels may still call the container while they are deleted, so they go before its parts do.
    onLayerChanged = nullptr;
    thumbnails.reset();
    widgetPart->setBufferChooserListener(nullptr);
    std::exchange(editors, {});
}

EditorContainer::Batch::Batch(EditorContainer& container) : container(container)
{
    ++container.batches;
    container.arrangement().hold();
    container.valueAxes().hold();
}

EditorContainer::Batch::~Batch()
{
    container.arrangement().release();
    container.valueAxes().release();
    if (--container.batches == 0 && container.notificationWaits) container.notifyContainerListeners();
}

void EditorContainer::notifyContainerListeners()
{
    notificationWaits = batches > 0;
    if (!notificationWaits) outsideListeners.call(&WexaContainerListener::containerChanged);
}

void EditorContainer::setSettings(const ContainerSettings& changed)
{
    const ContainerSettings before = std::exchange(settings, changed);
    settings.opacity = std::isnan(settings.opacity) ? 0 : std::clamp(settings.opacity, 0.f, 1.f);
    if (settings != before) followSettings(before);
}

void EditorContainer::followSettings(const ContainerSettings& before)
{
    const Batch batch(*this);
    for (const auto& view : editors) {
        view->setBackgroundAlpha(settings.opacity);
        view->updatePlaceholder();
        if (settings.vertical != before.vertical) view->resized(); // its axes have other lengths
    }
    if (settings.layout != before.layout) enterLayout();
    if (settings.alignViewBounds != before.alignViewBounds) valueAxes().followAlignment();
    // Apart from the shared settings, views depend on the domain ruler's size, by which their grid goes, and on the
    // region, which they draw over their pictures.
    if (static_cast<const SharedViewSettings&>(settings) != before ||
        settings.domainRuler.size != before.domainRuler.size)
        refreshEditors(allViews, Stale::dataAndRuler);
    if (before.bufferChooser.visible && !settings.bufferChooser.visible) {
        widgets().setBufferSummaryVisible(false);
        widgets().setBufferInfoVisible(false);
    }
    arrangement().update();
}

void EditorContainer::setLayout(EditorLayoutMode layout, std::span<const float> sizes)
{
    const Batch batch(*this);
    changeSettings([&](ContainerSettings& changed) { changed.layout = layout; });
    if (!sizes.empty()) arrangement().setEditorSizes(sizes);
}

void EditorContainer::setSplitVisible(bool visible)
{
    changeSettings([&](ContainerSettings& changed) { changed.split.visible = visible; });
}

void EditorContainer::setBackgroundColour(juce::Colour colour)
{
    changeSettings([&](ContainerSettings& changed) {
        changed.background = changed.bufferChooser.background = changed.toolbar.background = colour;
        changed.tabs.background = changed.split.colour = colour;
        changed.split.automaticColour = true;
        changed.domainRuler.background = changed.domainScrollbar.colour = std::nullopt;
    });
    changeViews(allViews, {}, [&](WexaEditor& view) { return view.setBackgroundColour(colour); });
}

void EditorContainer::resized()
{
    arrangement().update();
}

bool EditorContainer::keyPressed(const juce::KeyPress& key)
{
    if (getNumEditors() > 0 || !key.isKeyCode('v') || !key.getModifiers().isCommandDown() || isLocked())
        return false;
    getListener()->pasteAsNewBuffer();
    return true;
}

double EditorContainer::getVisibleDomainStart() const
{
    return domainEngine().getVisibleDomain().lower;
}

double EditorContainer::getVisibleDomainEnd() const
{
    return domainEngine().getVisibleDomain().upper;
}

void EditorContainer::setDomain(ValueRange shown)
{
    domainEngine().setDomain(shown);
}

void EditorContainer::setDomainZoom(double zoom)
{
    domainEngine().setDomainZoom(zoom);
}

EditorTool* EditorContainer::getCurrentTool() const
{
    return &tools().getCurrentTool();
}

bool EditorContainer::isCursorFollowingMouse() const
{
    return cursor().get().settings.followMouse;
}

double EditorContainer::getCursorPosition() const
{
    return tools().getCursor().get().position;
}

double EditorContainer::getCursorValue() const
{
    return tools().getCursor().get().value;
}

ValueRange EditorContainer::getRegionBounds() const
{
    return region().getRegion();
}

juce::Colour EditorContainer::getRegionColour() const
{
    const juce::Colour ground = settings.background;
    return settings.region.colour.value_or(ground.getBrightness() >= 0.8 ? ground.darker(0.4f)
                                                                         : ground.brighter(0.4f));
}

bool EditorContainer::hasRegionInEditor(const WexaEditor* view) const
{
    if (!region().hasRegion() || !view) return false;
    while (view->getEditContext()) view = view->getEditContext();
    if (isSuperposedLayout()) return view == arrangement().getFirstShownView();
    return !view->isShownSuperposed() || view->placement.isForemost;
}

void EditorContainer::prepareSecondaryContainer()
{
    if (isListenerMuted()) return;
    if (!thumbnails) thumbnails = std::make_unique<Thumbnails>(*this);
    thumbnails->prepare();
}

juce::Image EditorContainer::renderSecondaryImage(int buffer, const ThumbnailLook& look)
{
    return thumbnails ? thumbnails->getImage(buffer, look) : juce::Image();
}

juce::Image EditorContainer::renderSecondaryProgress(int buffer, const ThumbnailLook& look)
{
    return thumbnails ? thumbnails->renderProgress(buffer, look) : juce::Image();
}

/**
    Summaries show thumbnails of all tracks as their views look, but are told only of changes of their own
    track. So every change marks them.
*/
void EditorContainer::markTablesStale()
{
    if (!thumbnails) return;
    for (const auto& view : editors)
        if (view->isTable()) view->markStale(Stale::data);
    repaintContainer();
}

void EditorContainer::clearBufferImage(int buffer)
{
    if (thumbnails) thumbnails->forget(buffer);
    markTablesStale();
    widgets().bufferChanged();
}

void EditorContainer::clearBufferImages()
{
    if (thumbnails) thumbnails->forgetAll();
    markTablesStale();
}

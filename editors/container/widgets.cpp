// Putting the widgets in their places, and answering what they ask of the container.
#include "editors/container/widgets.h"

#include "editors/container/arrangement.h"
#include "editors/container/editorContainer.h"
#include "editors/container/toolSet.h"
#include "editors/container/valueAxes.h"
#include "editors/widgets/markersContainer.h"

// Gives the widgets around the views their places and passes their requests on to the container,
// its arrangement, value axes or tools. The rulers and the toolbar ask through the private owner
// interfaces, the panels through a callback. Changes mostly leave a flag and a repaint behind, and
// `followContainer` then brings up to date what is visible. Layout runs through
// `container.resized()` and `place`, which takes its areas from a `Frame`. The markers exist only
// once `placeBufferChooser` has needed them, so other methods test for them.
Widgets::Widgets(EditorContainer& container)
    : container(container), rangeRuler(container, *this),
      domainRuler(container, container.tools(), container.getSettings().domainRuler),
      domainScrollbar(container, container.tools(), container.getSettings().domainScrollbar),
      toolbar(container, *this, container.getSettings().toolbar),
      panels(container, [this] { panelChanged(); }),
      bufferChooser(container, container.getSettings().bufferChooser, panels)
{
    for (juce::Component* widget : std::initializer_list<juce::Component*>{
             &rangeRuler, &domainRuler, &domainScrollbar, &toolbar, &toolbar.getTooltip(), &bufferChooser})
        container.addChildComponent(widget);
}

Widgets::~Widgets() = default;

void Widgets::setBufferChooserListener(IndexChooserListener* listener)
{
    chooserListener = listener;
    // The markers were made for the previous listener, so they go before the others are switched
    // over. `placeBufferChooser` makes new ones if the settings still ask for them and the new
    // listener isn't null.
    markers.reset();
    bufferChooser.setListener(listener);
    panels.setListener(listener);
    container.resized();
}

void Widgets::chooseBuffer(int buffer) const
{
    // Choosing the current buffer again does nothing, so the listener hears only of real changes.
    if (chooserListener && buffer != chooserListener->getCurrentBufferIndex())
        chooserListener->bufferChosen(buffer);
}

void Widgets::updateBufferChooser()
{
    bufferChooser.updateBuffers();
    if (container.isTrackForBuffersLayout()) container.resized();
    if (markers) markers->updateBuffers();
    panels.update();
    container.repaintContainer();
}

void Widgets::bufferChanged()
{
    if (markers) markers->updateBuffers();
    // Only noted here: the panel is updated once in `followContainer`, however many changes came
    // before. The repaint is asked for only if a panel or the markers would show the difference.
    panelStale = getShownPanel() != nullptr;
    if (panelStale || (markers && markers->isVisible())) container.repaintContainer();
}

void Widgets::place(const Frame& frame)
{
    rangeRuler.setBounds(frame.turned(frame.rangeRuler));
    rangeRuler.setVisible(!frame.rangeRuler.isEmpty());
    domainRuler.place(frame.domainRuler, Edge::top, frame.turn);
    domainScrollbar.place(frame.domainScrollbar, Edge::bottom, frame.turn);
    toolbar.place(frame.toolbar, container.getSettings().toolbar.position, frame.turn);
    placeBufferChooser(frame);
    if (WexaEditor* panel = getShownPanel()) panel->setBounds(frame.turned(frame.bufferPanel));
}

void Widgets::placeBufferChooser(const Frame& frame)
{
    const BufferChooserSettings& settings = container.getSettings().bufferChooser;
    if (settings.markers && !markers && chooserListener) {
        markers = std::make_unique<IndexChooserMarkersContainer>(container, *chooserListener);
        container.addChildComponent(*markers);
    }
    // The chooser has two shapes, and the one not in use gets an empty area. Markers stay alive
    // after the setting is turned off, so they need that empty area as well.
    bufferChooser.place(settings.markers ? Frame::Area() : frame.bufferChooser, settings.position,
                        frame.turn);
    if (markers)
        markers->place(settings.markers ? frame.turned(frame.bufferChooser) : Frame::Area(),
                       settings.position);
}

void Widgets::panelChanged()
{
    if (WexaEditor* panel = getShownPanel()) {
        panel->setAlwaysOnTop(true);
        panel->setBackgroundAlpha(1);
        container.addAndMakeVisible(panel);
    } else {
        // With the panel gone the views are seen again. They catch up with the data first, because
        // the refresh takes the domain's bounds from the data.
        container.catchUpWithData();
        container.refreshViews(allViews, {.domain = DomainRefresh::keepViewIfZoomed});
    }
    container.resized();
}

void Widgets::followContainer()
{
    for (Widget* widget :
         std::initializer_list<Widget*>{&domainRuler, &domainScrollbar, &toolbar, &bufferChooser,
                                        &container.arrangement().getTabs().getBar()})
        if (widget->isVisible()) widget->containerChanged();
    if (markers && markers->isVisible()) markers->containerChanged();
    if (WexaEditor* panel = getShownPanel()) {
        const int current = chooserListener->getCurrentBufferIndex();
        // `|=` doesn't short-circuit, so the current buffer is recorded even if the panel is stale
        // already. With 2 recorded and 3 current, the panel is updated once, and the next call
        // finds 3 equal to 3.
        panelStale |= std::exchange(panelBuffer, current) != current;
        if (std::exchange(panelStale, false)) panel->handleTrackChange(TrackChange::everything, true);
    }
}

std::vector<WexaEditor*> Widgets::getViewsWithRulers() const
{
    return container.arrangement().getViewsWithRulers();
}

void Widgets::makeEditorForemost(ViewIndex index)
{
    container.makeEditorForemost(index);
}

void Widgets::fitBoundsToData(ViewIndex index)
{
    container.valueAxes().fitBounds(index);
}

void Widgets::shareBoundsOf(ViewIndex index)
{
    container.valueAxes().shareBoundsOf(index);
}

int Widgets::getToolNumber() const
{
    return container.tools().getToolNumber();
}

void Widgets::chooseTool(int number)
{
    container.tools().setTool(number);
    // Told after the tool is set, so a listener that asks for the tool gets the new one.
    if (auto* listener = container.getUnmutedListener()) listener->editorNotification(allViews, "tool");
}

WexaEditor* Widgets::getActiveEditor() const
{
    WexaEditor* view = container.getForemostEditor();
    if (container.isMixedSuperposedLayout())
        if (WexaEditor* tab = container.arrangement().getTabs().getCurrentView())
            view = tab; // the first tab is seen after a change of the layout, but the last one is foremost
    // An editor opened inside the view takes precedence over the view itself. The result is null
    // if there is no view at all.
    return view && view->getOpenedEditor() ? view->getOpenedEditor() : view;
}

void Widgets::toolbarDepthChanged()
{
    container.resized();
}

// Shows and hides the two panels of the buffer chooser. A hidden panel is kept, so that it comes back scrolled as it was
// left.
#include "editors/widgets/bufferPanels.h"

#include "editors/framework/interfaces/container.h"
#include "editors/framework/interfaces/editorListener.h"

void BufferPanels::setListener(IndexChooserListener* newListener)
{
    listener = newListener;
    for (Panel& panel : panels) panel.view.reset();
    update();
}

void BufferPanels::setOn(BufferPanel panel, bool on)
{
    if (std::exchange(panels[size_t(panel)].on, on) != on) update();
}

void BufferPanels::toggle(BufferPanel panel)
{
    const bool on = !isOn(panel);
    for (Panel& each : panels) each.on = false;
    panels[size_t(panel)].on = on;
    update();
}

WexaEditor* BufferPanels::fetch(BufferPanel panel)
{
    if (!listener) return nullptr;
    const WexaDataSource source =
        panel == BufferPanel::summary ? listener->getSummaryInterface() : listener->getInfoInterface();
    const WexaData data{source.track, source.container};
    std::unique_ptr<WexaEditor>& view = panels[size_t(panel)].view;
    if (view && view->data != data) view.reset();
    if (!isOn(panel)) return nullptr;
    if (!view && source.table && data.track) view = container.createEditor(data, source.table);
    return view.get();
}

void BufferPanels::update()
{
    const bool wasShown = shown != nullptr;
    if (shown) shown->setVisible(false);
    // Both panels are fetched, so that the hidden one doesn't keep a container that is gone.
    WexaEditor *summary = fetch(BufferPanel::summary), *info = fetch(BufferPanel::info);
    shown = summary ? summary : info;
    if (shown) shown->handleTrackChange(TrackChange::everything, true);
    if (shown || wasShown) onChange();
}

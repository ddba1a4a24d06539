// The editor host's life, and the one place where track slots, view indices and the numbers of messages are
// turned into each other.

#include "gui/bridge/editorHost.h"

#include "core/track/record.h"
#include "editors/container/cursor.h"
#include "editors/container/region.h"
#include "editors/container/widgets.h"
#include "gui/bridge/listener.h"
#include "gui/bridge/rearrangement.h"

#include <max/attributes.h>

namespace {

ContainerSettings initialSettings()
{
    ContainerSettings settings;
    settings.cursorLayer = settings.highlightLayer = settings.progressLayer = true;
    settings.bufferChooser.visible = true;
    return settings;
}

void setMuted(EditorContainer& editors, bool muted)
{
    editors.changeSettings([=](ContainerSettings& settings) { settings.listenerMuted = muted; });
}

}

ITavoEditorContainer::ITavoEditorContainer(ITavo& box)
    : owner(box), listener(std::make_unique<ITavoListener>(box, *this)),
      editorContainer(std::make_unique<EditorContainer>(listener.get(), initialSettings()))
{
    setVisible(true); // or no component is found under the mouse
    addAndMakeVisible(*editorContainer);
    editorContainer->cursor().addListener(listener.get());
    editorContainer->widgets().setBufferChooserListener(listener.get());
}

ITavoEditorContainer::~ITavoEditorContainer()
{
    rearranging = true;
    editorContainer->onLayerChanged = nullptr;
    setMuted(*editorContainer, true);
}

void ITavoEditorContainer::resized()
{
    editorContainer->setBounds(getLocalBounds());
}

int ITavoEditorContainer::getNumEditors() const
{
    return editorContainer->getNumEditors();
}

WexaEditor* ITavoEditorContainer::getEditor(ViewIndex view) const
{
    return editorContainer->getEditor(view);
}

ViewIndex ITavoEditorContainer::viewOfNumber(int number) const
{
    if (number < 1) return number == 0 ? audioView() : ViewIndex();
    const bool isBehindAudioView = audio.editor && audioView().value < number;
    return ViewIndex(isBehindAudioView ? number : number - 1);
}

int ITavoEditorContainer::numberOfView(ViewIndex view) const
{
    if (view.value < 0) return -1;
    if (view == audioView()) return 0;
    const bool isBehindAudioView = audio.editor && audioView() < view;
    return isBehindAudioView ? view.value : view.value + 1;
}

ViewIndex ITavoEditorContainer::viewOfSlot(TrackSlot slot) const
{
    if (slot.value < 0 || slot.value >= getNumSlots()) return {};
    return editorContainer->getEditorIndex(bindings[slot.value].editor);
}

TrackSlot ITavoEditorContainer::slotOfView(ViewIndex view) const
{
    const Binding* binding = bindingOf(view);
    return binding && binding != &audio ? TrackSlot(int(binding - bindings.data())) : TrackSlot();
}

ViewIndex ITavoEditorContainer::audioView() const
{
    return editorContainer->getEditorIndex(audio.editor);
}

ViewIndex ITavoEditorContainer::viewAround(const WexaEditor& part) const
{
    return &part.container == editorContainer.get() ? part.getViewIndex() : ViewIndex();
}

TavoTrack* ITavoEditorContainer::getViewTrack(ViewIndex view) const
{
    const Binding* binding = bindingOf(view);
    return binding ? binding->track : nullptr;
}

const ITavoEditorContainer::Binding* ITavoEditorContainer::bindingOf(ViewIndex view) const
{
    const WexaEditor* editor = getEditor(view);
    if (!editor) return nullptr;
    const auto found = std::ranges::find(bindings, editor, &Binding::editor);
    return found != bindings.end() ? &*found : &audio;
}

void ITavoEditorContainer::setRegion(ValueRange region)
{
    editorContainer->region().setRegion(region);
    listener->regionChanged(region);
}

void ITavoEditorContainer::setSelectedTimeRange(ViewIndex view, ValueRange times)
{
    if (getEditor(view))
        editorContainer->changeViews(view, {}, [=](WexaEditor& editor) {
            const double shift = editor.isSampled() && !editor.selectsTimes() ? editor.domain.shift : 0;
            editor.selectForPatch([&] { editor.setSelection({times.lower + shift, times.upper + shift}); });
        });
}

ITavoEditorContainer::Rearrangement::Rearrangement(ITavoEditorContainer& rearranged)
    : views(rearranged), batch(views.editors()), foremost(views.editors().getForemostEditor()),
      wasMuted(views.editors().isListenerMuted())
{
    views.rearranging = true;
    setMuted(views.editors(), true);
}

ITavoEditorContainer::Rearrangement::~Rearrangement()
{
    EditorContainer& editors = views.editors();
    // A box that was saved with a foremost view waits for that view's track.
    if (!foremost) {
        const ViewIndex saved(views.owner.settings.foremost);
        editors.setForemostEditor(editors.getEditor(saved) ? saved : ViewIndex(0));
    }
    setMuted(editors, wasMuted);
    views.rearranging = false;
    if (editors.getNumEditors() == 0) return;
    views.listener->domainChanged(editors.getDomain().shown);
    if (editors.getForemostEditorIndex().value != views.owner.settings.foremost)
        views.listener->foremostChanged(editors.getForemostEditorIndex());
}

// Keeps the views of an `itavo` box in line with its container, the current buffer and that buffer's buffer~.
//
// Configuration texts are applied after the container's lock was released, because an item may rename a
// track.

#include "core/support/hash.h"
#include "editors/container/domainEngine.h"
#include "editors/container/editorContainer.h"
#include "editors/container/valueAxes.h"
#include "editors/container/widgets.h"
#include "editors/framework/properties/text.h"
#include "gui/box/changes.h"
#include "gui/box/screen.h"
#include "gui/box/viewSlots.h"
#include "gui/box/work.h"
#include "gui/bridge/conversions.h"
#include "gui/properties/boxProperty.h"
#include "gui/tables/access.h"
#include "gui/tables/registry.h"

#include <max/max.h>

namespace {

using Arrival = ITavoEditorContainer::Arrival;

/** Applies a text that the box wrote itself, without errors in the console: items that no longer fit aren't
    the user's mistake. */
void applyQuietly(ITavo* x, ViewIndex view, std::string_view text)
{
    const t_atom_long verbose = x->obj.verbose.exchange(0);
    itavo_applyViewConfigText(x, view, text);
    x->obj.verbose = verbose;
}

/** Applies a text that a patch or a track brings along. It may have been made in another container, so lists
    of buffers that aren't in this one are left out. */
void applyFittingText(ITavo* x, ViewIndex view, const t_symbol* text)
{
    const WexaEditor* editor = x->views->getEditor(view);
    if (!editor) return;
    const juce::String fitting = withoutMissingBuffers(editor->getNumBuffers(), itavo_symbolToString(text));
    itavo_applyViewConfigText(x, view, fitting.toRawUTF8());
}

/** Applies a text from a saved patch. Older texts leave out bounds that were taken from the data. If such a
    text turns the view into another kind, the view still has the bounds of its former kind, so they are taken
    from the data again. */
void applySavedText(ITavo* x, ViewIndex view, const t_symbol* text)
{
    if (!x->views->getEditor(view)) return;
    const WexaGuiInterface* before = x->views->getEditor(view)->getInterface();
    applyFittingText(x, view, text);
    WexaEditor* editor = x->views->getEditor(view);
    if (!editor || editor->getInterface() == before || editor->usesColumnBounds()) return;
    const bool namesBounds = WexaEditor::getAttributeValue(itavo_symbolToString(text), "bounds").isNotEmpty();
    if (!namesBounds && editor->bounds.shown != editor->bounds.data) editor->refitBounds();
}

bool fitsTrack(const TavoTrack* track, const t_symbol* text)
{
    const juce::String interfaceName = WexaEditor::getAttributeValue(itavo_symbolToString(text), "interface");
    return itavo_trackSupportsInterface(track, itavo_stringToSymbol(interfaceName));
}

/** The text that the patch has saved for a new view: the text for its slot or, if that is taken, the text
    that an earlier view of the same name has got. Null if there is none. */
t_symbol* takeSavedText(ITavo* x, TrackSlot slot)
{
    const ViewIndex view = x->views->viewOfSlot(slot);
    const WexaEditor* editor = x->views->getEditor(view);
    if (!editor) return nullptr;
    t_symbol* name = itavo_stringToSymbol(editor->getEditorName());
    auto& texts = x->settings.viewConfig;
    auto& taken = x->settings.takenViewConfig;
    // A later track at this place gets a look of its own.
    if (size_t(slot.value) < texts.size() && *texts[slot.value]->s_name) {
        t_symbol* text = std::exchange(texts[slot.value], gensym(""));
        // When the track is made anew, the buffers may be others, so no list of hidden ones is kept for it.
        taken[name] = itavo_stringToSymbol(withoutMissingBuffers(0, itavo_symbolToString(text)));
        return text;
    }
    const auto found = taken.find(name);
    return found != taken.end() && fitsTrack(x->views->getViewTrack(view), found->second) ? found->second
                                                                                          : nullptr;
}

/** Applies the configuration texts that a slot's view needs. The text of the track replaces the box's own
    text for the slot, except while a saved box is being restored. */
void configureView(ITavo* x, TrackSlot slot, t_symbol* trackText, const Arrival& arrival)
{
    const ViewIndex view = x->views->viewOfSlot(slot);
    const t_symbol* saved = arrival.isNew ? takeSavedText(x, slot) : nullptr;
    if (arrival.isNew && x->settings.alignViewBounds) x->views->editors().valueAxes().refitBounds(view);
    applyQuietly(x, view, arrival.inherited.toRawUTF8());
    if (saved && (x->obj.initialising || !trackText))
        applySavedText(x, view, saved);
    else if (arrival.hasNewText)
        applyFittingText(x, view, trackText);
}

void setAudioBuffer(ITavo* x, t_object* buffer)
{
    t_object* old = itavo_getAudioBuffer(x);
    if (buffer == old) return;
    if (old) object_detach_byptr(old, x);
    if (buffer) object_attach_byptr(buffer, x); // to be notified when it is freed
    if (const WexaEditor* going = buffer ? nullptr : x->views->getEditor(x->views->audioView()))
        x->settings.audioViewConfig = itavo_stringToSymbol(going->getSavedDescription());
    x->views->setAudioBuffer(buffer);
    if (!old || !buffer) itavo_applyMainTrack(x, true); // its view has another index now
    if (!old && x->settings.audioViewConfig)
        applyQuietly(x, x->views->audioView(), x->settings.audioViewConfig->s_name);
    if (!old || !buffer) itavo_sortViews(x);
    itavo_schedule(x, ITavoTask::attributeLists);
}

/** Shows the buffer~ that belongs to the current buffer. Returns true if it is another one than before. */
bool followAudioBuffer(ITavo* x)
{
    AudioBufferArrayRef* buffers = &x->changes->audioBuffers;
    audioBufferArrayRef_setName(buffers, x->obj.data->name);
    {
        const ContainerLock lock(tavoObj_container(&x->obj));
        audioBufferArrayRef_setNumBuffers(buffers, tavoObj_container(&x->obj)->numBuffers);
    }
    const t_object* old = itavo_getAudioBuffer(x);
    setAudioBuffer(x, audioBufferArrayRef_getBuffer(buffers, x->obj.bufferIndex));
    return itavo_getAudioBuffer(x) != old;
}

void bindAndConfigureViews(ITavo* x)
{
    x->views->followBuffers();
    TavoContainer* container = tavoObj_container(&x->obj);
    std::vector<ViewSlot> slots;
    std::vector<Arrival> arrivals;
    int numTracks = 0;
    {
        const ContainerLock lock(container);
        slots = itavo_readViewSlots(x->obj.data, x->obj.bufferIndex);
        arrivals = x->views->bindViews(slots);
        numTracks = container->numTracks;
    }
    for (int slot = 0; slot < int(slots.size()); slot++)
        configureView(x, TrackSlot(slot), slots[slot].text, arrivals[slot]);
    if (numTracks >= itavoMaxTrackViews && x->obj.verbose)
        object_warn(&x->obj.object, "itavo is showing first %d of %d tracks", itavoMaxTrackViews, numTracks);
}

}

t_object* itavo_getAudioBuffer(const ITavo* x)
{
    return x->views->getAudioBuffer();
}

void itavo_rebuildViews(ITavo* x)
{
    itavo_unschedule(x, ITavoTask::rebuildViews);
    const ITavoEntry entry(x);
    EditorContainer& editors = x->views->editors();
    tavoObj_listenToTracks(&x->obj); // first, so that no commit is missed while the tracks are read
    {
        const EditorContainer::Batch batch(editors);
        followAudioBuffer(x);
        bindAndConfigureViews(x);
        if (const int mode = x->settings.autoBounds; mode > 0)
            editors.changeViews(allViews, {},
                                [=](WexaEditor& editor) { return editor.setMainAutoBounds(mode); });
        for (const ITavoTask askedByTexts : {ITavoTask::viewOrder, ITavoTask::viewBounds})
            itavo_unschedule(x, askedByTexts);
        itavo_sortViews(x);
        editors.clearBufferImages();
        editors.widgets().updateBufferChooser();
        editors.rearrange(asBeforeIf(!editors.domainEngine().showsWholeDomain()));
        if (editors.getNumEditors() > 0)
            if (const auto awaited = std::exchange(x->screen->awaitedDomain, {}))
                editors.domainEngine().setDomain(*awaited);
    }
    for (const char* name : {"vieworder", "foremost", "viewconfig"}) itavo_touch(x, gensym(name));
    itavo_schedule(x, ITavoTask::attributeLists);
    itavo_refreshLayers(x);
}

void itavo_bufferIndexChanged(ITavo* x)
{
    EditorContainer& editors = x->views->editors();
    const bool isZoomed = !editors.domainEngine().isDomainZoomOne();
    const ValueRange shown = editors.getDomain().shown;
    followAudioBuffer(x);
    x->views->rebindViewsToBuffer();
    editors.rearrange(SeenDomain::all);
    for (const auto& view : editors.getEditors()) view->setReferenceBufferIndex(x->obj.bufferIndex);
    itavo_touch(x, gensym("view_foremostvisiblebuffer"));
    if (isZoomed) itavo_showDomainAgain(x, shown);
    itavo_refreshLayers(x);
}

void itavo_refreshAudioView(ITavo* x)
{
    const bool hadAudioView = itavo_getAudioBuffer(x);
    EditorContainer& editors = x->views->editors();
    if (followAudioBuffer(x)) editors.rearrange(asBeforeIf(!editors.domainEngine().isDomainZoomOne()));
    if (!hadAudioView) editors.setForemostEditor(x->views->audioView());
    x->views->takeTiming(x->views->audioView());
    x->changes->audio.note(TrackChange::everything);
    editors.clearBufferImages(); // a buffer~ may belong to all buffers
    itavo_invalidateLayers(x);
}

void itavo_dropAudioView(ITavo* x)
{
    const ITavoEntry entry(x);
    setAudioBuffer(x, nullptr);
    itavo_schedule(x, ITavoTask::audioView);
    itavo_refreshLayers(x);
}

/** An index without a view changes nothing, unless the box has no views yet: then it is kept for them. */
void itavo_setForemost(ITavo* x, ViewIndex view)
{
    if (x->views->getNumEditors() > 0 && !x->views->getEditor(view)) return;
    x->views->editors().setForemostEditor(view);
    x->settings.foremost = x->settings.viewTrack = view.value;
    itavo_touch(x, gensym("foremost"));
    itavo_schedule(x, ITavoTask::attributeLists);
    itavo_touchViewAttributes(x);
    itavo_refreshLayers(x);
}

void itavo_refreshViewBoundsTask(ITavo* x)
{
    x->views->editors().valueAxes().refitBounds(allViews);
    itavo_refreshLayers(x);
}

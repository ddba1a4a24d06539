// What the user does to the container from the editors: adding and deleting tracks and buffers, and the clipboard.
//
// These are the container's own operations, so the views hear of them as of anybody's: through the listeners,
// after the event that asked for them is over.

#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/messages/bodies.h"
#include "core/container/listeners.h"
#include "core/support/hash.h"
#include "core/track/time.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "gui/bridge/listener.h"

#include <max/max.h>

namespace {

void send(ITavo* x, TavoMessageBody* body, const char* message, std::initializer_list<int> numbers)
{
    if (x->host->editors().isLocked()) return;
    std::vector<t_atom> atoms;
    for (const int number : numbers) atoms.push_back(tavoAtom_fromLong(number));
    body(tavoObj_dataContext(&x->obj), gensym(message), long(atoms.size()), atoms.data());
}

/** Where a clipboard key was pressed: in a view, in its pane for one buffer, or in a column that is open alone. */
struct Pane
{
    Pane(ITavo* x, const WexaEditor& pressed)
        : view(&pressed.container == &x->host->editors() ? pressed.getViewIndex() : ViewIndex()),
          editor(x->host->getEditor(view)), buffer(x->obj.bufferIndex)
    {
        if (!editor) return;
        const std::vector<WexaEditor*> panes = editor->getShownSubEditors();
        const auto found = std::ranges::find_if(
            panes, [&](const WexaEditor* pane) { return pane == &pressed || pane->isParentOf(&pressed); });
        if (found != panes.end()) {
            editor = *found;
            buffer = int(found - panes.begin());
        }
        if (editor->getOpenedEditor() == &pressed) editor = editor->getOpenedEditor();

        if (editor->isSampled()) shift = editor->domain.shift;
    }

    /** The time in the data of one that the editor's selection tells. */
    double dataTime(double selected) const { return selected - shift; }
    double endOfSamples() const
    {
        return dataTime(editor->getFrameOrigin(editor->data) +
                        editor->getNumElements(editor->data) * editor->domain.scale);
    }
    /** Of the audio view only. */
    t_object* audioBuffer() const { return static_cast<t_object*>(editor->data.track); }

    void select(ValueRange times) const
    {
        editor->setSelection(times);
        editor->refresh(true, false);
    }

    const ViewIndex view;
    WexaEditor* editor; // null: none of the views, as in the buffer chooser's strip
    int buffer;
    double shift = 0;
};

/** Of one track or, without a slot, of all. A cut that reaches the end takes the last frame, too. */
void copyTracks(ITavo* x, int buffer, TrackSlot slot, ValueRange times, bool cut, double end)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const double duration = std::max(times.extent(), 0.0);
    if (cut)
        tavoObj_cutToClipboard(context, buffer, slot.value, times.lower, duration, times.upper >= end);
    else
        tavoObj_copyToClipboard(context, buffer, slot.value, times.lower, duration, false);
}

/** Samples are copied as they are cut, and for as long as they last: a paste over them then moves nothing. */
void copySelection(ITavo* x, const Pane& pane, ValueRange times, bool cut)
{
    const TrackSlot slot = x->host->slotOfView(pane.view);
    if (!pane.editor->isSampled())
        return copyTracks(x, pane.buffer, slot, times, cut, pane.editor->getDataDomain().upper);
    const double lastSample = pane.endOfSamples() - pane.editor->domain.scale;
    const bool toEnd = times.upper > lastSample - pane.editor->domain.scale / 2; // whatever the rounding
    const double end = toEnd ? pane.endOfSamples() : times.upper;
    (cut ? tavoObj_cutToClipboard : tavoObj_copySpanToClipboard)(tavoObj_context(&x->obj), pane.buffer,
                                                                 slot.value, times.lower,
                                                                 std::max(end - times.lower, 0.0), toEnd);
}

/** What the clipboard holds now. */
struct Clip
{
    Clip()
    {
        const TavoClipboardGuard clipboard;
        duration = clipboard->duration;
        isTrack = clipboard->isTrack;
        numTracks = clipboard->container.numTracks;
        hasSound = clipboard->fromAudioBuffer;
    }

    double duration;
    bool isTrack;
    int numTracks;
    bool hasSound;
};

/** Each of these answers whether anything was pasted. `alignOthers` makes the same room in the other tracks. */
bool pasteOneTrack(ITavo* x, const Pane& pane, ValueRange times, bool alignOthers, bool overwrite)
{
    const int index = x->host->slotOfView(pane.view).value;
    TavoTrack* source = tavoClipboard_retainTrackFor(tavoObj_container(&x->obj), index);
    if (!source) return false;
    const double pasted =
        tavoObj_pasteBufferFromClipboard(tavoObj_context(&x->obj), pane.buffer, index, times.lower,
                                         times.extent(), source, 0, Clip().duration, alignOthers, overwrite);
    tavoTrack_release(source);
    return pasted > 0;
}

/** The clipboard's first track goes to the buffer~ when it is a sound that no track of the container stands for. */
bool pasteBuffer(ITavo* x, int buffer, ValueRange times, bool overwrite)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const Clip clip;
    const bool hasSound =
        itavo_getAudioBuffer(x) && (clip.hasSound || clip.numTracks > x->host->getNumSlots());
    const TavoClipboardSound sound(context, hasSound ? buffer : -1);
    const bool isSoundPasted = sound && sound.paste(times.lower, times.extent(), false);
    if (sound && clip.numTracks == 1) return isSoundPasted;
    return tavoObj_pasteTrackFromClipboard(context, buffer, -1, times.lower, times.extent(), overwrite) > 0;
}

/** Answers the pasted duration, or none above 0. */
double pasteIntoView(ITavo* x, const Pane& pane, ValueRange times, bool overwrite)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const TrackSlot slot = x->host->slotOfView(pane.view);
    const Clip clip;
    if (slot.value < 0)
        return tavoClipboard_pasteAudioBuffer(context, pane.audioBuffer(), times.lower, times.extent(),
                                              false);
    if (clip.isTrack)
        return tavoObj_pasteTrackFromClipboard(context, pane.buffer, slot.value, times.lower, times.extent(),
                                               overwrite);
    return pasteOneTrack(x, pane, times, false, overwrite) ? clip.duration : 0;
}

}

void ITavoListener::addTrack()
{
    send(x, maxTavo_addTrack, "addtrack", {1});
}

void ITavoListener::addBuffer()
{
    send(x, maxTavo_addBuffer, "addbuffer", {});
}

void ITavoListener::deleteTrack(ViewIndex view)
{
    const TrackSlot slot = host.slotOfView(view);
    if (slot.value >= 0)
        send(x, maxTavo_removeTrack, "removetrack", {getCurrentBufferIndex() + 1, slot.value + 1});
}

void ITavoListener::deleteBuffer(int buffer)
{
    send(x, maxTavo_removeBuffer, "removebuffer", {buffer + 1});
}

void ITavoListener::copyToClipboard(const WexaEditor& pressed, double start, double duration, bool cut)
{
    EditorContainer& editors = host.editors();
    const Pane pane(x, pressed);
    if (const double time = pane.dataTime(start); pane.editor && time >= 0 && duration > 0) {
        if (pane.view == host.audioView()) { // its cut only copies
            tavoClipboard_copyAudioBuffer(pane.audioBuffer(), time, duration, false);
            return;
        }
        copySelection(x, pane, {time, time + duration}, cut);
        if (cut) pane.select({start, start});
    } else if (editors.region().hasRegion()) {
        const auto [from, to] = editors.getRegionBounds();
        const double end = editors.getDomainBoundsMax();
        copyTracks(x, pane.buffer, TrackSlot(), {from, std::min(to, end)}, cut, end);
        if (cut) {
            tavoContainer_notify(tavoObj_container(&x->obj), TavoBufferCutted, -1, -1);
            host.setRegion({from, from});
        }
    }
    if (cut) itavo_refreshLayers(x);
}

void ITavoListener::pasteFromClipboard(const WexaEditor& pressed, double time, double duration,
                                       bool overwrite)
{
    EditorContainer& editors = host.editors();
    const Pane pane(x, pressed);
    if (!pane.editor) return;
    const Clip clip;
    if (editors.region().hasRegion() && !(clip.isTrack && pane.view == host.audioView())) {
        const ValueRange region = editors.getRegionBounds();
        if (clip.isTrack ? pasteOneTrack(x, pane, region, true, overwrite)
                         : pasteBuffer(x, pane.buffer, region, overwrite))
            showRegion({region.lower, region.lower + clip.duration});
    } else {
        // Without a selection, a view of samples tells a time before its first frame.
        if (pane.editor->isSampled()) time = std::max(time, pane.editor->getFrameOrigin(pane.editor->data));
        const double start = pane.dataTime(time);
        const double pasted = pasteIntoView(x, pane, {start, start + std::max(duration, 0.0)}, overwrite);
        if (pasted > 0) pane.select({time, time + pasted});
    }
    itavo_refreshLayers(x);
}

void ITavoListener::showRegion(ValueRange region)
{
    host.setRegion(region);
    object_attr_setlong(x, gensym("region_visible"), 1);
}

void ITavoListener::pasteAsNewBuffer()
{
    tavoObj_addBufferPaste(&x->obj, gensym("addbufferpaste"), 0, nullptr);
    if (const Clip clip; clip.numTracks > 0) host.setRegion({0, clip.duration});
}

void ITavoListener::pasteAsNewTrack()
{
    tavoObj_addTrackPaste(&x->obj, gensym("addtrackpaste"), 0, nullptr);
}

// Changes that the user makes to the container in the editors: adding and deleting tracks and buffers, and
// the clipboard.
//
// They use the container's own operations. So the views learn of these changes as of all others: through the
// box's listeners, after the mouse or key event is over.

#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/messages/bodies.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/support/hash.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "gui/bridge/listener.h"
#include "gui/tables/access.h"

#include <max/max.h>

#include <memory>

namespace {

void send(ITavo* x, TavoMessageBody* body, const char* message, std::initializer_list<int> numbers)
{
    if (x->views->editors().isLocked()) return;
    std::vector<t_atom> atoms;
    for (const int number : numbers) atoms.push_back(tavoAtom_fromLong(number));
    body(tavoObj_dataContext(&x->obj), gensym(message), long(atoms.size()), atoms.data());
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

using TrackHold = std::unique_ptr<TavoTrack, decltype([](TavoTrack* track) { tavoTrack_release(track); })>;

/** The span that a paste replaces. With `overwrite` (the shift key) it is as long as what is pasted. */
TavoSpan spanToReplace(const Pane& pane, TavoSpan span, double pastedDuration, bool overwrite)
{
    if (!overwrite || pastedDuration == span.end - span.start) return span;
    span.end = span.start + pastedDuration;
    if (pane.editor->isSampled()) return span;
    const FrameAccess elements(*pane.editor->getInterface(), pane.editor->data);
    span.count = std::max(elements.firstAfter(span.end) - span.first, 0);
    return span;
}

/** The track on the clipboard that is pasted into the track of the view, or null if there is none. */
TrackHold clippedTrackFor(ITavo* x, const Pane& pane)
{
    return TrackHold(
        tavoClipboard_retainTrackFor(tavoObj_container(&x->obj), x->views->slotOfView(pane.view).value));
}

/** Returns the pasted duration; it isn't above 0 if nothing was pasted. */
double pasteIntoView(ITavo* x, const Pane& pane, const TavoSpan& replaced, const Clip& clip)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const double duration = replaced.end - replaced.start;
    if (pane.isAudio) {
        const double fromFirstToLast = tavoClipboard_pasteAudioBuffer(
            context, static_cast<t_object*>(pane.editor->data.track), replaced.start, duration, false);
        return fromFirstToLast > 0 ? fromFirstToLast + pane.editor->domain.scale : 0;
    }
    const TavoPastePlace place{.buffer = pane.buffer,
                               .trackIndex = x->views->slotOfView(pane.view).value,
                               .time = replaced.start,
                               .duration = duration,
                               .first = replaced.first,
                               .count = replaced.count};
    if (clip.isTrack) return tavoObj_pasteTrackFromClipboard(context, place);
    const TrackHold source = clippedTrackFor(x, pane);
    const bool isPasted =
        source && tavoObj_pasteBufferFromClipboard(context, place, source.get(), clip.duration,
                                                   TavoPasteBeside::stays) > 0;
    return isPasted ? clip.duration : 0;
}

/** Pastes the clipboard's only track into the track of the view. The other tracks make room for it. */
bool pasteTrackIntoRegion(ITavo* x, const Pane& pane, const RegionSpan& region, const Clip& clip,
                          bool overwrite)
{
    const TrackHold source = clippedTrackFor(x, pane);
    const TavoPastePlace place{pane.buffer, x->views->slotOfView(pane.view).value, region.span.start,
                               region.lasting};
    return source && tavoObj_pasteBufferFromClipboard(
                         tavoObj_context(&x->obj), place, source.get(), clip.duration,
                         overwrite ? TavoPasteBeside::isKept : TavoPasteBeside::makesRoom) > 0;
}

/** Pastes a copied buffer over a region. If the clipboard holds the sound of a buffer~, or more tracks than
    the container has, its first track goes to the buffer~ and the others to the tracks. */
bool pasteBufferIntoRegion(ITavo* x, int buffer, const RegionSpan& region, const Clip& clip, bool overwrite)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const bool hasSound =
        itavo_getAudioBuffer(x) && (clip.hasSound || clip.numTracks > x->views->getNumSlots());
    const TavoClipboardSound sound(context, hasSound ? buffer : -1);
    const bool isSoundPasted = sound && sound.paste(region.span.start, region.lasting, false);
    if (sound && clip.numTracks == 1) return isSoundPasted;
    return tavoObj_pasteTrackFromClipboard(
               context, {buffer, -1, region.span.start, overwrite ? clip.duration : region.lasting}) > 0;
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
    const TrackSlot slot = views.slotOfView(view);
    if (slot.value >= 0)
        send(x, maxTavo_removeTrack, "removetrack", {getCurrentBufferIndex() + 1, slot.value + 1});
}

void ITavoListener::deleteBuffer(int buffer)
{
    send(x, maxTavo_removeBuffer, "removebuffer", {buffer + 1});
}

std::optional<ValueRange> ITavoListener::getDrawnRegion() const
{
    const EditorContainer& editors = views.editors();
    const bool isDrawn = editors.isRegionVisible() && editors.region().hasRegion();
    return isDrawn ? std::optional(editors.getRegionBounds()) : std::nullopt;
}

void ITavoListener::copyToClipboard(const WexaEditor& pressed, bool cut)
{
    placeOfCut.reset();
    const Pane pane(x, pressed);
    if (const std::optional<TavoSpan> span = pane.getSelection())
        copySelection(pane, *span, cut);
    else if (const std::optional<ValueRange> region = getDrawnRegion(); region && region->extent() > 0)
        copyRegion(pane.buffer, *region, cut);
    if (cut) itavo_refreshLayers(x);
}

/** In the audio view, cutting only copies. */
void ITavoListener::copySelection(const Pane& pane, const TavoSpan& span, bool cut)
{
    const double duration = span.end - span.start;
    if (pane.isAudio) {
        tavoClipboard_copyAudioBuffer(static_cast<t_object*>(pane.editor->data.track), span.start, duration,
                                      false);
        return;
    }
    const bool isDone = (cut ? tavoObj_cutToClipboard : tavoObj_copySpanToClipboard)(
        tavoObj_context(&x->obj), pane.buffer, views.slotOfView(pane.view).value, span, duration);
    if (!cut || !isDone) return;
    const TavoSpan place = pane.getPlaceOfCut(span);
    pane.selectPlace(place);
    placeOfCut = {pane.editor, place, pane.editor->getSelection().domain, getDrawnRegion()};
}

void ITavoListener::copyRegion(int buffer, ValueRange region, bool cut)
{
    const RegionSpan covered(x, buffer, region);
    if (covered.duration <= 0) return; // it lies behind the end of the axis
    (cut ? tavoObj_cutToClipboard : tavoObj_copySpanToClipboard)(tavoObj_context(&x->obj), buffer, -1,
                                                                 covered.span, covered.duration);
    if (!cut) return;
    tavoContainer_notify(tavoObj_container(&x->obj), TavoBufferCutted, -1, -1);
    views.setRegion({region.lower, region.lower});
}

/** The place of the last cut, or no value if the user has selected something else since. A score shows the
    place by selecting the note after it, which doesn't count as a selection by the user. */
std::optional<TavoSpan> ITavoListener::getPlaceOfCut(const Pane& pane) const
{
    if (!placeOfCut || placeOfCut->view != pane.editor || placeOfCut->region != getDrawnRegion()) return {};
    const Indices selected = pane.editor->getSelectionData();
    const bool isStill = selected.empty() ? pane.editor->getSelection().domain == placeOfCut->selected
                                          : selected == Indices{placeOfCut->place.first};
    return isStill ? std::optional(placeOfCut->place) : std::nullopt;
}

void ITavoListener::pasteFromClipboard(const WexaEditor& pressed, bool overwrite)
{
    const Pane pane(x, pressed);
    if (!pane.editor) return;
    const Clip clip;
    std::optional<TavoSpan> span = getPlaceOfCut(pane);
    if (!span) span = pane.getSelection();
    placeOfCut.reset();
    const std::optional<ValueRange> region = getDrawnRegion();
    if (!span && region && !(clip.isTrack && pane.isAudio)) {
        const RegionSpan covered(x, pane.buffer, *region);
        if (clip.isTrack ? pasteTrackIntoRegion(x, pane, covered, clip, overwrite)
                         : pasteBufferIntoRegion(x, pane.buffer, covered, clip, overwrite))
            showRegion({region->lower, region->lower + clip.duration});
    } else {
        const TavoContext context = tavoObj_context(&x->obj);
        std::optional<TavoClipboardSound> notPasted; // a track doesn't get the sound of a copied buffer
        if (!pane.isAudio) notPasted.emplace(context, -1);
        const TavoSpan replaced =
            spanToReplace(pane, span ? *span : pane.getPlace(), clip.duration, overwrite);
        const TrackHold source = pane.isAudio ? nullptr : clippedTrackFor(x, pane);
        const double pasted = pasteIntoView(x, pane, replaced, clip);
        if (pasted > 0) pane.selectPasted(replaced, pasted, source ? source->size : 0);
    }
    itavo_refreshLayers(x);
}

void ITavoListener::showRegion(ValueRange region)
{
    views.setRegion(region);
    object_attr_setlong(x, gensym("region_visible"), 1);
}

void ITavoListener::pasteAsNewBuffer()
{
    tavoObj_addBufferPaste(&x->obj, gensym("addbufferpaste"), 0, nullptr);
    if (const Clip clip; clip.numTracks > 0) views.setRegion({0, clip.duration});
}

void ITavoListener::pasteAsNewTrack()
{
    tavoObj_addTrackPaste(&x->obj, gensym("addtrackpaste"), 0, nullptr);
}

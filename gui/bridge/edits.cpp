// Changes that the user makes to the container in the editors: adding and deleting tracks and buffers, and
// the clipboard.
//
// They use the container's own operations. So the views learn of these changes as of all others: through the
// box's listeners, after the mouse or key event is over.

#include "container/clipboard/audioBuffer.h"
#include "container/clipboard/store.h"
#include "container/messages/bodies.h"
#include "core/container/listeners.h"
#include "core/container/paste.h"
#include "core/support/hash.h"
#include "core/track/time.h"
#include "editors/container/editorContainer.h"
#include "editors/container/region.h"
#include "gui/box/changes.h"
#include "gui/bridge/listener.h"
#include "gui/tables/access.h"

#include <max/max.h>

#include <cmath>
#include <limits>

/** What the clipboard holds now. */
struct ClipboardContent
{
    ClipboardContent()
    {
        const TavoClipboardGuard clipboard;
        start = clipboard->start;
        duration = clipboard->duration;
        isTrack = clipboard->isTrack;
        numTracks = clipboard->container.numTracks;
        hasSound = clipboard->fromAudioBuffer;
        for (int t = 0; t < numTracks; t++) {
            const TavoTrack* track = tavoContainer_getTrack(&clipboard->container, 0, t);
            holdsEnd |= track->timeTags && track->size > 0 &&
                        tavoTrack_getLastTime(track) >= duration - TavoSpanTolerance;
        }
    }

    double start; // of the copied range in its own track
    double duration;
    bool isTrack;
    int numTracks;
    bool hasSound;
    bool holdsEnd = false; // an element lies at the very end
};

namespace {

void send(ITavo* x, TavoMessageBody* body, const char* message, std::initializer_list<int> numbers)
{
    if (x->views->editors().isLocked()) return;
    std::vector<t_atom> atoms;
    for (const int number : numbers) atoms.push_back(tavoAtom_fromLong(number));
    body(tavoObj_dataContext(&x->obj), gensym(message), long(atoms.size()), atoms.data());
}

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

/** Whether the span is empty, and only marks a place for pasting. */
bool isPlace(const TavoSpan& span)
{
    return span.count == 0 && span.end <= span.start;
}

bool areSame(ValueRange a, ValueRange b)
{
    constexpr double roundingError = 1e-6; // ms
    return std::abs(a.lower - b.lower) < roundingError && std::abs(a.upper - b.upper) < roundingError;
}

/** Whether each track of the buffer has a counterpart among the copied tracks. */
bool fitsAllTracks(ITavo* x, int buffer)
{
    const TavoClipboardSound notCounted(tavoObj_context(&x->obj), -1);
    const TavoClipboardGuard clipboard;
    const ContainerLock lock(tavoObj_container(&x->obj));
    return tavoContainer_canPasteBuffer(tavoObj_container(&x->obj), buffer, &clipboard->container, 0);
}

/** Where the buffer begins if it is still empty. No value if a track has frames, or the buffer~ has sound. */
std::optional<double> getStartIfEmpty(ITavo* x, int buffer)
{
    if (tavoAudioBuffer_hasSound(itavo_getAudioBuffer(x))) return {};
    double start = 0;
    TavoContainer* container = tavoObj_container(&x->obj);
    const ContainerLock lock(container);
    for (int i = 0; i < container->numTracks; i++) {
        const TavoTrack* track = tavoContainer_getTrack(container, buffer, i);
        if (track && track->size > 0) return {};
        if (track) start = std::max(start, tavoTrack_getBeginTime(track));
    }
    return start;
}

/** Tells a view by how much a cut or a paste has moved the pasted frames, and by how much the frames behind
    them. */
void moveAlong(WexaEditor& editor, FrameRange pasted, double pastedBy, double othersBy)
{
    editor.framesMoved(pasted, pastedBy);
    editor.framesMoved({pasted.end(), std::numeric_limits<int>::max()}, othersBy);
}

/** The track on the clipboard that is pasted into the track of the view, or null if there is none. */
TavoOwnedTrack clippedTrackFor(ITavo* x, const Pane& pane)
{
    return TavoOwnedTrack(
        tavoClipboard_retainTrackFor(tavoObj_container(&x->obj), x->views->slotOfView(pane.view).value));
}

/** Returns the pasted duration; it isn't above 0 if nothing was pasted. */
double pasteIntoView(ITavo* x, const Pane& pane, const TavoSpan& replaced, const ClipboardContent& clip)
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
    const TavoOwnedTrack source = clippedTrackFor(x, pane);
    const bool isPasted =
        source && tavoObj_pasteBufferFromClipboard(context, place, source.get(), clip.duration,
                                                   TavoPasteBeside::stays) > 0;
    return isPasted ? clip.duration : 0;
}

/** Pastes the clipboard's only track into the track of the view. The other tracks make room for it. */
bool pasteTrackIntoRegion(ITavo* x, const Pane& pane, const RegionSpan& region, const ClipboardContent& clip,
                          bool overwrite)
{
    const TavoOwnedTrack source = clippedTrackFor(x, pane);
    const TavoPastePlace place{pane.buffer, x->views->slotOfView(pane.view).value, region.span.start,
                               region.replaced};
    return source && tavoObj_pasteBufferFromClipboard(
                         tavoObj_context(&x->obj), place, source.get(), clip.duration,
                         overwrite ? TavoPasteBeside::isKept : TavoPasteBeside::makesRoom) > 0;
}

/** Pastes a copied buffer over a region. If the clipboard holds the sound of a buffer~, or more tracks than
    the container has, its first track goes to the buffer~ and the others to the tracks. */
bool pasteBufferIntoRegion(ITavo* x, int buffer, const RegionSpan& region, const ClipboardContent& clip)
{
    const TavoContext context = tavoObj_context(&x->obj);
    const bool hasSound =
        itavo_getAudioBuffer(x) && (clip.hasSound || clip.numTracks > x->views->getNumSlots());
    const TavoClipboardSound sound(context, hasSound ? buffer : -1);
    const bool isSoundPasted = sound && sound.paste(region.span.start, region.replaced, false);
    if (sound && clip.numTracks == 1) return isSoundPasted;
    return tavoObj_pasteTrackFromClipboard(context, {buffer, -1, region.span.start, region.replaced}) > 0;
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

std::optional<TavoSpan> ITavoListener::getLeftSpan(const Pane& pane) const
{
    if (!leftSpan || leftSpan->view != pane.editor || leftSpan->region != getDrawnRegion() ||
        !areSame(leftSpan->selected, pane.editor->getSelection().domain))
        return {};
    const size_t numSelected = pane.editor->getSelectionData().size();
    const void* track = pane.editor->data.track;
    if (leftSpan->track == track && leftSpan->numSelected == numSelected)
        return pane.findAgain(leftSpan->span);
    // A cut selects the element behind its place. The place still counts when that selection is gone, and
    // then also in another take, unless a region is drawn or a place was chosen there.
    const bool isChosenHere = leftSpan->region || pane.editor->isPlaceOfThisTrack();
    if (!isPlace(leftSpan->span) || numSelected > 0 || (leftSpan->track != track && isChosenHere)) return {};
    return pane.findAgain(leftSpan->span);
}

bool ITavoListener::isAsLeft(const WexaEditor& view) const
{
    return leftSpan && leftSpan->view == &view && areSame(leftSpan->selected, view.getSelection().domain) &&
           leftSpan->numSelected == view.getSelectionData().size();
}

double ITavoListener::getPlaceToLeave(const WexaEditor& view) const
{
    const bool isBehindCut = isAsLeft(view) && isPlace(leftSpan->span) && leftSpan->numSelected > 0;
    return isBehindCut ? leftSpan->span.start : view.getSelection().domain.lower;
}

void ITavoListener::viewReplaced(const WexaEditor& old, const WexaEditor& made)
{
    if (!leftSpan || leftSpan->view != &old) return;
    const bool wasAsLeft = isAsLeft(old);
    leftSpan->view = &made;
    if (!wasAsLeft) return;
    // The selection was handed on, but it may have another extent in this view.
    leftSpan->selected = made.getSelection().domain;
    leftSpan->numSelected = made.getSelectionData().size();
}

void ITavoListener::noteLeftSpan(const Pane& pane, const TavoSpan& span)
{
    leftSpan = {pane.editor,
                pane.editor->data.track,
                span,
                pane.editor->getSelection().domain,
                pane.editor->getSelectionData().size(),
                getDrawnRegion()};
}

RegionSpan ITavoListener::findRegion(int buffer, ValueRange region) const
{
    const bool isPasted = pastedRegion && region == ValueRange{pastedRegion->start, pastedRegion->end};
    return isPasted ? RegionSpan(*pastedRegion) : RegionSpan(x, buffer, region);
}

void ITavoListener::copyToClipboard(const WexaEditor& pressed, bool cut)
{
    const Pane pane(x, pressed);
    std::optional<TavoSpan> span = getLeftSpan(pane);
    const bool isPasted = span && !isPlace(*span);
    if (!isPasted) span = pane.getSelection();
    if (cut || !isPasted) leftSpan.reset();
    if (span)
        copySelection(pane, *span, cut);
    else if (const std::optional<ValueRange> region = getDrawnRegion(); region && region->extent() > 0)
        copyRegion(pane.buffer, *region, cut);
    if (cut) itavo_refreshLayers(x);
}

/** Tells the views of all tracks by how much a cut or a paste at a time has moved their frames. */
void ITavoListener::moveAllAlong(double time, bool isPaste, double pastedBy, double othersBy)
{
    for (int slot = 0; slot < views.getNumSlots(); slot++) {
        WexaEditor* editor = views.getEditor(views.viewOfSlot(TrackSlot(slot)));
        if (!editor || !editor->getInterface()->isTimeTagged(editor->data)) continue;
        const TavoOwnedTrack source(isPaste ? tavoClipboard_retainTrackFor(tavoObj_container(&x->obj), slot)
                                            : nullptr);
        const int first = FrameAccess(*editor->getInterface(), editor->data).firstAtOrAfter(time);
        moveAlong(*editor, {first, source ? source->size : 0}, pastedBy, othersBy);
    }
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
    pane.selectPlaceOfCut(place);
    moveAlong(*pane.editor, {place.first, 0}, 0, -duration);
    noteLeftSpan(pane, place);
}

void ITavoListener::copyRegion(int buffer, ValueRange region, bool cut)
{
    const RegionSpan covered = findRegion(buffer, region);
    if (covered.duration <= 0) return; // it lies behind all data
    const TavoContext context = tavoObj_context(&x->obj);
    (cut ? tavoObj_cutToClipboard : tavoObj_copySpanToClipboard)(context, buffer, -1, covered.span,
                                                                 covered.duration);
    tavoAudioBuffer_warnThatItStays(context, buffer, region.lower);
    if (!cut) return;
    tavoContainer_notify(tavoObj_container(&x->obj), TavoBufferCutted, -1, -1);
    views.setRegion({region.lower, region.lower});
    itavo_schedule(x, ITavoTask::domainReset);
    moveAllAlong(region.lower, false, 0, -covered.duration);
}

void ITavoListener::pasteFromClipboard(const WexaEditor& pressed, bool overwrite)
{
    const Pane pane(x, pressed);
    if (!pane.editor) return;
    std::optional<TavoSpan> span = getLeftSpan(pane);
    if (!span) span = pane.getSelection();
    leftSpan.reset();
    std::optional<ValueRange> region = getDrawnRegion();
    const ClipboardContent clip;
    // What was copied from all tracks goes back into all of them, unless something is selected here.
    if (!clip.isTrack && (span ? isPlace(*span) : !region) && fitsAllTracks(x, pane.buffer)) {
        double time = pane.getShownTime((span ? *span : pane.getPlace()).start);
        // In an empty take, a place that was chosen in another one would only leave silence before the paste.
        if (!pane.holdsSamples() && !pane.editor->isPlaceOfThisTrack())
            time = getStartIfEmpty(x, pane.buffer).value_or(time);
        region = {time, time};
        span.reset();
    }
    x->changes->isPastingByHand = true;
    if (!span && region && !(clip.isTrack && pane.isAudio))
        pasteOverRegion(pane, *region, clip, overwrite);
    else
        pasteOverSpan(pane, spanToReplace(pane, span ? *span : pane.getPlace(), clip.duration, overwrite),
                      clip);
    x->changes->isPastingByHand = false;
    itavo_refreshLayers(x);
}

void ITavoListener::pasteOverRegion(const Pane& pane, ValueRange region, const ClipboardContent& clip,
                                    bool overwrite)
{
    RegionSpan covered = findRegion(pane.buffer, region);
    if (overwrite) covered.replaced = clip.duration;
    if (!(clip.isTrack ? pasteTrackIntoRegion(x, pane, covered, clip, overwrite)
                       : pasteBufferIntoRegion(x, pane.buffer, covered, clip)))
        return;
    if (!views.viewsMatchTracks()) views.rebindViewsToBuffer();
    if (!clip.isTrack) {
        moveAllAlong(region.lower, true, region.lower - clip.start, clip.duration - covered.replaced);
        itavo_schedule(x, ITavoTask::domainReset);
    }
    const double end = region.lower + clip.duration;
    pastedRegion = {.start = region.lower, .end = end, .inclusive = clip.holdsEnd};
    views.setRegion({region.lower, end});
    object_attr_setlong(x, gensym("region_visible"), 1);
}

void ITavoListener::pasteOverSpan(const Pane& pane, const TavoSpan& replaced, const ClipboardContent& clip)
{
    const TavoContext context = tavoObj_context(&x->obj);
    std::optional<TavoClipboardSound> notPasted; // a track doesn't get the sound of a copied buffer
    if (!pane.isAudio) notPasted.emplace(context, -1);
    const TavoOwnedTrack source = pane.isAudio ? nullptr : clippedTrackFor(x, pane);
    const double pasted = pasteIntoView(x, pane, replaced, clip);
    if (!(pasted > 0)) return;
    if (!views.viewsMatchTracks())
        views.rebindViewsToBuffer(); // a track that had to grow was replaced by a larger one
    const int numPasted = source ? source->size : 0;
    const TavoSpan span = pane.selectPasted(replaced, pasted, numPasted);
    moveAlong(*pane.editor, {replaced.first, numPasted}, replaced.start - clip.start,
              pasted - (replaced.end - replaced.start));
    noteLeftSpan(pane, span);
}

void ITavoListener::pasteAsNewBuffer()
{
    const auto shape = [container = tavoObj_container(&x->obj)] {
        const ContainerLock lock(container);
        return std::pair(container->numBuffers, container->numTracks);
    };
    const auto before = shape();
    tavoObj_addBufferPaste(&x->obj, gensym("addbufferpaste"), 0, nullptr);
    if (shape() != before) views.setRegion({0, ClipboardContent().duration});
}

void ITavoListener::pasteAsNewTrack(const WexaEditor& pressed)
{
    const TavoContext context = tavoObj_dataContext(&x->obj);
    const TavoClipboardSound notPasted(context, -1);
    const TavoOwnedTrack model = clippedTrackFor(x, Pane(x, pressed));
    if (!model) return tavoContext_error(context, "no clip board content");
    const t_atom buffer = tavoAtom_fromLong(context.bufferIndex + 1);
    maxTavo_addTrackFromTemplate(context, gensym("addtrackpaste"), 1, &buffer, model.get());
}

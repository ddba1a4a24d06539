// Pasting from the clipboard into a container.

#include "core/container/paste.h"
#include "container/clipboard/store.h"
#include "container/messages/timeSpans.h"
#include "core/container/columnNames.h"
#include "core/container/listeners.h"
#include "core/container/together.h"
#include "core/track/listeners.h"
#include "core/track/losses.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <string>

namespace {

bool hasPlace(const TavoContainer* container, int buffer, int trackIndex)
{
    return buffer >= 0 && buffer < container->numBuffers && trackIndex < container->numTracks;
}

/** The duration, but never 0: a single point has none, but a result of 0 ms would mean that nothing was
    pasted. */
double positive(double duration)
{
    return std::max(duration, std::numeric_limits<double>::min());
}

/** Whether a track can take the frames of the source after these have been given the same matrix size. */
bool canTake(const TavoTrack* track, const TavoTrack* source)
{
    return (track->timeTags != nullptr) == (source->timeTags != nullptr) &&
           (track->varRows != nullptr) == (source->varRows != nullptr) &&
           track->extraType == source->extraType;
}

/** Reports why nothing was pasted. */
void warn(const TavoContext& context, int buffer, int trackIndex, bool isEmpty, bool isIncompatible)
{
    if (trackIndex >= 0)
        tavoContext_warn(context,
                         isIncompatible
                             ? "cannot paste data from clipboard to incompatible track %d of buffer %d "
                         : isEmpty ? "cannot paste data from empty clipboard to track %d of buffer %d"
                                   : "cannot paste data from clipboard to track %d of buffer %d",
                         trackIndex + 1, buffer + 1);
    else
        tavoContext_warn(context,
                         isIncompatible ? "cannot paste data from clipboard to incompatible buffer %d "
                         : isEmpty      ? "cannot paste data from empty clipboard to buffer %d"
                                        : "cannot paste data from clipboard to buffer %d",
                         buffer + 1);
}

using OwnTrack = std::unique_ptr<TavoTrack, decltype(&tavoTrack_free)>;

/** A copy of the source with the matrix size of the track. Empty when the sizes are equal already. */
OwnTrack fitMatrix(const TavoTrack* source, const TavoTrack* track)
{
    if (source->rows == track->rows && source->cols == track->cols) return {nullptr, &tavoTrack_free};
    TavoTrackLayout fitted = TavoTrackLayout::of(source);
    fitted.capacity = source->size;
    fitted.rows = track->rows;
    fitted.cols = track->cols;
    return {tavoTrack_newConverted(source, fitted), &tavoTrack_free};
}

/** What is pasted, where, and what has happened so far. */
struct Paste
{
    TavoContainer* container;
    TavoPastePlace place;
    bool hasGrown = false;    // a track was replaced by a larger one
    std::string relabelled{}; // the numbers of tracks whose rate the pasted frames got
    std::string lost{};       // what the pasted frames had that their tracks have no place for

    /** Notes a track that has got frames. */
    void note(int index, const TavoTrack* source)
    {
        const TavoTrack* track = tavoContainer_getTrack(container, place.buffer, index);
        if (!track || source->size < 1) return;
        TavoTrackLayout layout = TavoTrackLayout::of(track);
        layout.capacity = source->size;
        if (const TavoLosses losses = tavoTrack_findLosses(source, layout); losses.any())
            lost += (lost.empty() ? "" : ", ") + tavoLosses_describe(losses) + " in track " +
                    std::to_string(index + 1);
        if (tavoColumnNames_differ(tavoContainer_getColumnNames(source->owner, source->trackIndex),
                                   tavoContainer_getColumnNames(track->owner, track->trackIndex)))
            lost += (lost.empty() ? "" : ", ") + ("column names in track " + std::to_string(index + 1));
        if (!track->timeTags && float(track->sampleRate) != float(source->sampleRate))
            relabelled += " " + std::to_string(index + 1);
    }

    void warnOfLosses(const TavoContext& context) const
    {
        if (!lost.empty())
            tavoContext_warn(context, "pasted frames have lost %s of buffer %d", lost.c_str(),
                             place.buffer + 1);
        if (!relabelled.empty())
            tavoContext_warn(context, "pasted frames are not resampled to the rate of track%s of buffer %d",
                             relabelled.c_str(), place.buffer + 1);
    }
};

double pasteTrack(Paste& paste, const TavoClipboard& clipboard)
{
    const TavoTrack* source = tavoContainer_getTrack(&clipboard.container, 0, 0);
    if (!source) return 0;
    const TavoPastePlace& place = paste.place;
    const OwnTrack fitted =
        fitMatrix(source, tavoContainer_getTrack(paste.container, place.buffer, place.trackIndex));
    const double pasted = tavoContainer_pasteTrack(
        paste.container, place, {fitted ? fitted.get() : source, 0, positive(clipboard.duration), true},
        &paste.hasGrown);
    if (pasted > 0) paste.note(place.trackIndex, source);
    return pasted;
}

double pasteBuffer(Paste& paste, const TavoClipboard& clipboard)
{
    const TavoContainer* content = &clipboard.container;
    const int pasted = tavoContainer_pasteBuffer(paste.container, paste.place, content, 0, 0,
                                                 clipboard.duration, &paste.hasGrown);
    if (pasted < 1) return pasted;
    const auto pairs = tavoContainer_pairTracks(paste.container, content);
    for (int t = 0; t < int(pairs.size()); t++) paste.note(t, tavoContainer_getTrack(content, 0, pairs[t]));
    return pasted;
}

/** Aligns the other tracks of the buffer after a paste: removes the same span and inserts the same duration.
    With a track index of -1 it does so in all tracks. */
void followPaste(TavoContainer* container, const TavoPastePlace& place, double pasted)
{
    for (int t = 0; t < container->numTracks; t++) {
        if (t == place.trackIndex) continue;
        TavoTrack* track = tavoContainer_getTrack(container, place.buffer, t);
        tavoTrack_removeSpan(track, {place.time, place.time + place.duration});
        track = tavoContainer_insertTrackGap(container, place.buffer, t, place.time, pasted);
        if (track) tavoTrack_changed(track);
    }
}

}

double tavoObj_pasteTrackFromClipboard(const TavoContext& context, const TavoPastePlace& place)
{
    const bool isTrack = place.trackIndex >= 0;
    Paste paste = {context.container(), place};
    double clipDuration, result;
    bool hasNewTracks;
    {
        const TavoClipboardGuard clipboard;
        clipDuration = clipboard->duration;
        TavoWriteGuard guard(paste.container->lock);
        if (!hasPlace(paste.container, place.buffer, place.trackIndex)) return 0;
        const int tracks = paste.container->numTracks;
        result = (isTrack ? pasteTrack : pasteBuffer)(paste, *clipboard.operator->());
        hasNewTracks = paste.container->numTracks != tracks;
    }
    if (!(result > 0)) {
        warn(context, place.buffer, place.trackIndex, clipDuration == 0, result < 0);
        return result;
    }
    paste.warnOfLosses(context);
    if (hasNewTracks || paste.hasGrown) tavoContainer_notify(paste.container, TavoContentChanged, -1, -1);
    const double length = isTrack ? result : place.duration > 0 ? place.duration : clipDuration;
    t_atom span[] = {tavoAtom_fromFloat(place.time), tavoAtom_fromFloat(place.time + length)};
    tavoContainer_notify(paste.container, isTrack ? TavoTrackPasted : TavoBufferPasted, place.buffer,
                         isTrack ? place.trackIndex : -1, 2, span);
    return result;
}

double tavoObj_pasteBufferFromClipboard(const TavoContext& context, const TavoPastePlace& place,
                                        const TavoTrack* source, double sourceDuration,
                                        TavoPasteBeside beside)
{
    Paste paste = {context.container(), place};
    if (beside == TavoPasteBeside::isKept) paste.place.duration = sourceDuration;
    const bool makesRoom = beside == TavoPasteBeside::makesRoom;
    const bool isWhole = TavoClipboardGuard()->wholeTrack;
    double result = 0;
    {
        TavoWriteGuard guard(paste.container->lock);
        const TavoEditedTogether together(paste.container, place.buffer);
        if (hasPlace(paste.container, place.buffer, place.trackIndex))
            result =
                tavoContainer_pasteTrack(paste.container, paste.place,
                                         {source, 0, positive(sourceDuration), isWhole}, &paste.hasGrown);
        if (result > 0) paste.note(place.trackIndex, source);
        if (result > 0 && makesRoom) followPaste(paste.container, place, result);
    }
    if (!(result > 0)) {
        tavoContext_error(context, "cannot paste data from clip board to track %d of buffer %d",
                          place.trackIndex + 1, place.buffer + 1);
        return result;
    }
    paste.warnOfLosses(context);
    // Tracks that had to grow are other tracks now.
    if (paste.hasGrown || makesRoom) tavoContainer_notify(paste.container, TavoContentChanged, -1, -1);
    tavoContainer_notify(paste.container, makesRoom ? TavoBufferPasted : TavoTrackPasted, place.buffer,
                         place.trackIndex);
    return result;
}

void tavoObj_pasteBlank(const TavoContext& context, const TavoPastePlace& place)
{
    TavoContainer* container = context.container();
    const double duration = TavoClipboardGuard()->duration;
    {
        TavoWriteGuard guard(container->lock);
        if (!hasPlace(container, place.buffer, -1)) return;
        const TavoEditedTogether together(container, place.buffer);
        followPaste(container, place, duration);
    }
    tavoContainer_notify(container, TavoContentChanged, place.buffer, -1);
}

bool tavoObj_canPasteFromClipboard(const TavoContext& context, int buffer, int trackIndex)
{
    bool isEmpty, fits;
    {
        const TavoClipboardGuard clipboard;
        const TavoContainer* content = &clipboard->container;
        const TavoContainer* container = context.container();
        TavoReadGuard guard(container->lock);
        const TavoOwnedTrack source(tavoClipboard_retainTrackFor(container, trackIndex));
        if (trackIndex < 0 && !clipboard->isTrack) {
            isEmpty = !tavoClipboard_hasFrames();
            fits = container->numTracks < 1 || tavoContainer_canPasteBuffer(container, buffer, content, 0);
        } else {
            isEmpty = !source || source->size < 1;
            const bool isConverted = trackIndex >= 0 && clipboard->isTrack;
            const TavoTrack* track =
                tavoContainer_getTrack(container, buffer, trackIndex < 0 ? context.trackIndex : trackIndex);
            fits = track && source && (isConverted ? canTake : tavoTrack_isCompatible)(track, source.get());
        }
    }
    if (isEmpty || !fits) warn(context, buffer, trackIndex, isEmpty, !isEmpty);
    return !isEmpty && fits;
}

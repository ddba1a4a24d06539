// Adding, replacing, moving and removing track indices, and giving tracks new layouts. A new track index is
// appended, filled in every buffer, and only then moved to its place. Every change of a track's layout goes
// through convertSlot, which makes a copy only when something differs. After that the old track may have been
// freed, so callers go on with the track that the function answers.

#include "core/container/tracks.h"

#include "core/container/buffers.h"
#include "core/container/slots.h"
#include "core/track/frames.h"
#include "core/track/layout.h"
#include "core/track/listeners.h"
#include "core/track/room.h"

#include <climits>
#include <functional>
#include <vector>

namespace {

/** The layout of a track, with the capacity that was asked for. */
TavoTrackLayout layoutOf(const TavoTrack* track)
{
    TavoTrackLayout layout = TavoTrackLayout::of(track);
    layout.capacity = tavoTrack_getRoom(track);
    return layout;
}

/** Makes a converted copy that is to replace the track. It is silent if the track is. If the copy is full, it
    also keeps the count of frames that found no room (core/track/room.h). */
TavoTrack* convert(const TavoTrack* track, const TavoTrackLayout& layout)
{
    TavoTrack* converted = tavoTrack_newConverted(track, layout);
    if (!converted) return nullptr;
    converted->silent = track->silent;
    if (converted->pendingSize >= converted->capacity) converted->leftOut = track->leftOut.load();
    return converted;
}

/** Processing boxes mark the tracks that they have made, each by a note under its own number with the track's
    `arrival`. A track in a new layout is still the same track, so these notes get its new `arrival`. */
void renewMarks(TavoTrack* track, int64_t formerArrival)
{
    const TavoWriteGuard guard(track->auxTableLock);
    std::vector<t_atom> marks;
    for (const TavoHashEntry& note : track->auxTable)
        if (note.key.a_type == A_LONG && tavoHash_atomEqual(note.value, tavoAtom_fromLong(formerArrival)))
            marks.push_back(note.key);
    for (const t_atom& key : marks) tavoHash_put(&track->auxTable, key, tavoAtom_fromLong(track->arrival));
}

/** Replaces the track of a slot by a converted copy. `change` edits the layout. */
template <typename Change>
TavoTrack* convertSlot(TavoContainer* container, int buffer, int trackIndex, int mode, Change change)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return nullptr;
    TavoTrackLayout layout = layoutOf(track);
    change(layout, track);
    if (layout == layoutOf(track)) return track;
    TavoTrack* converted = convert(track, layout);
    if (!converted) return nullptr;
    const int64_t arrival = track->arrival;
    if (tavoContainer_replaceTrack(container, buffer, trackIndex, converted, mode) < 0) {
        tavoTrack_free(converted);
        return nullptr;
    }
    renewMarks(converted, arrival);
    return converted;
}

/** Converts the tracks of an index in all buffers, unless the track of the given buffer has that layout
    already. */
template <typename Change>
TavoTrack* convertIndex(TavoContainer* container, int buffer, int trackIndex, Change change)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return nullptr;
    TavoTrackLayout layout = layoutOf(track);
    change(layout, track);
    if (layout == layoutOf(track)) return track;
    for (int b = 0; b < container->numBuffers; b++)
        if (!convertSlot(container, b, trackIndex, TavoReplaceAlways, change)) return nullptr;
    return tavoContainer_getTrack(container, buffer, trackIndex);
}

/** The number of rows or columns for a new layout: the given one; below 0 the present one, or that which was
    asked for when the track was made without a matrix. */
int dimension(int given, int present, int requested)
{
    return given >= 0 ? given : present > 0 ? present : requested;
}

/** Adds a last track index that holds the track. False when memory runs out, and the container is as
    before. */
bool appendTrackIndex(TavoContainer* container, int buffer, TavoTrack* track)
{
    const int index = container->numTracks;
    if (tavoContainer_resize(container, container->numBuffers, index + 1) != TavoDone) return false;
    if (tavoContainer_fillOtherBuffers(container, buffer, index, track) != TavoDone) {
        tavoContainer_resize(container, container->numBuffers, index);
        return false;
    }
    tavoContainer_linkTrack(container, buffer, index, track);
    return true;
}

}

int tavoContainer_addTrack(TavoContainer* container, int buffer, TavoTrack* track, t_symbol* name)
{
    buffer = tavoContainer_clampBuffer(container, buffer);
    const int known = tavoContainer_getTrackIndex(container, name);
    if (known >= 0)
        return tavoContainer_replaceTrack(container, buffer, known, track, TavoReplaceConvertOthers);
    return tavoContainer_insertTrack(container, buffer, container->numTracks, track, name);
}

int tavoContainer_insertTrack(TavoContainer* container, int buffer, int index, TavoTrack* track,
                              t_symbol* name)
{
    const int last = container->numTracks;
    if (!appendTrackIndex(container, tavoContainer_clampBuffer(container, buffer), track)) return -1;
    tavoContainer_setTrackName(container, last, name);
    if (index < 0 || index > last) index = last;
    return tavoContainer_moveTrack(container, last, index);
}

int tavoContainer_insertNamedTrack(TavoContainer* container, int buffer, int position, TavoTrack* track,
                                   t_symbol* name)
{
    const int known = tavoContainer_getTrackIndex(container, name);
    if (known < 0) return tavoContainer_insertTrack(container, buffer, position, track, name);
    TavoTrack* const old = tavoContainer_getTrack(container, buffer, known);
    if (tavoContainer_holdsOtherFrames(container, known, {&old, 1})) {
        if (tavoContainer_replaceTrack(container, buffer, known, track, TavoReplaceConvertOthers) < 0)
            return -1;
    } else {
        if (tavoContainer_insertTrack(container, buffer, known, track, nullptr) < 0) return -1;
        tavoContainer_removeTrack(container, known + 1);
        tavoContainer_setTrackName(container, known, name);
    }
    return tavoContainer_moveTrack(container, known, position);
}

TavoResult tavoContainer_fillOtherBuffers(TavoContainer* container, int buffer, int trackIndex,
                                          TavoTrack* track)
{
    for (int b = 0; b < container->numBuffers; b++) {
        if (b == buffer) continue;
        if (TavoTrack* copy = tavoTrack_newEmptyCopy(track)) {
            tavoContainer_linkTrack(container, b, trackIndex, copy);
            continue;
        }
        for (int made = 0; made < b; made++)
            if (made != buffer) tavoContainer_dropTrack(container, made, trackIndex);
        return TavoFailed;
    }
    return TavoDone;
}

int tavoContainer_replaceTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track,
                               int mode)
{
    if (!tavoContainer_hasTrackIndex(container, trackIndex)) return -1;
    buffer = tavoContainer_clampBuffer(container, buffer);
    const TavoTrack* old = tavoContainer_slot(container, buffer, trackIndex);
    if (!old) return -1;
    if (!tavoTrack_isCompatible(old, track)) {
        if (mode == TavoReplaceCompatible) return -1;
        if (mode == TavoReplaceConvertOthers &&
            tavoContainer_convertOthers(container, buffer, trackIndex, track) != TavoDone)
            return -1;
    }
    tavoContainer_exchangeTrack(container, buffer, trackIndex, track);
    return trackIndex;
}

TavoResult tavoContainer_convertOthers(TavoContainer* container, int buffer, int trackIndex,
                                       const TavoTrack* model)
{
    for (int b = 0; b < container->numBuffers; b++) {
        const TavoTrack* track = tavoContainer_slot(container, b, trackIndex);
        if (b == buffer || !track) continue;
        TavoTrackLayout layout = layoutOf(track);
        const bool isEmpty = track->pendingSize < 1;
        if (isEmpty || !track->extra) layout.extraType = model->extraType;
        if (isEmpty || !track->timeTags) layout.timeTags = model->timeTags != nullptr;
        if (layout == layoutOf(track)) continue;
        TavoTrack* converted = convert(track, layout);
        if (!converted) return TavoFailed;
        tavoContainer_exchangeTrack(container, b, trackIndex, converted);
    }
    return TavoDone;
}

int tavoContainer_moveTrack(TavoContainer* container, int from, int to)
{
    if (!tavoContainer_hasTrackIndex(container, from)) return -1;
    if (!tavoContainer_hasTrackIndex(container, to)) to = container->numTracks - 1;
    tavoContainer_moveBy(tavoContainer_rotateTracks, container, from, to);
    return to;
}

int tavoContainer_removeTrack(TavoContainer* container, int index)
{
    return tavoContainer_removeTracks(container, index, 1);
}

int tavoContainer_removeTracks(TavoContainer* container, int index, int count)
{
    const int tracks = container->numTracks;
    if (!tavoContainer_hasTrackIndex(container, index) || count < 1) return -1;
    count = std::min(count, tracks - index);
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = index; t < index + count; t++) tavoContainer_dropTrack(container, b, t);
    tavoContainer_rotateTracks(container, index, index + count, tracks);
    tavoContainer_resize(container, container->numBuffers, tracks - count);
    return index;
}

bool tavoContainer_holdsOtherFrames(const TavoContainer* container, int trackIndex,
                                    std::span<TavoTrack* const> tracks)
{
    for (int b = 0; b < container->numBuffers; b++) {
        const TavoTrack* track = tavoContainer_getTrack(container, b, trackIndex);
        if (track && track->pendingSize > 0 && std::ranges::find(tracks, track) == tracks.end()) return true;
    }
    return false;
}

void tavoContainer_discardTracks(TavoContainer* container, std::span<TavoTrack* const> tracks)
{
    std::vector<int> gone;
    for (TavoTrack* track : tracks) {
        if (!tavoContainer_holdsOtherFrames(container, track->trackIndex, tracks)) {
            gone.push_back(track->trackIndex);
            continue;
        }
        tavoTrack_clear(track);
        tavoTrack_changed(track);
    }
    std::ranges::sort(gone, std::greater());
    gone.erase(std::unique(gone.begin(), gone.end()), gone.end());
    for (const int index : gone) tavoContainer_removeTrack(container, index);
}

void tavoContainer_removeAllTracks(TavoContainer* container)
{
    tavoContainer_removeTracks(container, 0, container->numTracks);
}

TavoTrack* tavoContainer_setTrackMaxSize(TavoContainer* container, int buffer, int trackIndex, int capacity)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceAlways,
                       [=](TavoTrackLayout& layout, const TavoTrack*) { layout.capacity = capacity; });
}

TavoTrack* tavoContainer_cropTrack(TavoContainer* container, int buffer, int trackIndex, double factor)
{
    const TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return nullptr;
    const double capacity = track->size * factor + 0.5;
    if (!(capacity < INT_MAX)) return nullptr;
    return tavoContainer_setTrackMaxSize(container, buffer, trackIndex, int(std::max(capacity, 0.0)));
}

TavoTrack* tavoContainer_setTrackRingTail(TavoContainer* container, int buffer, int trackIndex, int ringTail)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceAlways,
                       [=](TavoTrackLayout& layout, const TavoTrack*) { layout.ringTail = ringTail; });
}

TavoTrack* tavoContainer_setTrackVarRows(TavoContainer* container, int buffer, int trackIndex, int on)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceConvertOthers,
                       [=](TavoTrackLayout& layout, const TavoTrack*) { layout.varRows = on; });
}

TavoTrack* tavoContainer_setTrackNonNumType(TavoContainer* container, int buffer, int trackIndex, int type)
{
    return convertIndex(container, buffer, trackIndex,
                        [=](TavoTrackLayout& layout, const TavoTrack*) { layout.extraType = type; });
}

TavoTrack* tavoContainer_setTrackTimeTagged(TavoContainer* container, int buffer, int trackIndex, int on)
{
    return convertIndex(container, buffer, trackIndex,
                        [=](TavoTrackLayout& layout, const TavoTrack*) { layout.timeTags = on; });
}

TavoTrack* tavoContainer_setTrackMxDims(TavoContainer* container, int buffer, int trackIndex, int rows,
                                        int cols)
{
    const TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    return track ? tavoContainer_resizeTrackInPlace(container, buffer, trackIndex, tavoTrack_getRoom(track),
                                                    rows, cols)
                 : nullptr;
}

TavoTrack* tavoContainer_resizeTrackInPlace(TavoContainer* container, int buffer, int trackIndex,
                                            int capacity, int rows, int cols)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceAlways,
                       [=](TavoTrackLayout& layout, const TavoTrack* track) {
                           layout.capacity = capacity;
                           layout.rows = dimension(rows, track->rows, track->requestedRows);
                           layout.cols = dimension(cols, track->cols, track->requestedCols);
                           // Frames with columns have at least one row, and the other way round.
                           if (cols > 0) layout.rows = std::max(layout.rows, 1);
                           if (rows > 0) layout.cols = std::max(layout.cols, 1);
                       });
}

TavoTrack* tavoContainer_redefineTrack(TavoContainer* container, int buffer, int trackIndex, int capacity,
                                       int rows, int cols, int type, int timeTagged, int varRows,
                                       int ringTail)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceConvertOthers,
                       [=](TavoTrackLayout& layout, const TavoTrack*) {
                           const int extraType = type < 0 ? layout.extraType : type;
                           layout = {capacity,        rows,         cols,    extraType,
                                     timeTagged != 0, varRows != 0, ringTail};
                       });
}

TavoTrack* tavoContainer_setTrackLayout(TavoContainer* container, int buffer, int trackIndex,
                                        const TavoTrackLayout& layout)
{
    return convertSlot(container, buffer, trackIndex, TavoReplaceAlways,
                       [&](TavoTrackLayout& present, const TavoTrack*) { present = layout; });
}

TavoResult tavoContainer_cropTracks(TavoContainer* container, int buffer, int trackIndex, double factor)
{
    const int firstBuffer = std::max(buffer, 0), lastBuffer = buffer < 0 ? container->numBuffers - 1 : buffer;
    const int firstTrack = std::max(trackIndex, 0),
              lastTrack = trackIndex < 0 ? container->numTracks - 1 : trackIndex;
    for (int b = firstBuffer; b <= lastBuffer; b++)
        for (int t = firstTrack; t <= lastTrack; t++)
            if (!tavoContainer_cropTrack(container, b, t, factor)) return TavoSlotFailed;
    return TavoDone;
}

// The client methods that add, convert, name, declare and remove tracks and buffers. Clients pass the number
// of columns before that of rows; the core takes rows first.

#include "container/client/interface.h"
#include "container/data/predefined.h"
#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/track/attrs.h"
#include "core/track/copies.h"

#include <max/time.h>

#include <algorithm>
#include <new>

namespace {

/** Calls change(container) under the container lock and answers its result. Then notifies listeners, even
    after a failure, but not when a predefined track forbids the change. */
template <typename Change>
int32_t changeAndTell(MaxTavo* data, int event, int buffer, int trackIndex, Change change)
{
    int32_t result;
    {
        TavoWriteGuard guard(data->container.lock);
        result = change(&data->container);
    }
    // Comes after the block that holds the lock, so that listeners can lock the container
    // themselves.
    if (result != TavoPredefConflict) tavoContainer_notify(&data->container, event, buffer, trackIndex);
    return result;
}

/** Calls change(buffer) for one buffer, or for all with -1, up to the first failure. Answers the last
    result. */
template <typename Change>
int32_t inBuffers(const TavoContainer* container, int buffer, Change change)
{
    // An index beyond the last buffer fails before anything is changed. Below, every negative
    // index means all buffers, not just -1.
    if (buffer >= container->numBuffers) return TavoClientFailed;
    if (buffer >= 0) return change(buffer);
    int32_t result = 0;
    // Nothing is undone after a failure: if buffer 1 of 3 fails, buffer 0 keeps its change and
    // buffer 2 is not touched. A container without buffers answers 0.
    for (int b = 0; b < container->numBuffers && result >= 0; b++) result = change(b);
    return result;
}

/** Puts a new track (NULL: there was no memory for it) at a track index, or with index -1 at that of its
    name. */
int32_t place(TavoContainer* container, int buffer, int index, TavoTrack* track, t_symbol* name)
{
    if (!track) return TavoClientNoMemory;
    // Keeps the track alive while the container takes it over. If the container does not take it,
    // the track is let go when the hold ends.
    const TavoTrackHold hold(track);
    index = index < 0 ? tavoContainer_addTrack(container, buffer, track, name)
                      : tavoContainer_replaceTrack(container, buffer, index, track, TavoReplaceConvertOthers);
    // Clients get one code for every failure here, whichever negative number the core answers.
    return index < 0 ? TavoClientNoMemory : index;
}

// Leaves index and name of the set alone, so that it serves both a fresh declaration and the
// change of an existing one.
void describe(TavoTrackAttrs* set, int cols, int rows, int extraType, int timeTagged, int varRows)
{
    set->matrixCols = cols;
    set->matrixRows = rows;
    set->extraType = extraType;
    set->timeTagged = timeTagged;
    set->matrixVarRows = varRows;
}

}

int32_t xSetNumBuffers(MaxTavo* data, int32_t count)
{
    return changeAndTell(data, TavoNumBuffersChanged, -1, -1, [=](TavoContainer*) {
        // Called with the container already locked for writing by changeAndTell.
        const int32_t reached = maxTavo_setNumBuffers(data, count);
        // This only schedules the function of the queue, which the host runs later on the main
        // thread, so it does not run under the lock held here.
        if (count < 1) qelem_front(data->predefined.queue); // that has cleared the container
        // A smaller number than asked for means that memory ran out: 3 reached of 4 answers
        // TavoClientNoMemory, although the 3 buffers stay.
        return reached < count ? TavoClientNoMemory : reached;
    });
}

void xClearContainer(MaxTavo* data)
{
    changeAndTell(data, TavoContentChanged, -1, -1, [](TavoContainer* container) {
        tavoContainer_clear(container);
        return 0;
    });
    // Scheduled after the event, so that listeners hear of the cleared container before the
    // function queued here runs.
    qelem_front(data->predefined.queue);
}

int32_t xAddTrackEmpty(MaxTavo* data, int32_t buffer, t_symbol* name, int32_t capacity, int32_t cols,
                       int32_t rows, int32_t extraType, int32_t timeTagged, int32_t varRows)
{
    // Tested before the lock is taken, so a name that belongs to the box costs neither a new track
    // nor an event.
    if (maxTavo_isNameOfBox(data, name)) return TavoPredefConflict;
    return changeAndTell(data, TavoContentChanged, -1, -1, [=](TavoContainer* container) {
        int32_t index = -1; // one for all buffers, also without a name
        return inBuffers(container, buffer, [&](int b) {
            TavoTrack* track = tavoTrack_new(capacity, rows, cols, extraType, timeTagged, varRows);
            // In the first buffer the index is still -1, and the track is placed by its name. The
            // answer then serves the other buffers: if the first one got 4, the rest replace their
            // track 4. Without this, nameless tracks would be added anew for each buffer and end
            // up at different indices.
            return index = place(container, b, index, track, name);
        });
    });
}

int32_t xReplaceTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, int32_t capacity, int32_t cols,
                      int32_t rows, int32_t extraType, int32_t timeTagged, int32_t varRows, int32_t ringTail)
{
    // For all buffers (-1) the event names buffer 0, while the change below still goes through
    // each of them.
    return changeAndTell(data, TavoTrackReplaced, std::max(buffer, 0), trackIndex,
                         [=](TavoContainer* container) {
                             return inBuffers(container, buffer, [=](int b) -> int32_t {
                                 // The old track is needed for its content, so it must be fetched
                                 // and converted under the lock, before place replaces it.
                                 const TavoTrack* old = tavoContainer_getTrack(container, b, trackIndex);
                                 if (!old) return TavoClientMissing;
                                 TavoTrack* track = tavoTrack_newConverted(
                                     old, capacity, rows, cols, extraType, timeTagged, varRows, ringTail);
                                 // Set before the track goes into the container, so that it never
                                 // appears there with a different value from that of its
                                 // predecessor.
                                 if (track) track->silent = old->silent;
                                 // No name is needed: the index belongs to an existing track, so
                                 // place replaces instead of adding.
                                 return place(container, b, trackIndex, track, nullptr);
                             });
                         });
}

int32_t xRemoveTrack(MaxTavo* data, int32_t trackIndex)
{
    return changeAndTell(data, TavoTrackRemoved, -1, trackIndex, [=](TavoContainer* container) -> int32_t {
        // Asked under the lock, so that the index still means the same track when it is removed.
        if (maxTavo_isTrackOfBox(data, trackIndex)) return TavoPredefConflict;
        // Clients expect 0 for success, so answers above 0 are cut down to it, while negative ones
        // pass: 2 becomes 0 and -1 stays -1.
        return std::min(tavoContainer_removeTrack(container, trackIndex), 0);
    });
}

int32_t xCropTrack(MaxTavo* data, int32_t buffer, int32_t trackIndex, double factor)
{
    return changeAndTell(data, TavoTrackReplaced, buffer, trackIndex,
                         [=](TavoContainer* container) -> int32_t {
                             // Only the upper end is tested here; a negative buffer is passed on
                             // to the core.
                             if (buffer >= container->numBuffers) return TavoClientFailed;
                             return tavoContainer_cropTracks(container, buffer, trackIndex, factor);
                         });
}

int32_t xSetTrackName(MaxTavo* data, int32_t trackIndex, t_symbol* name)
{
    return changeAndTell(data, TavoTrackNameChanged, -1, trackIndex, [=](TavoContainer* container) {
        if (maxTavo_isTrackOfBox(data, trackIndex)) return TavoPredefConflict;
        tavoContainer_setTrackName(container, trackIndex, name);
        return trackIndex;
    });
}

int32_t xSetTrackMxColNames(MaxTavo* data, int32_t trackIndex, t_symbol** names, int32_t count)
{
    return changeAndTell(
        data, TavoTrackMxColNamesChanged, -1, trackIndex, [=](TavoContainer* container) -> int32_t {
            // With the index tested here, a failure of the core call can be answered as lack of
            // memory.
            if (trackIndex < 0 || trackIndex >= container->numTracks) return TavoClientMissing;
            // Without an array the count is ignored, and a negative count is taken as 0. Both give
            // a call with no names.
            const int n = names ? std::max(count, 0) : 0;
            return tavoContainer_setTrackMxColNames(container, trackIndex, names, n) ? 0 : TavoClientNoMemory;
        });
}

int32_t xInsertTrack(MaxTavo* data, int32_t buffer, int32_t position, TavoTrack* track, t_symbol* name)
{
    if (!track) return TavoClientFailed;
    return changeAndTell(data, TavoContentChanged, -1, -1, [=](TavoContainer* container) {
        // Inserting among the leading predefined tracks would shift them. With a run of 2,
        // positions 0 and 1 are refused and 2 is the first one allowed. Negative positions are
        // left to the core.
        if (position >= 0 && position < maxTavo_getPredefRun(data)) return TavoPredefConflict;
        return tavoContainer_insertTrack(container, buffer, position, track, name);
    });
}

int32_t xAddTrack(MaxTavo* data, int32_t buffer, TavoTrack* track, t_symbol* name)
{
    if (!track) return TavoClientFailed;
    // As in xAddTrackEmpty, a conflict is answered before locking, and no event follows.
    if (maxTavo_isNameOfBox(data, name)) return TavoPredefConflict;
    return changeAndTell(data, TavoContentChanged, -1, -1, [=](TavoContainer* container) {
        return tavoContainer_addTrack(container, buffer, track, name);
    });
}

int32_t xPreDefTrack(MaxTavo* data, int32_t index, t_symbol* name, int32_t cols, int32_t rows,
                     int32_t extraType, int32_t timeTagged, int32_t varRows)
{
    // Any status other than 0 forbids the declaration, so nothing has been allocated yet that
    // would have to be freed.
    if (maxTavo_getPredefStatus(data, index, name)) return TavoPredefConflict;
    auto* set = new (std::nothrow) TavoTrackAttrs;
    if (!set) return TavoClientNoMemory;
    tavoTrackAttrs_init(set);
    describe(set, cols, rows, extraType, timeTagged, varRows);
    set->index = index;
    set->name = name;
    // Hands the set over to the data object; it must not be deleted here afterwards.
    maxTavo_adoptPredefTrack(data, set);
    return 0;
}

int32_t xReDefTrack(MaxTavo* data, int32_t index, t_symbol* name, int32_t cols, int32_t rows,
                    int32_t extraType, int32_t timeTagged, int32_t varRows)
{
    TavoTrackAttrs* set = maxTavo_findPredefTrack(data, index, name);
    if (!set) return TavoPredefConflict;
    {
        // The declarations are guarded by a mutex of their own, not by the container lock. It
        // covers only the writing of the fields and is released before the tracks are made from
        // them.
        std::lock_guard lock(data->predefined.mutex);
        describe(set, cols, rows, extraType, timeTagged, varRows);
    }
    return maxTavo_createPredefTracks(data, true) ? 0 : TavoClientNoMemory;
}

int32_t xUnDefTrack(MaxTavo* data, int32_t index, t_symbol* name)
{
    // The set is looked up by index and name together, and passed on as the handle of the
    // declaration to withdraw.
    const TavoTrackAttrs* set = maxTavo_findPredefTrack(data, index, name);
    if (!set) return TavoPredefConflict;
    maxTavo_undefTrack(data, set);
    return 0;
}

// Adding, moving, copying and removing the buffers of a container. Buffers are added and removed at the end
// of the matrix: a new buffer is appended and then moved to its place, and a buffer that is removed is moved
// to the end first. A change of shape allocates all the memory it needs before it changes anything, so a
// failure leaves the container as it was.

#include "core/container/buffers.h"

#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/support/growingStorage.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <climits>

namespace {

constexpr int slotStep = 256;

// Roughly the memory that a buffer and an empty track need, apart from frames.
constexpr int64_t bufferBytes = 256;
constexpr int64_t trackBytes = 2048;

/** Moves the rows of a matrix to their new places when its number of columns changes. New slots are NULL. */
void relayoutSlots(TavoTrack** slots, int oldRows, int64_t oldStride, int newRows, int64_t newStride)
{
    const int rows = std::min(oldRows, newRows);
    const int64_t kept = std::min(oldStride, newStride);
    const auto moveRow = [&](int row) {
        TavoTrack** from = slots + row * oldStride;
        TavoTrack** to = slots + row * newStride;
        if (from < to)
            std::copy_backward(from, from + kept, to + kept);
        else
            std::copy(from, from + kept, to);
        std::fill(to + kept, to + newStride, nullptr);
    };
    if (newStride > oldStride)
        for (int row = rows - 1; row >= 0; row--) moveRow(row);
    else
        for (int row = 0; row < rows; row++) moveRow(row);
    if (rows * newStride < oldRows * oldStride)
        std::fill(slots + rows * newStride, slots + oldRows * oldStride, nullptr);
}

/** Makes the missing info tables of the first n buffers. */
bool addBufferInfoTables(TavoContainer* container, int n)
{
    const int old = container->bufferInfo.count;
    if (!tavoHashArray_resize(&container->bufferInfo, std::max(n, old))) return false;
    for (int b = old; b < n; b++) {
        container->bufferInfo.items[b] = tavoHash_new(1);
        if (container->bufferInfo.items[b]) continue;
        tavoHashArray_remove(&container->bufferInfo, old, n - old);
        tavoHashArray_resize(&container->bufferInfo, old);
        return false;
    }
    return true;
}

void dropBufferInfoTables(TavoContainer* container, int n)
{
    TavoHashTableArray& tables = container->bufferInfo;
    tavoHashArray_remove(&tables, n, tables.count - n);
    tavoHashArray_resize(&tables, n);
}

void dropBufferTracks(TavoContainer* container, int first, int last)
{
    for (int b = first; b < last; b++)
        for (int t = 0; t < container->numTracks; t++) tavoContainer_dropTrack(container, b, t);
}

/** Whether there is memory for so many more buffers, with their empty tracks. Buffers are made one by one,
    and a system that overcommits memory would kill the process halfway instead of refusing the number. */
bool haveMemoryFor(const TavoContainer* container, int64_t buffers)
{
    void* probe = sysmem_newptr(buffers * (bufferBytes + container->numTracks * trackBytes));
    sysmem_freeptr(probe);
    return probe;
}

using CopyFunction = TavoTrack* (*)(const TavoTrack*);

/** Grows the container to n buffers. `copy` makes their tracks from those of the buffer `model`. False when
    memory runs out, and the container is as before. */
bool appendBuffers(TavoContainer* container, int n, int model, CopyFunction copy)
{
    const int old = container->numBuffers;
    if (!haveMemoryFor(container, n - old)) return false;
    if (tavoContainer_resize(container, n, container->numTracks) != TavoDone) return false;
    for (int b = old; b < n; b++) {
        for (int t = 0; t < container->numTracks; t++) {
            TavoTrack* track = copy(tavoContainer_slot(container, model, t));
            if (!track) {
                dropBufferTracks(container, old, b + 1);
                tavoContainer_resize(container, old, container->numTracks);
                return false;
            }
            tavoContainer_linkTrack(container, b, t, track);
        }
    }
    return true;
}

/** Copies the `auxTable` of a track, in which other code keeps notes about the track. A note whose value is
    the source's `arrival` marks that very track, so the copy's note gets the `arrival` of the copy. Boxes
    that follow the source don't follow the copy (objects/client/followedTrack.cpp). */
void copyNotes(TavoTrack* copy, const TavoTrack* source)
{
    static const t_atom followed = tavoAtom_fromSym(gensym("followed"));
    const TavoWriteGuard copyGuard(copy->auxTableLock);
    const TavoReadGuard sourceGuard(source->auxTableLock);
    for (const TavoHashEntry& note : source->auxTable) {
        if (tavoHash_atomEqual(note.key, followed)) continue;
        const bool marksSource = tavoHash_atomEqual(note.value, tavoAtom_fromLong(source->arrival));
        tavoHash_put(&copy->auxTable, note.key, marksSource ? tavoAtom_fromLong(copy->arrival) : note.value);
    }
}

int lastIfUnknown(const TavoContainer* container, int buffer)
{
    return tavoContainer_hasBuffer(container, buffer) ? buffer : container->numBuffers - 1;
}

}

bool tavoContainer_reserve(TavoContainer* container, int buffers, int tracks)
{
    const int64_t slots = int64_t(buffers) * tracks;
    if (slots > INT_MAX - slotStep) return false;
    if (!tavoSymbolArray_reserve(&container->bufferNames, buffers) ||
        !tavoSymbolArray_reserve(&container->trackNames, tracks) ||
        !tavoSymbolArrayList_reserve(&container->colNames, tracks) ||
        !tavoHashArray_reserve(&container->bufferInfo, buffers))
        return false;
    const int old = container->slotCapacity;
    if (!tavoStorage_reserve<slotStep>(container->slots, container->slotCapacity, slots)) return false;
    std::fill(container->slots + old, container->slots + container->slotCapacity, nullptr);
    return true;
}

TavoResult tavoContainer_resize(TavoContainer* container, int buffers, int tracks)
{
    if (!tavoContainer_reserve(container, buffers, tracks) || !addBufferInfoTables(container, buffers))
        return TavoFailed;
    dropBufferInfoTables(container, buffers);
    if (tracks != container->numTracks)
        relayoutSlots(container->slots, container->numBuffers, container->numTracks, buffers, tracks);
    tavoSymbolArray_resize(&container->bufferNames, buffers);
    tavoSymbolArray_resize(&container->trackNames, tracks);
    tavoSymbolArrayList_resize(&container->colNames, tracks);
    tavoContainer_setCounts(container, buffers, tracks);
    return TavoDone;
}

int tavoContainer_setNumBuffers(TavoContainer* container, int n)
{
    if (n <= 0) {
        tavoContainer_clear(container);
        return container->numBuffers;
    }
    const int old = container->numBuffers;
    if (n > old) appendBuffers(container, n, old - 1, tavoTrack_newEmptyCopy);
    if (n < old) {
        dropBufferTracks(container, n, old);
        tavoContainer_resize(container, n, container->numTracks);
    }
    return container->numBuffers;
}

void tavoContainer_clear(TavoContainer* container)
{
    tavoContainer_removeAllTracks(container);
    tavoContainer_resize(container, 1, 0);
    container->bufferNames.items[0] = nullptr;
    TavoHashTable*& info = container->bufferInfo.items[0];
    if (TavoHashTable* fresh = tavoHash_new(1)) {
        tavoHash_delete(info);
        info = fresh;
    } else {
        tavoHash_clear(info);
    }
}

int tavoContainer_addBuffer(TavoContainer* container, t_symbol* name)
{
    const int index = container->numBuffers;
    if (tavoContainer_setNumBuffers(container, index + 1) == index) return -1;
    tavoContainer_setBufferName(container, index, name);
    return index;
}

int tavoContainer_appendBufferUnlessEmpty(TavoContainer* container)
{
    const bool fresh =
        container->numBuffers < 2 && container->numTracks < 1 && !container->bufferNames.items[0];
    return fresh ? 0 : tavoContainer_addBuffer(container, nullptr);
}

int tavoContainer_appendBufferForTrack(TavoContainer* container, t_symbol* trackName)
{
    const bool fits = container->numBuffers < 2 && !container->bufferNames.items[0] &&
                      tavoContainer_getTrackIndex(container, trackName) < 0;
    return fits ? 0 : tavoContainer_addBuffer(container, nullptr);
}

int tavoContainer_insertBuffer(TavoContainer* container, int index, t_symbol* name, int defaultCapacity)
{
    const int old = container->numBuffers;
    const bool inside = tavoContainer_hasBuffer(container, index);
    const int model = std::clamp(index, 1, old) - 1;
    if (!appendBuffers(container, old + 1, model,
                       defaultCapacity ? tavoTrack_newEmptyLike : tavoTrack_newEmptyCopy))
        return -1;
    tavoContainer_setBufferName(container, old, name);
    if (!inside) return old;
    tavoContainer_moveBuffer(container, old, index);
    return index;
}

int tavoContainer_moveBuffer(TavoContainer* container, int from, int to)
{
    if (container->numBuffers < 1) return -1;
    from = lastIfUnknown(container, from);
    to = lastIfUnknown(container, to);
    tavoContainer_moveBy(tavoContainer_rotateBuffers, container, from, to);
    return from;
}

int tavoContainer_copyBuffer(TavoContainer* container, int from, int to)
{
    if (container->numBuffers < 1 || container->numTracks < 1) return -1;
    from = lastIfUnknown(container, from);
    to = lastIfUnknown(container, to);
    if (from == to) return from;
    int copied = 0;
    for (int t = 0; t < container->numTracks; t++) {
        const TavoTrack* source = tavoContainer_slot(container, from, t);
        TavoTrack* copy = tavoTrack_clone(source);
        if (!copy) continue;
        tavoContainer_exchangeTrack(container, to, t, copy);
        copyNotes(copy, source);
        copied++;
    }
    return copied > 0 ? from : -1;
}

int tavoContainer_removeBuffer(TavoContainer* container, int index)
{
    const int last = container->numBuffers - 1;
    if (last < 1) {
        tavoContainer_clear(container);
        return 0;
    }
    index = lastIfUnknown(container, index);
    dropBufferTracks(container, index, index + 1);
    tavoContainer_moveBuffer(container, index, last);
    tavoContainer_resize(container, last, container->numTracks);
    return index;
}

void tavoContainer_clearBuffer(TavoContainer* container, int buffer)
{
    if (!tavoContainer_hasBuffer(container, buffer)) return;
    for (int t = 0; t < container->numTracks; t++) {
        TavoTrack* track = tavoContainer_slot(container, buffer, t);
        tavoTrack_clear(track);
        tavoTrack_changed(track);
    }
}

int tavoContainer_peekNumBuffers(TavoContainer* container)
{
    return std::max(std::atomic_ref(container->numBuffers).load(std::memory_order_relaxed), 1);
}

int tavoContainer_peekNumTracks(TavoContainer* container)
{
    return std::atomic_ref(container->numTracks).load(std::memory_order_relaxed);
}

// The container's record, names and queries.
//
// Each name in use stands in a table beside the array of names, with an index at which it once was. Moving
// buffers or track indices leaves that table alone, so the index is a hint: when another name stands there,
// the array is searched. A name that isn't in the table isn't in use. So every new name must go through
// putName.

#include "core/container/record.h"

#include "core/container/buffers.h"
#include "core/container/listeners.h"
#include "core/container/paste.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/graph/nodes.h"
#include "core/support/hashSets.h"
#include "core/track/gate.h"
#include "core/track/listeners.h"
#include "core/track/record.h"
#include "core/track/time.h"

#include <cstdlib>
#include <new>

namespace {

/** The index of a name, or -1. Looks first where the name was last seen. */
int findName(const TavoSymbolArray& names, const TavoHashTable& places, t_symbol* name)
{
    // The entry is only a hint, so its index counts only if the array has the name there. Say A,
    // B, C were noted at 0, 1, 2 and a rotation made the array B, C, A: for A the table says 0,
    // but B stands there, so the array is searched and 2 is the answer. A name that was taken away
    // still has its entry, but the search for it ends with -1.
    t_atom place;
    // A name without an entry is answered with -1 at once, without a search, so naming many new
    // buffers stays cheap.
    if (!name || !tavoHash_get(&places, tavoAtom_fromSym(name), &place)) return -1;
    const int index = int(atom_getlong(&place));
    return tavoSymbolArray_get(&names, index) == name ? index : tavoSymbolArray_find(&names, name);
}

// Adds an entry only for a name that findName can't find yet. An entry with an outdated index
// stays as it is, since the search still finds the name, and when two buffers have the same name
// the entry isn't moved to the second. Unnamed indices get no entry.
void notePlace(const TavoSymbolArray& names, TavoHashTable& places, int index)
{
    t_symbol* name = names.items[index];
    if (name && findName(names, places, name) < 0)
        tavoHash_put(&places, tavoAtom_fromSym(name), tavoAtom_fromLong(index));
}

/** The empty symbol takes the name away, as NULL does. */
void putName(TavoSymbolArray& names, TavoHashTable& places, int index, t_symbol* name)
{
    // The name that stood here before keeps its entry in the table. That does no harm, as findName
    // checks each hit against the array.
    names.items[index] = name && *name->s_name ? name : nullptr;
    notePlace(names, places, index);

    // Names that are no longer in use stay in the table until they are the larger part of it.
    if (places.count <= 2 * names.count + 64) return;
    // With 10 names the limit is 84 entries. The 85th leads to a rebuild that leaves at most 10,
    // so at least 75 new names must come before the next one, and the cost of a rebuild is spread
    // over many calls.
    tavoHash_clear(&places);
    // Until a name is noted again, findName doesn't know it, so the whole array must be gone
    // through. As this runs upwards, a name that stands twice gets its lowest index.
    for (int i = 0; i < names.count; i++) notePlace(names, places, i);
}

int setName(TavoSymbolArray& names, TavoHashTable& places, int index, t_symbol* name)
{
    if (index < 0 || index >= names.count) return -1;
    // For NULL this is -1, so taking a name away passes the test below. Giving an index the name
    // it already has passes too, because the holder is then the index itself.
    const int holder = findName(names, places, name);
    if (holder >= 0 && holder != index) return -1;
    putName(names, places, index, name);
    return index;
}

/** Moves the entries of a replaced track's table to the track that takes its place. */
void moveAuxTable(TavoTrack* to, TavoTrack* from)
{
    // Both tables are changed, as the old one is emptied after the copy, so both locks are taken
    // for writing.
    const TavoWriteGuard toGuard(to->auxTableLock), fromGuard(from->auxTableLock);
    tavoHash_copy(&to->auxTable, &from->auxTable);
    tavoHash_clear(&from->auxTable);
}

// The column names of a track index, or NULL when it doesn't exist. The functions for column names
// below turn that NULL into their own answer: false, 0, -1 or NULL.
TavoSymbolArray* colNames(const TavoContainer* container, int trackIndex)
{
    return tavoContainer_hasTrackIndex(container, trackIndex) ? &container->colNames.items[trackIndex]
                                                              : nullptr;
}

// Tells the track in a slot where it stands. It must run after the slot was filled or moved,
// because it finds the track through the slot. The owner isn't touched, and an empty slot is
// skipped.
void placeTrack(const TavoContainer* container, int buffer, int trackIndex)
{
    TavoTrack* track = tavoContainer_slot(container, buffer, trackIndex);
    if (!track) return;
    const TavoGateGuard gate(track);
    track->bufferIndex = buffer;
    track->trackIndex = trackIndex;
}

/** Gives an empty record its tables and its first buffer. */
bool setUp(TavoContainer* container)
{
    // The first step that fails stops the rest. tavoContainer_new then frees the container in
    // whatever state it got to.
    return tavoHash_init(&container->bufferNamePlaces, 1) && tavoHash_init(&container->trackNamePlaces, 1) &&
           tavoContainer_resize(container, 1, 0) == TavoDone;
}

/** The slot that holds the track, counted row by row; -1 when none does. */
int64_t findSlot(const TavoContainer* container, const TavoTrack* track)
{
    if (!track) return -1;
    // The track's own indices save the search, but they mean something only in the container that
    // owns it. They are checked against the current size before the slot is read.
    if (track->owner == container && tavoContainer_hasBuffer(container, track->bufferIndex) &&
        tavoContainer_hasTrackIndex(container, track->trackIndex) &&
        tavoContainer_slot(container, track->bufferIndex, track->trackIndex) == track)
        return int64_t(track->bufferIndex) * container->numTracks + track->trackIndex;
    // The product is taken in 64 bits, as two 32-bit counts can overflow an int. Without track
    // indices the search starts at -1 and ends at once.
    int64_t slot = int64_t(container->numBuffers) * container->numTracks - 1;
    while (slot >= 0 && container->slots[slot] != track) slot--;
    return slot;
}

}

// Slots.

void tavoContainer_linkTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track)
{
    // The container takes a reference of its own; the caller's stays with the caller. A track that
    // already stands in the slot is overwritten without being released, so the slot must be empty.
    tavoTrack_retain(track);
    tavoTrack_commit(track);
    tavoContainer_ownTrack(container, track);
    tavoContainer_slot(container, buffer, trackIndex) = track;
    placeTrack(container, buffer, trackIndex);
}

// Empties the slot without releasing the track: the container's reference passes to the caller,
// who has to release it. The slot stays NULL until the caller fills it or removes it.
TavoTrack* tavoContainer_unlinkTrack(TavoContainer* container, int buffer, int trackIndex)
{
    TavoTrack*& slot = tavoContainer_slot(container, buffer, trackIndex);
    TavoTrack* track = slot;
    slot = nullptr;
    if (!track) return nullptr;
    // Owner and indices change together under the gate, so whoever holds the gate doesn't see a
    // track that is only half taken out.
    const TavoGateGuard gate(track);
    track->owner = nullptr;
    track->bufferIndex = track->trackIndex = -1;
    return track;
}

void tavoContainer_dropTrack(TavoContainer* container, int buffer, int trackIndex)
{
    if (TavoTrack* track = tavoContainer_unlinkTrack(container, buffer, trackIndex)) tavoTrack_release(track);
}

void tavoContainer_exchangeTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track)
{
    TavoTrack* old = tavoContainer_slot(container, buffer, trackIndex);
    // Without this test a track would be exchanged for itself, and moveAuxTable would lock the
    // same table twice.
    if (old == track) return;
    old = tavoContainer_unlinkTrack(container, buffer, trackIndex);
    tavoContainer_linkTrack(container, buffer, trackIndex, track);
    if (!old) return;
    if (old->auxTable.count > 0) moveAuxTable(track, old);
    tavoGraph_takePartner(track, old);
    // The release comes last, since it may free the old track, from which the table and the
    // partner are taken just before.
    tavoTrack_release(old);
}

// Swaps the neighbouring blocks [first, middle) and [middle, last), so the buffer at `middle`
// comes to stand at `first`. With first 1, middle 3 and last 4, buffers 0 1 2 3 become 0 3 1 2.
// With two tracks per buffer the same turn moves slots 6 and 7 in front of slots 2 to 5.
void tavoContainer_rotateBuffers(TavoContainer* container, int first, int middle, int last)
{
    const auto turn = [&](auto* items, int64_t perBuffer) {
        std::rotate(items + first * perBuffer, items + middle * perBuffer, items + last * perBuffer);
    };
    // Names and info tables belong to a row only by their position, so they must make the same
    // turn as the slots.
    turn(container->bufferNames.items, 1);
    turn(container->bufferInfo.items, 1);
    if (container->numTracks < 1) return;
    turn(container->slots, container->numTracks);
    // The tracks carry their indices with them, so those of the turned rows are written anew. Rows
    // outside the range haven't moved.
    for (int b = first; b < last; b++)
        for (int t = 0; t < container->numTracks; t++) placeTrack(container, b, t);
}

// Turns the track indices as tavoContainer_rotateBuffers turns buffers. Names and column names
// exist once per track index and are turned once, but the slots have to be turned within the row
// of each buffer.
void tavoContainer_rotateTracks(TavoContainer* container, int first, int middle, int last)
{
    const auto turn = [&](auto* items) { std::rotate(items + first, items + middle, items + last); };
    turn(container->trackNames.items);
    turn(container->colNames.items);
    for (int b = 0; b < container->numBuffers; b++) {
        turn(&tavoContainer_slot(container, b, 0));
        for (int t = first; t < last; t++) placeTrack(container, b, t);
    }
}

void tavoContainer_putBufferName(TavoContainer* container, int buffer, t_symbol* name)
{
    putName(container->bufferNames, container->bufferNamePlaces, buffer, name);
}

// Unlike tavoContainer_setTrackName, this checks neither the index nor whether another track index
// has the name. The caller must see to both.
void tavoContainer_putTrackName(TavoContainer* container, int trackIndex, t_symbol* name)
{
    putName(container->trackNames, container->trackNamePlaces, trackIndex, name);
}

// Life.

bool tavoContainer_init(TavoContainer* container)
{
    // Whatever the memory held before is overwritten without being released, so this must not be
    // called on a container that is in use.
    return setUp(new (container) TavoContainer);
}

TavoContainer* tavoContainer_new()
{
    auto* container = new (std::nothrow) TavoContainer;
    if (!container || setUp(container)) return container;
    tavoContainer_free(container);
    return nullptr;
}

// The tracks must have left their slots before this, as their references aren't released here. The
// two name tables are only emptied; tavoContainer_deinit ends them for good.
void tavoContainer_freeStorage(TavoContainer* container)
{
    std::free(container->slots);
    container->slots = nullptr;
    container->slotCapacity = 0;
    tavoContainer_setCounts(container, 0, 0);
    tavoSymbolArray_deinit(&container->bufferNames);
    tavoSymbolArray_deinit(&container->trackNames);
    tavoSymbolArrayList_deinit(&container->colNames);
    tavoHashArray_deinit(&container->bufferInfo);
    tavoHash_clear(&container->bufferNamePlaces);
    tavoHash_clear(&container->trackNamePlaces);
}

void tavoContainer_deinit(TavoContainer* container)
{
    // Tracks and listeners go first, while the slots and counts through which the tracks are
    // reached still exist.
    tavoContainer_removeAllTracks(container);
    tavoContainer_removeAllListeners(container);
    tavoContainer_freeStorage(container);
    tavoHash_deinit(&container->bufferNamePlaces);
    tavoHash_deinit(&container->trackNamePlaces);
}

void tavoContainer_free(TavoContainer* container)
{
    if (container) tavoContainer_deinit(container);
    delete container;
}

TavoContainer* tavoContainer_lockWrite(TavoContainer* container)
{
    if (container) container->lock.lockWrite();
    return container;
}

TavoContainer* tavoContainer_lockRead(TavoContainer* container)
{
    if (container) container->lock.lockRead();
    return container;
}

TavoContainer* tavoContainer_tryLockRead(TavoContainer* container)
{
    // The answer can be handed to tavoContainer_unlock in either case, since that ignores NULL.
    return container && container->lock.tryLockRead() ? container : nullptr;
}

void tavoContainer_unlock(TavoContainer* container)
{
    if (container) container->lock.unlock();
}

// Names.

int tavoContainer_setBufferName(TavoContainer* container, int buffer, t_symbol* name)
{
    return setName(container->bufferNames, container->bufferNamePlaces, buffer, name);
}

int tavoContainer_setTrackName(TavoContainer* container, int trackIndex, t_symbol* name)
{
    return setName(container->trackNames, container->trackNamePlaces, trackIndex, name);
}

t_symbol* tavoContainer_getBufferName(const TavoContainer* container, int buffer)
{
    return tavoSymbolArray_get(&container->bufferNames, buffer);
}

t_symbol* tavoContainer_getTrackName(const TavoContainer* container, int trackIndex)
{
    return tavoSymbolArray_get(&container->trackNames, trackIndex);
}

int tavoContainer_getBufferIndex(const TavoContainer* container, t_symbol* name)
{
    return findName(container->bufferNames, container->bufferNamePlaces, name);
}

int tavoContainer_getTrackIndex(const TavoContainer* container, t_symbol* name)
{
    return findName(container->trackNames, container->trackNamePlaces, name);
}

bool tavoContainer_setTrackNumMxColNames(TavoContainer* container, int trackIndex, int n)
{
    TavoSymbolArray* names = colNames(container, trackIndex);
    return names && tavoSymbolArray_resize(names, n);
}

bool tavoContainer_setTrackMxColName(TavoContainer* container, int trackIndex, int column, t_symbol* name)
{
    TavoSymbolArray* names = colNames(container, trackIndex);
    if (!names || column < 0 || column >= names->count) return false;
    // Column names don't go through putName: they have no table of places, and two columns may get
    // the same name.
    names->items[column] = name;
    return true;
}

bool tavoContainer_setTrackMxColNames(TavoContainer* container, int trackIndex, t_symbol* const* names, int n)
{
    if (!tavoContainer_setTrackNumMxColNames(container, trackIndex, n)) return false;
    std::copy_n(names, n, container->colNames.items[trackIndex].items);
    return true;
}

bool tavoContainer_setTrackMxColNamesFromAtoms(TavoContainer* container, int trackIndex, const t_atom* atoms,
                                               int n)
{
    if (!tavoContainer_setTrackNumMxColNames(container, trackIndex, n)) return false;
    // A negative n would put the end of the range before its start, so it counts as 0.
    std::transform(atoms, atoms + std::max(n, 0), container->colNames.items[trackIndex].items,
                   [](const t_atom& atom) { return atom.a_type == A_SYM ? atom.a_w.w_sym : nullptr; });
    return true;
}

int tavoContainer_getTrackNumMxColNames(const TavoContainer* container, int trackIndex)
{
    const TavoSymbolArray* names = colNames(container, trackIndex);
    return names ? names->count : 0;
}

t_symbol* tavoContainer_getTrackMxColName(const TavoContainer* container, int trackIndex, int column)
{
    const TavoSymbolArray* names = colNames(container, trackIndex);
    return names ? tavoSymbolArray_get(names, column) : nullptr;
}

int tavoContainer_getTrackMxColIndex(const TavoContainer* container, int trackIndex, t_symbol* name)
{
    const TavoSymbolArray* names = colNames(container, trackIndex);
    // NULL marks an unnamed column and isn't a name to look for.
    return names && name ? tavoSymbolArray_find(names, name) : -1;
}

// Answers the stored array itself, not a copy. tavoContainer_getTrackNumMxColNames tells its
// length.
t_symbol** tavoContainer_getTrackMxColNames(const TavoContainer* container, int trackIndex)
{
    const TavoSymbolArray* names = colNames(container, trackIndex);
    return names ? names->items : nullptr;
}

// Queries.

TavoTrack* tavoContainer_getTrack(const TavoContainer* container, int buffer, int trackIndex)
{
    if (!tavoContainer_hasTrackIndex(container, trackIndex)) return nullptr;
    return tavoContainer_slot(container, tavoContainer_clampBuffer(container, buffer), trackIndex);
}

TavoTrack* tavoContainer_getTrackByName(const TavoContainer* container, int buffer, t_symbol* name)
{
    // An unknown name gives index -1, which tavoContainer_getTrack answers with NULL.
    return tavoContainer_getTrack(container, buffer, tavoContainer_getTrackIndex(container, name));
}

int tavoContainer_getTrackIndexOfTrack(const TavoContainer* container, const TavoTrack* track)
{
    const int64_t slot = findSlot(container, track);
    // With 3 track indices, the track of buffer 2 and track index 1 is in slot 7: 7 % 3 gives 1
    // here, and 7 / 3 gives buffer 2 below. A slot of 0 or more means there is at least one track
    // index, so neither divides by zero.
    return slot < 0 ? -1 : int(slot % container->numTracks);
}

int tavoContainer_getBufferIndexOfTrack(const TavoContainer* container, const TavoTrack* track)
{
    const int64_t slot = findSlot(container, track);
    return slot < 0 ? 0 : int(slot / container->numTracks);
}

int tavoContainer_getTrackIndexOfCompatible(const TavoContainer* container, const TavoTrack* track,
                                            bool unnamedOnly)
{
    // Only the tracks of buffer 0 are compared.
    for (int t = 0; t < container->numTracks; t++)
        if (!(unnamedOnly && container->trackNames.items[t]) &&
            tavoTrack_isCompatible(tavoContainer_slot(container, 0, t), track))
            return t;
    return -1;
}

int tavoContainer_findTrackSlot(const TavoContainer* container, const TavoTrack* track, t_symbol* name)
{
    // A track index found by its name may be of another kind than `track`, as the kind is compared
    // only when there is no name.
    return name ? tavoContainer_getTrackIndex(container, name)
                : tavoContainer_getTrackIndexOfCompatible(container, track, true);
}

double tavoContainer_getBufferLastTime(const TavoContainer* container, int buffer)
{
    // Starting from 0 gives the answer for a buffer without track indices. The buffer index isn't
    // clamped here as in tavoContainer_getTrack, so it must exist.
    double last = 0.0;
    for (int t = 0; t < container->numTracks; t++)
        last = std::max(last, tavoTrack_getLastTime(tavoContainer_slot(container, buffer, t)));
    return last;
}

bool tavoContainer_isEmpty(const TavoContainer* container)
{
    const int64_t slots = int64_t(container->numBuffers) * container->numTracks;
    // Each slot must hold a track, as its size is read without a test for NULL. A container
    // without track indices counts as empty.
    return std::all_of(container->slots, container->slots + slots,
                       [](const TavoTrack* track) { return track->size < 1; });
}

bool tavoContainer_isCompatible(const TavoContainer* container, const TavoContainer* other)
{
    // Only the first buffer of each container is compared. The exception for having no tracks
    // holds for `container` alone; for `other` the paste check decides.
    return container->numTracks < 1 || tavoContainer_canPasteBuffer(container, 0, other, 0);
}

TavoResult tavoContainer_putTrack(TavoContainer* container, int buffer, int trackIndex, TavoTrack* track)
{
    if (!tavoContainer_hasBuffer(container, buffer) || !tavoContainer_hasTrackIndex(container, trackIndex))
        return TavoSlotFailed;
    // The caller keeps its own reference, as linking adds one. After NULL was put, the slot has to
    // be filled before tavoContainer_isEmpty or another query reads its track.
    if (track)
        tavoContainer_linkTrack(container, buffer, trackIndex, track);
    else
        tavoContainer_slot(container, buffer, trackIndex) = nullptr;
    return TavoDone;
}

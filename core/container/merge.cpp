// Brings the content of a container that was read from a file into another container.
//
// Whole tracks are moved instead of copied, which leaves NULL in their slots of the read container: code that
// walks it must expect that. Frames are copied only when they are appended to a track. When whole buffers or
// track indices are appended, the class `Appending` first decides where each of them goes, and then moves
// all.

#include "core/container/merge.h"

#include "core/container/buffers.h"
#include "core/container/columnNames.h"
#include "core/container/info.h"
#include "core/container/paste.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/track/alignment.h"
#include "core/track/copies.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <climits>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

namespace {

/** Adds a track of the read container to a buffer, in place of a track of the same name, with its column
    names. */
TavoResult addReadTrack(TavoContainer* container, int buffer, TavoContainer* read, int readBuffer,
                        int readTrackIndex, TavoMergeNotes* notes)
{
    TavoTrack* track = tavoContainer_unlinkTrack(read, readBuffer, readTrackIndex);
    if (!track) return TavoDone;
    t_symbol* name = tavoContainer_getTrackName(read, readTrackIndex);
    const int index = tavoContainer_addTrack(container, buffer, track, name);
    tavoTrack_release(track);
    if (index < 0) return TavoFailed;
    const auto own = tavoContainer_getColumnNames(container, index),
               names = tavoContainer_getColumnNames(read, readTrackIndex);
    // Frames in other buffers keep the names of columns that have none in the read track.
    if (!tavoColumnNames_differ(own, names) &&
        tavoContainer_holdsOtherFrames(container, index, {&track, 1})) {
        tavoContainer_nameColumns(container, index, read, readTrackIndex, nullptr);
        return TavoDone;
    }
    if (notes && tavoContainer_wouldRenameColumns(container, buffer, index, names))
        notes->renamed.push_back(index);
    tavoContainer_setColNameListAt(&container->colNames, index, &read->colNames, readTrackIndex);
    return TavoDone;
}

/** Appends the frames of a track to the one in a slot, behind its end in time. */
TavoResult appendFrames(TavoContainer* container, int buffer, int trackIndex, const TavoTrack* read)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return TavoFailed;
    const int size = tavoTrack_getShownSize(track);
    const int64_t needed = size + tavoTrack_framesToAppend(read, size < 1, track->samplePeriod);
    if (needed > track->capacity) {
        if (needed + 1 >= INT_MAX) return TavoFailed;
        track = tavoContainer_setTrackMaxSize(container, buffer, trackIndex, int(needed + 1));
        if (!track) return TavoFailed;
    }
    const TavoGateGuard gate(track);
    if (track->pendingSize < 1 && !track->timeTags) tavoTrack_setSampleRate(track, read->sampleRate);
    tavoTrack_appendTrack(track, read);
    if (read->size > 0) tavoTrack_changed(track);
    return TavoDone;
}

TavoResult mergeTracks(TavoContainer* container, TavoContainer* read, int buffer, int readBuffer,
                       TavoMergeNotes* notes)
{
    const int tracks = std::min(container->numTracks, read->numTracks);
    for (int t = 0; t < tracks; t++)
        if (const auto result = tavoContainer_mergeTrack(container, buffer, t, read, readBuffer, t, 1, notes))
            return result;
    return TavoDone;
}

/** Notes a name of the read container that the other one can't take. */
void leaveOut(TavoMergeNotes* notes, t_symbol* name)
{
    if (notes) notes->leftOut.push_back(name);
}

/** Gives a buffer the name and the info entries of a read one, as far as there are any. With `keepsInfo`,
    entries that the buffer has already stay as they are. */
void takeBufferData(TavoContainer* container, int buffer, const TavoContainer* read, int readBuffer,
                    bool keepsInfo, TavoMergeNotes* notes)
{
    t_symbol* name = tavoContainer_getBufferName(read, readBuffer);
    if (name && tavoContainer_setBufferName(container, buffer, name) < 0) leaveOut(notes, name);
    TavoHashTable* info = tavoContainer_getBufferInfoTable(container, buffer);
    for (const TavoHashEntry& entry : *tavoContainer_getBufferInfoTable(read, readBuffer))
        if (!keepsInfo || !tavoHash_get(info, entry.key, nullptr)) tavoHash_put(info, entry.key, entry.value);
}

using Indices = std::vector<int>;

/** Adds all buffers of the read container, with the track indices that were chosen by `addTrack` and
    `replaceTrack` before `run` is called. */
class Appending
{
public:
    Appending(TavoContainer* into, TavoContainer* from, TavoMergeNotes* toTell)
        : container(into), read(from), notes(toTell), numBuffers(into->numBuffers),
          numTracks(into->numTracks), tracks(from->numTracks, -1)
    {}

    /** Makes a read track index a new one, behind those of the container. */
    void addTrack(int readTrack) { tracks[readTrack] = numTracks++; }
    /** Puts the tracks of a read track index in place of those of an index of the container. */
    void replaceTrack(int trackIndex, int readTrack) { tracks[readTrack] = trackIndex; }

    /** With `keepsFrames`, a buffer that has frames isn't filled again, even if it has the name of the read
        one. With `renames`, a new track whose name is taken gets a similar one. */
    TavoResult run(bool keepsFrames, bool renames);

private:
    /** The first track index for which a buffer has no track yet. */
    int firstNew(int buffer) const { return buffer < numOldBuffers ? numOldTracks : 0; }
    bool wouldReplaceFrames(int buffer) const;
    void findBuffers(bool keepsFrames);
    bool makeEmptyTracks();
    void moveTracks();
    void nameTrack(int readTrack, bool renames);

    TavoContainer* container;
    TavoContainer* read;
    TavoMergeNotes* notes;
    const int numOldBuffers = container->numBuffers, numOldTracks = container->numTracks;
    // How many buffers and tracks the container will have. Indices from the old numbers on are new.
    int numBuffers, numTracks;
    // For each track index and each buffer of the read container, where it goes; -1: it is left out.
    Indices tracks, buffers;
    // For new slots that get no read track, in the order of the slots.
    std::vector<TavoOwnedTrack> emptyTracks;
};

/** Whether tracks that are to be replaced have frames in this buffer. */
bool Appending::wouldReplaceFrames(int buffer) const
{
    return std::ranges::any_of(tracks, [&](int t) {
        return tavoContainer_hasTrackIndex(container, t) &&
               tavoTrack_hasContent(tavoContainer_slot(container, buffer, t));
    });
}

/** Chooses the buffer that takes each read buffer. That is the one of the same name. The remaining buffers
    are paired in their order, except when both have names, or when frames would be replaced. A read buffer
    without a partner becomes a new buffer. */
void Appending::findBuffers(bool keepsFrames)
{
    buffers.assign(read->numBuffers, -1);
    std::vector<bool> isFree(container->numBuffers, true);
    Indices others;
    for (int b = 0; b < read->numBuffers; b++) {
        const int known = tavoContainer_getBufferIndex(container, tavoContainer_getBufferName(read, b));
        if (known < 0)
            others.push_back(b);
        else if (isFree[known] && !(keepsFrames && wouldReplaceFrames(known)))
            buffers[b] = known;
        if (known >= 0) isFree[known] = false;
    }
    size_t next = 0;
    for (int to = 0; to < container->numBuffers && next < others.size(); to++) {
        if (!isFree[to]) continue;
        const int from = others[next++];
        const bool areNamed =
            tavoContainer_getBufferName(read, from) && tavoContainer_getBufferName(container, to);
        if (!areNamed && !wouldReplaceFrames(to)) buffers[from] = to;
    }
    for (int& buffer : buffers)
        if (buffer < 0) buffer = numBuffers++;
}

/** Makes the tracks for new slots that get no read track. False when out of memory. */
bool Appending::makeEmptyTracks()
{
    Indices readBuffers(numBuffers, -1), readTracks(numTracks, -1);
    for (size_t b = 0; b < buffers.size(); b++) readBuffers[buffers[b]] = int(b);
    for (size_t t = 0; t < tracks.size(); t++)
        if (tracks[t] >= 0) readTracks[tracks[t]] = int(t);
    for (int b = 0; b < numBuffers; b++) {
        for (int t = firstNew(b); t < numTracks; t++) {
            if (readBuffers[b] >= 0 && readTracks[t] >= 0) continue;
            const TavoTrack* model = t < numOldTracks ? tavoContainer_slot(container, numOldBuffers - 1, t)
                                                      : tavoContainer_slot(read, 0, readTracks[t]);
            TavoOwnedTrack made(tavoTrack_newEmptyCopy(model));
            if (!made) return false;
            tavoTrack_retain(made.get());
            emptyTracks.push_back(std::move(made));
        }
    }
    return true;
}

/** Moves the read tracks to their slots, and fills the other new slots with empty tracks. A read track
    without frames doesn't replace one that has some. */
void Appending::moveTracks()
{
    for (size_t b = 0; b < buffers.size(); b++) {
        for (size_t t = 0; t < tracks.size(); t++) {
            if (tracks[t] < 0) continue;
            const TavoOwnedTrack track(tavoContainer_unlinkTrack(read, int(b), int(t)));
            const TavoTrack* old = tavoContainer_slot(container, buffers[b], tracks[t]);
            if (!old || !tavoTrack_hasContent(old) || tavoTrack_hasContent(track.get()))
                tavoContainer_exchangeTrack(container, buffers[b], tracks[t], track.get());
        }
    }
    auto next = emptyTracks.begin();
    for (int b = 0; b < numBuffers; b++)
        for (int t = firstNew(b); t < numTracks; t++)
            if (!tavoContainer_slot(container, b, t))
                tavoContainer_linkTrack(container, b, t, (next++)->get());
}

/** A free name for a track whose namesake has another layout. */
t_symbol* compatName(const TavoContainer* container, t_symbol* name)
{
    const std::string first = std::string(name->s_name) + "_compat";
    t_symbol* other = gensym(first.c_str());
    for (int n = 2; tavoContainer_getTrackIndex(container, other) >= 0; n++)
        other = gensym((first + "-" + std::to_string(n)).c_str());
    return other;
}

/** Gives a track index the names that the read one and its columns have, unless it has names already. With
    `renames`, a similar name is found when another track index has the read name. */
void Appending::nameTrack(int readTrack, bool renames)
{
    const int index = tracks[readTrack];
    tavoContainer_nameColumns(container, index, read, readTrack, notes ? &notes->leftOut : nullptr);
    t_symbol* name = tavoContainer_getTrackName(read, readTrack);
    const t_symbol* own = tavoContainer_getTrackName(container, index);
    if (!name || name == own) return;
    if (!own && tavoContainer_setTrackName(container, index, name) >= 0) return;
    if (!own && renames)
        tavoContainer_setTrackName(container, index, compatName(container, name));
    else
        leaveOut(notes, name);
}

TavoResult Appending::run(bool keepsFrames, bool renames)
{
    findBuffers(keepsFrames);
    if (!makeEmptyTracks() || tavoContainer_resize(container, numBuffers, numTracks) != TavoDone)
        return TavoFailed;
    moveTracks();
    for (int t = 0; t < read->numTracks; t++)
        if (tracks[t] >= 0) nameTrack(t, renames);
    for (int b = 0; b < read->numBuffers; b++) takeBufferData(container, buffers[b], read, b, true, notes);
    if (notes) notes->buffer = buffers.back();
    return TavoDone;
}

/** The container's track index that has the name of a read one and tracks of the same kind, or -1. */
int findReplaced(const TavoContainer* container, const TavoContainer* read, int readTrackIndex)
{
    const int known =
        tavoContainer_getTrackIndex(container, tavoContainer_getTrackName(read, readTrackIndex));
    const bool fits = known >= 0 && tavoTrack_isCompatible(tavoContainer_slot(container, 0, known),
                                                           tavoContainer_slot(read, 0, readTrackIndex));
    return fits ? known : -1;
}

/** Whether a container has no tracks, and no buffer with a name or info entries that could get lost. */
bool isFresh(const TavoContainer* container)
{
    return container->numTracks < 1 && container->numBuffers < 2 &&
           !tavoContainer_getBufferName(container, 0) &&
           tavoContainer_getBufferInfoTable(container, 0)->count < 1;
}

}

TavoResult tavoContainer_merge(TavoContainer* container, TavoContainer* read, int buffer, int trackIndex,
                               int readBuffer, int readTrackIndex, int append, int perTrack,
                               TavoMergeNotes* notes)
{
    if (buffer >= 0 && trackIndex >= 0)
        return tavoContainer_mergeTrack(container, buffer, trackIndex, read, std::max(readBuffer, 0),
                                        std::max(readTrackIndex, 0), append, notes);
    if (append) {
        if (buffer >= 0) {
            if (perTrack && container->numTracks > 0)
                return mergeTracks(container, read, buffer, std::max(readBuffer, 0), notes);
            return tavoContainer_appendBuffers(container, buffer, read, notes);
        }
        if (trackIndex >= 0) return tavoContainer_appendTrackColumns(container, trackIndex, read, 0, notes);
        if (tavoContainer_isCompatible(container, read))
            return tavoContainer_appendBuffers(container, buffer, read, notes);
        return tavoContainer_appendTrackColumns(container, trackIndex, read, 1, notes);
    }
    const int fromBuffer = tavoContainer_clampBuffer(read, readBuffer);
    const bool oneTrack = tavoContainer_hasTrackIndex(read, readTrackIndex);
    if (buffer >= 0)
        return oneTrack ? addReadTrack(container, buffer, read, fromBuffer, readTrackIndex, notes)
                        : tavoContainer_mergeBuffer(container, buffer, read, fromBuffer, notes);
    if (trackIndex >= 0) return TavoMergedPart;
    if (readBuffer < 0 && !oneTrack) return tavoContainer_takeOver(container, read);

    tavoContainer_clear(container);
    if (!oneTrack) return tavoContainer_mergeBuffer(container, 0, read, fromBuffer, notes);
    TavoResult result;
    if (readBuffer < 0) {
        result = tavoContainer_mergeTrackColumn(container, -1, read, readTrackIndex, notes);
    } else {
        result = addReadTrack(container, 0, read, fromBuffer, readTrackIndex, notes);
        takeBufferData(container, 0, read, fromBuffer, false, notes);
    }
    return result == TavoDone ? TavoMergedPart : result;
}

TavoResult tavoContainer_takeOver(TavoContainer* container, TavoContainer* read)
{
    tavoContainer_clear(container);
    if (read->numTracks < 1) return TavoDone;
    tavoContainer_freeStorage(container);
    std::swap(container->slots, read->slots);
    std::swap(container->slotCapacity, read->slotCapacity);
    tavoContainer_setCounts(container, std::exchange(read->numBuffers, container->numBuffers),
                            std::exchange(read->numTracks, container->numTracks));
    std::swap(container->bufferNames, read->bufferNames);
    std::swap(container->trackNames, read->trackNames);
    std::swap(container->colNames, read->colNames);
    std::swap(container->bufferInfo, read->bufferInfo);

    for (int b = 0; b < container->numBuffers; b++) {
        tavoContainer_putBufferName(container, b, container->bufferNames.items[b]);
        for (int t = 0; t < container->numTracks; t++)
            if (TavoTrack* track = tavoContainer_slot(container, b, t))
                tavoContainer_ownTrack(container, track);
    }
    for (int t = 0; t < container->numTracks; t++)
        tavoContainer_putTrackName(container, t, container->trackNames.items[t]);
    return TavoDone;
}

TavoResult tavoContainer_appendBuffers(TavoContainer* container, int position, TavoContainer* read,
                                       TavoMergeNotes* notes)
{
    if (read->numTracks < 1) return TavoDone;
    if (container->numTracks < 1)
        return tavoContainer_appendTrackColumns(container, position, read, 0, notes);
    if (!tavoContainer_isCompatible(container, read)) return TavoMisfit;
    Appending appending(container, read, notes);
    const auto pairs = tavoContainer_pairTracks(container, read);
    for (int t = 0; t < container->numTracks; t++) appending.replaceTrack(t, pairs[t]);
    return appending.run(true, false);
}

TavoResult tavoContainer_mergeBuffer(TavoContainer* container, int buffer, TavoContainer* read,
                                     int readBuffer, TavoMergeNotes* notes)
{
    readBuffer = tavoContainer_clampBuffer(read, readBuffer);
    TavoResult result = TavoDone;
    for (int t = 0; t < read->numTracks; t++)
        result = std::min(result, addReadTrack(container, buffer, read, readBuffer, t, notes));
    if (tavoContainer_hasBuffer(container, buffer))
        takeBufferData(container, buffer, read, readBuffer, false, notes);
    return result;
}

TavoResult tavoContainer_mergeTrackColumn(TavoContainer* container, int trackIndex, TavoContainer* read,
                                          int readTrackIndex, TavoMergeNotes* notes)
{
    if (!tavoContainer_hasTrackIndex(read, readTrackIndex)) return TavoFailed;
    Appending appending(container, read, notes);
    if (trackIndex < 0)
        appending.addTrack(readTrackIndex);
    else
        appending.replaceTrack(trackIndex, readTrackIndex);
    return appending.run(false, false);
}

TavoResult tavoContainer_appendTrackColumns(TavoContainer* container, int, TavoContainer* read, int byName,
                                            TavoMergeNotes* notes)
{
    if (read->numTracks < 1) return TavoDone;
    if (isFresh(container)) return tavoContainer_takeOver(container, read);
    Appending appending(container, read, notes);
    for (int t = 0; t < read->numTracks; t++) {
        const int known = byName ? findReplaced(container, read, t) : -1;
        if (known >= 0)
            appending.replaceTrack(known, t);
        else
            appending.addTrack(t);
    }
    return appending.run(false, byName);
}

void tavoContainer_nameColumns(TavoContainer* container, int trackIndex, const TavoContainer* read,
                               int readTrackIndex, std::vector<t_symbol*>* leftOut)
{
    const auto own = tavoContainer_getColumnNames(container, trackIndex),
               others = tavoContainer_getColumnNames(read, readTrackIndex);
    if (!tavoColumnNames_differ(own, others)) {
        const auto joined = tavoColumnNames_join(own, others);
        tavoContainer_setTrackMxColNames(container, trackIndex, joined.data(), int(joined.size()));
    } else if (leftOut) {
        std::ranges::copy_if(others, std::back_inserter(*leftOut), [=](t_symbol* name) {
            return name && std::ranges::find(*leftOut, name) == leftOut->end();
        });
    }
}

TavoResult tavoContainer_mergeTrack(TavoContainer* container, int buffer, int trackIndex, TavoContainer* read,
                                    int readBuffer, int readTrackIndex, int append, TavoMergeNotes* notes)
{
    const TavoTrack* wanted = tavoContainer_getTrack(read, readBuffer, readTrackIndex);
    if (wanted && tavoContainer_hasTrackIndex(container, trackIndex))
        tavoContainer_nameColumns(container, trackIndex, read, readTrackIndex,
                                  notes ? &notes->leftOut : nullptr);
    if (append)
        return wanted && wanted->size > 0 ? appendFrames(container, buffer, trackIndex, wanted) : TavoDone;
    if (!wanted || !tavoContainer_hasTrackIndex(container, trackIndex)) return TavoFailed;
    TavoTrack* track =
        tavoContainer_unlinkTrack(read, tavoContainer_clampBuffer(read, readBuffer), readTrackIndex);
    tavoContainer_exchangeTrack(container, tavoContainer_clampBuffer(container, buffer), trackIndex, track);
    tavoTrack_release(track);
    return TavoDone;
}

// Merging moves tracks from the read container to the other one without copying their frames; only appended
// frames are copied. The container takes over the read one's reference to the track, and an empty slot stays
// behind: code that walks the read container must expect NULL. Where whole track indices are merged, it is
// settled first which buffer takes the tracks of each read buffer (`Places`).

#include "core/container/merge.h"

#include "core/container/buffers.h"
#include "core/container/paste.h"
#include "core/container/slots.h"
#include "core/container/tracks.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <climits>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

namespace {

/** Moves a track from the read container into an empty slot of the other one. */
void moveTrack(TavoContainer* container, int buffer, int trackIndex, TavoContainer* read, int readBuffer,
               int readTrackIndex)
{
    TavoTrack* track = tavoContainer_unlinkTrack(read, readBuffer, readTrackIndex);
    if (!track) return;
    tavoContainer_linkTrack(container, buffer, trackIndex, track);
    tavoTrack_release(track);
}

bool hasColumnNames(const TavoContainer* container, int trackIndex)
{
    const TavoSymbolArray& names = container->colNames.items[trackIndex];
    return std::any_of(names.items, names.items + names.count,
                       [](t_symbol* name) { return name != nullptr; });
}

/** Adds a track of the read container to a buffer, in place of a track of the same name, with its column
    names. */
TavoResult addReadTrack(TavoContainer* container, int buffer, TavoContainer* read, int readBuffer,
                        int readTrackIndex)
{
    TavoTrack* track = tavoContainer_unlinkTrack(read, readBuffer, readTrackIndex);
    if (!track) return TavoDone;
    t_symbol* name = tavoContainer_getTrackName(read, readTrackIndex);
    const int index = tavoContainer_addTrack(container, buffer, track, name);
    tavoTrack_release(track);
    if (index < 0) return TavoFailed;
    tavoContainer_setColNameListAt(&container->colNames, index, &read->colNames, readTrackIndex);
    return TavoDone;
}

/** Gives a buffer the name and info table of a read one. The read container gets the old table and frees
    it. */
void takeBufferData(TavoContainer* container, int buffer, TavoContainer* read, int readBuffer)
{
    tavoContainer_putBufferName(container, buffer, read->bufferNames.items[readBuffer]);
    std::swap(container->bufferInfo.items[buffer], read->bufferInfo.items[readBuffer]);
}

/** For each read buffer, the buffer of the container that takes its tracks. */
using Places = std::vector<int>;

/** Each read buffer goes to the buffer at the same index, as far as the container has buffers. */
Places placesInOrder(const TavoContainer* container, const TavoContainer* read)
{
    Places places(std::min(container->numBuffers, read->numBuffers));
    std::iota(places.begin(), places.end(), 0);
    return places;
}

/** Adds a buffer with the name and the info of a read one, and answers its index, or -1 when out of
    memory. */
int addBufferLike(TavoContainer* container, TavoContainer* read, int readBuffer)
{
    const int added = tavoContainer_addBuffer(container, tavoContainer_getBufferName(read, readBuffer));
    if (added >= 0) std::swap(container->bufferInfo.items[added], read->bufferInfo.items[readBuffer]);
    return added;
}

/** For each read track index, the container's track index whose tracks it replaces, or -1. */
using Replaced = std::vector<int>;

/** Each read buffer goes to the buffer of the same name, and a buffer without a name to the buffer at the
    same index, unless frames would be replaced there. For all other read buffers new ones are added, so that
    nothing is lost. Empty when out of memory. */
Places placesByName(TavoContainer* container, TavoContainer* read, const Replaced& replaced)
{
    Places places(read->numBuffers, -1);
    std::vector<bool> taken(container->numBuffers);
    const auto take = [&](int readBuffer, int buffer) {
        if (!tavoContainer_hasBuffer(container, buffer) || taken[buffer]) return;
        taken[buffer] = true;
        places[readBuffer] = buffer;
    };
    const auto wouldLose = [&](int buffer) {
        return std::ranges::any_of(replaced, [&](int t) {
            const TavoTrack* track = tavoContainer_getTrack(container, buffer, t);
            return track && tavoTrack_getShownSize(track) > 0;
        });
    };
    for (int b = 0; b < read->numBuffers; b++)
        take(b, tavoContainer_getBufferIndex(container, tavoContainer_getBufferName(read, b)));
    for (int b = 0; b < read->numBuffers; b++)
        if (!tavoContainer_getBufferName(read, b) && !wouldLose(b)) take(b, b);
    for (int b = 0; b < read->numBuffers; b++)
        if (places[b] < 0 && (places[b] = addBufferLike(container, read, b)) < 0) return {};
    return places;
}

/** Appends the frames of a track to the one in a slot, behind its last frame in time. */
TavoResult appendFrames(TavoContainer* container, int buffer, int trackIndex, const TavoTrack* read)
{
    TavoTrack* track = tavoContainer_getTrack(container, buffer, trackIndex);
    if (!track) return TavoFailed;
    const int64_t needed = int64_t(tavoTrack_getShownSize(track)) + read->size;
    if (needed > track->capacity) {
        if (needed + 1 >= INT_MAX) return TavoFailed;
        track = tavoContainer_setTrackMaxSize(container, buffer, trackIndex, int(needed + 1));
        if (!track) return TavoFailed;
    }
    const TavoGateGuard gate(track);
    const int at = track->pendingSize;
    const double last = track->timeTags && at > 0 ? tavoTrack_getTimeTag(track, at - 1) : 0.0;
    if (at == 0 && !track->timeTags) tavoTrack_setSampleRate(track, read->sampleRate);
    const int n = tavoTrack_appendFrames(track, read->size);
    tavoTrack_copyFramesFrom(track, at, read, 0, n, last);
    tavoTrack_keepTagsInOrder(track, at);
    if (n > 0) tavoTrack_changed(track);
    return TavoDone;
}

TavoResult mergeTracks(TavoContainer* container, TavoContainer* read, int buffer, int readBuffer)
{
    const int tracks = std::min(container->numTracks, read->numTracks);
    for (int t = 0; t < tracks; t++)
        if (const auto result = tavoContainer_mergeTrack(container, buffer, t, read, readBuffer, t, 1))
            return result;
    return TavoDone;
}

/** Adds the tracks of a read track index as a new last index. Buffers that take none of them get empty
    copies. */
TavoResult appendColumn(TavoContainer* container, TavoContainer* read, int readTrackIndex, t_symbol* name,
                        const Places& places)
{
    const int added = container->numTracks;
    if (tavoContainer_resize(container, container->numBuffers, added + 1) != TavoDone) return TavoFailed;
    for (size_t b = 0; b < places.size(); b++)
        moveTrack(container, places[b], added, read, int(b), readTrackIndex);
    const TavoTrack* model = tavoContainer_slot(container, places[0], added);
    for (int b = 0; b < container->numBuffers; b++) {
        if (tavoContainer_slot(container, b, added)) continue;
        TavoTrack* copy = tavoTrack_newEmptyCopy(model);
        if (!copy) {
            tavoContainer_removeTrack(container, added);
            return TavoFailed;
        }
        tavoContainer_linkTrack(container, b, added, copy);
    }
    tavoContainer_putTrackName(container, added, name);
    tavoContainer_setColNameListAt(&container->colNames, added, &read->colNames, readTrackIndex);
    return TavoDone;
}

/** Whether a read track has frames, or names the sound file that has them. */
bool bringsFrames(const TavoTrack* track)
{
    int32_t isReference = 0;
    return track->size > 0 ||
           (tavoTrack_getInfoLong(track, gensym("ExternalFile"), &isReference) && isReference);
}

/** Replaces the tracks of a track index by those of a read one. A read track without frames doesn't replace
    one that has some. */
void replaceColumn(TavoContainer* container, int trackIndex, TavoContainer* read, int readTrackIndex,
                   const Places& places)
{
    for (size_t b = 0; b < places.size(); b++)
        if (tavoTrack_getShownSize(tavoContainer_slot(container, places[b], trackIndex)) < 1 ||
            bringsFrames(tavoContainer_slot(read, int(b), readTrackIndex)))
            tavoContainer_mergeTrack(container, places[b], trackIndex, read, int(b), readTrackIndex, 0);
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

/** A free name for a track whose namesake has another layout. */
t_symbol* compatName(const TavoContainer* container, t_symbol* name)
{
    const std::string first = std::string(name->s_name) + "_compat";
    t_symbol* other = gensym(first.c_str());
    for (int n = 2; tavoContainer_getTrackIndex(container, other) >= 0; n++)
        other = gensym((first + "-" + std::to_string(n)).c_str());
    return other;
}

TavoResult appendByName(TavoContainer* container, TavoContainer* read)
{
    Replaced replaced;
    for (int t = 0; t < read->numTracks; t++) replaced.push_back(findReplaced(container, read, t));
    const Places places = placesByName(container, read, replaced);
    if (places.empty()) return TavoFailed;
    for (int t = 0; t < read->numTracks; t++) {
        if (replaced[t] >= 0) {
            replaceColumn(container, replaced[t], read, t, places);
            continue;
        }
        t_symbol* name = tavoContainer_getTrackName(read, t);
        t_symbol* newName =
            tavoContainer_getTrackIndex(container, name) < 0 ? name : compatName(container, name);
        if (appendColumn(container, read, t, newName, places) != TavoDone) return TavoFailed;
    }
    return TavoDone;
}

/** Appends all track indices. A track index whose name is taken stays unnamed. */
TavoResult appendByPosition(TavoContainer* container, TavoContainer* read)
{
    while (container->numBuffers < read->numBuffers)
        if (addBufferLike(container, read, container->numBuffers) < 0) return TavoFailed;
    const Places places = placesInOrder(container, read);
    for (int t = 0; t < read->numTracks; t++) {
        t_symbol* name = tavoContainer_getTrackName(read, t);
        const bool taken = tavoContainer_getTrackIndex(container, name) >= 0;
        if (appendColumn(container, read, t, taken ? nullptr : name, places) != TavoDone) return TavoFailed;
    }
    return TavoDone;
}

bool sharesTrackName(const TavoContainer* container, const TavoContainer* read)
{
    for (int t = 0; t < read->numTracks; t++)
        if (tavoContainer_getTrackIndex(container, tavoContainer_getTrackName(read, t)) >= 0) return true;
    return false;
}

}

TavoResult tavoContainer_merge(TavoContainer* container, TavoContainer* read, int buffer, int trackIndex,
                               int readBuffer, int readTrackIndex, int append, int perTrack)
{
    if (buffer >= 0 && trackIndex >= 0)
        return tavoContainer_mergeTrack(container, buffer, trackIndex, read, std::max(readBuffer, 0),
                                        std::max(readTrackIndex, 0), append);
    if (append) {
        if (buffer >= 0) {
            if (perTrack && container->numTracks > 0)
                return mergeTracks(container, read, buffer, std::max(readBuffer, 0));
            return tavoContainer_appendBuffers(container, buffer, read);
        }
        if (trackIndex >= 0) return tavoContainer_appendTrackColumns(container, trackIndex, read, 0);
        if (tavoContainer_isCompatible(container, read))
            return tavoContainer_appendBuffers(container, buffer, read);
        return tavoContainer_appendTrackColumns(container, trackIndex, read, 1);
    }
    const int fromBuffer = tavoContainer_clampBuffer(read, readBuffer);
    const bool oneTrack = tavoContainer_hasTrackIndex(read, readTrackIndex);
    if (buffer >= 0)
        return oneTrack ? addReadTrack(container, buffer, read, fromBuffer, readTrackIndex)
                        : tavoContainer_mergeBuffer(container, buffer, read, fromBuffer);
    if (trackIndex >= 0) return TavoMergedPart;
    if (readBuffer < 0 && !oneTrack) return tavoContainer_takeOver(container, read);

    tavoContainer_clear(container);
    if (!oneTrack) return tavoContainer_mergeBuffer(container, buffer, read, fromBuffer);
    TavoResult result;
    if (readBuffer < 0) {
        tavoContainer_setNumBuffers(container, read->numBuffers);
        result = tavoContainer_mergeTrackColumn(container, -1, read, readTrackIndex);
    } else {
        result = addReadTrack(container, 0, read, fromBuffer, readTrackIndex);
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

TavoResult tavoContainer_appendBuffers(TavoContainer* container, int, TavoContainer* read)
{
    if (read->numTracks < 1) return TavoDone;
    if (container->numBuffers < 1 || container->numTracks < 1) return tavoContainer_takeOver(container, read);
    if (!tavoContainer_isCompatible(container, read)) return TavoMisfit;
    const int old = container->numBuffers;
    const auto pairs = tavoContainer_pairTracks(container, read);
    if (tavoContainer_resize(container, old + read->numBuffers, container->numTracks) != TavoDone)
        return TavoFailed;
    for (int b = 0; b < read->numBuffers; b++) {
        for (int t = 0; t < container->numTracks; t++) moveTrack(container, old + b, t, read, b, pairs[t]);
        takeBufferData(container, old + b, read, b);
    }
    return TavoDone;
}

TavoResult tavoContainer_mergeBuffer(TavoContainer* container, int buffer, TavoContainer* read,
                                     int readBuffer)
{
    readBuffer = tavoContainer_clampBuffer(read, readBuffer);
    TavoResult result = TavoDone;
    for (int t = 0; t < read->numTracks; t++)
        result = std::min(result, addReadTrack(container, buffer, read, readBuffer, t));
    if (tavoContainer_hasBuffer(container, buffer)) takeBufferData(container, buffer, read, readBuffer);
    return result;
}

TavoResult tavoContainer_mergeTrackColumn(TavoContainer* container, int trackIndex, TavoContainer* read,
                                          int readTrackIndex)
{
    if (!tavoContainer_hasTrackIndex(read, readTrackIndex)) return TavoFailed;
    if (trackIndex < 0)
        return appendColumn(container, read, readTrackIndex, tavoContainer_getTrackName(read, readTrackIndex),
                            placesInOrder(container, read));
    const Places places = placesByName(container, read, {trackIndex});
    replaceColumn(container, trackIndex, read, readTrackIndex, places);
    return places.empty() ? TavoFailed : TavoDone;
}

TavoResult tavoContainer_appendTrackColumns(TavoContainer* container, int, TavoContainer* read, int byName)
{
    if (read->numTracks < 1) return TavoDone;
    if (container->numBuffers < 1 || container->numTracks < 1) return tavoContainer_takeOver(container, read);
    return (byName && sharesTrackName(container, read) ? appendByName : appendByPosition)(container, read);
}

TavoResult tavoContainer_mergeTrack(TavoContainer* container, int buffer, int trackIndex, TavoContainer* read,
                                    int readBuffer, int readTrackIndex, int append)
{
    const TavoTrack* wanted = tavoContainer_getTrack(read, readBuffer, readTrackIndex);
    if (wanted && tavoContainer_hasTrackIndex(container, trackIndex) &&
        !hasColumnNames(container, trackIndex))
        tavoContainer_setColNameListAt(&container->colNames, trackIndex, &read->colNames, readTrackIndex);
    if (append)
        return wanted && wanted->size > 0 ? appendFrames(container, buffer, trackIndex, wanted) : TavoDone;
    if (!wanted || !tavoContainer_hasTrackIndex(container, trackIndex)) return TavoFailed;
    TavoTrack* track =
        tavoContainer_unlinkTrack(read, tavoContainer_clampBuffer(read, readBuffer), readTrackIndex);
    tavoContainer_exchangeTrack(container, tavoContainer_clampBuffer(container, buffer), trackIndex, track);
    tavoTrack_release(track);
    return TavoDone;
}

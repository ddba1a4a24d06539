// A track is never changed into another one: a track that replaces another, or grows, is a new record.
// Threads that still hold the old record keep it as it was, and find the new one when the request notifies
// them of the change.

#include "formats/target.h"

#include "core/container/buffers.h"
#include "core/container/columnNames.h"
#include "core/container/tracks.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "core/track/time.h"
#include "core/vocabulary/attrKeywords.h"

#include <sdif/file.h> // in quotes it would be the one below this folder

#include <algorithm>
#include <climits>
#include <cstring>

namespace {

void clampIndices(TavoFileTarget& target)
{
    target.buffer = std::min(target.buffer, target.container->numBuffers - 1);
    target.trackIndex = target.buffer < 0 ? -1 : std::min(target.trackIndex, target.container->numTracks - 1);
}

/** Removes the entry "ExternalFile" from the track, which would otherwise be saved without its frames. */
void forgetExternalFile(TavoTrack* track)
{
    tavoTrack_setInfo(track, gensym("ExternalFile"), nullptr);
}

}

TavoOwnedTrack tavoFile_hold(TavoTrack* track)
{
    if (track) tavoTrack_retain(track);
    return TavoOwnedTrack(track);
}

TavoOwnedTrack tavoFile_newTrack(const TavoTrackLayout& layout)
{
    const auto [capacity, rows, cols, extraType, timeTags, varRows, ringTail] = layout;
    const double frames = double(capacity > 0 ? capacity : TavoDefaultCapacity) + std::max(ringTail, 0);
    // For an element of a registered type: all elements are made at once.
    constexpr double elementBytes = 1024;
    const double frameBytes = std::max(double(rows) * cols * sizeof(float),
                                       extraType > TavoExtraLabel ? elementBytes : double(sizeof(double)));
    if (frames * frameBytes > double(sdif::allocationLimit)) return nullptr;
    return tavoFile_hold(tavoTrack_newRing(capacity, ringTail, rows, cols, extraType, timeTags, varRows));
}

int tavoFile_capacityFor(int64_t numFrames)
{
    return int(std::min<int64_t>(numFrames + (numFrames + 4) / 5, INT_MAX));
}

t_symbol* tavoFile_nameOf(const char* path)
{
    const char* slash = std::strrchr(path, '/');
    return gensym(slash ? slash + 1 : path);
}

void tavoFile_setInfo(TavoTrack* track, const char* key, const t_atom& value)
{
    tavoTrack_setInfo(track, gensym(key), &value);
}

t_symbol* tavoFile_takeName(TavoTrackAttrs* attributes)
{
    void* name = nullptr;
    tavoTrackAttrs_getPointer(attributes, TavoAttrName, &name);
    return static_cast<t_symbol*>(name);
}

void tavoFile_applyAttrs(TavoTrackAttrs* attributes, TavoTrack* track)
{
    if (attributes) tavoTrackAttrs_applyToTrack(attributes, track);
}

void tavoFile_inheritSettings(TavoTrack* track, const TavoTrack* old)
{
    tavoTrack_copySettings(track, old);
    forgetExternalFile(track);
}

void tavoFile_nameColumns(TavoFileTarget& target, std::span<t_symbol* const> names)
{
    if (names.empty()) return;
    if (tavoContainer_wouldRenameColumns(target.container, target.buffer, target.trackIndex, names))
        target.renamed.push_back(target.trackIndex);
    tavoContainer_setTrackMxColNames(target.container, target.trackIndex, names.data(), int(names.size()));
}

void tavoFile_noteLosses(TavoFileTarget& target, int trackIndex, TavoLosses lost)
{
    for (auto& [index, known] : target.filled) {
        if (index != trackIndex) continue;
        known |= lost;
        return;
    }
    target.filled.emplace_back(trackIndex, lost);
}

TavoLosses tavoFile_findLosses(const TavoTrack* read, TavoTrackLayout layout)
{
    layout.capacity = INT_MAX;
    return tavoTrack_findLosses(read, layout);
}

bool tavoFile_isOtherRate(const TavoTrack* track, const TavoTrack* read)
{
    return !track->timeTags && !read->timeTags && tavoTrack_getShownSize(track) > 0 && read->size > 0 &&
           float(track->sampleRate) != float(read->sampleRate);
}

TavoTargetTrack::TavoTargetTrack(TavoFileTarget& target)
{
    TavoReadGuard guard(target.container->lock);
    clampIndices(target);
    const TavoTrack* track = tavoContainer_getTrack(target.container, target.buffer, target.trackIndex);
    if (!track) return;
    exists = true;
    size = tavoTrack_getShownSize(track); // a recorder may be writing
    sampleRate = track->sampleRate;
    sampleOffset = tavoTrack_getSampleOffset(track);
    layout = TavoTrackLayout::of(track);
}

TavoPlacing::TavoPlacing(TavoFileTarget& target) : target(target), guard(target.container->lock)
{
    clampIndices(target);
}

TavoTrack* TavoPlacing::track() const
{
    return tavoContainer_getTrack(target.container, target.buffer, target.trackIndex);
}

bool TavoPlacing::openBuffer()
{
    return target.buffer >= 0 ||
           open(target.append ? tavoContainer_appendBufferUnlessEmpty(target.container) : 0);
}

bool TavoPlacing::openBufferForTrack(t_symbol* name)
{
    return target.buffer >= 0 ||
           open(target.append ? tavoContainer_appendBufferForTrack(target.container, name) : 0);
}

bool TavoPlacing::open(int appended)
{
    if (!target.append) tavoContainer_clear(target.container);
    useBuffer(appended, appended > 0);
    return appended >= 0;
}

void TavoPlacing::useBuffer(int buffer, bool isNew)
{
    target.buffer = buffer;
    bufferIsNew = isNew;
}

/** Finds an index at which an unnamed track can join those of other buffers. If each of n files in n buffers
    got an index of its own, there would be n * n tracks. */
int TavoPlacing::findSharedIndex(const TavoTrack* read) const
{
    const TavoContainer* container = target.container;
    if (!target.isOneOfMany || !bufferIsNew) return -1;
    for (int t = nextShared; t < container->numTracks; ++t)
        if (!tavoContainer_getTrackName(container, t) &&
            tavoTrack_isCompatible(tavoContainer_getTrack(container, 0, t), read))
            return t;
    return -1;
}

TavoFileStatus TavoPlacing::addTrack(TavoTrack* read, t_symbol* name)
{
    TavoContainer* container = target.container;
    tavoTrack_commit(read);
    target.trackIndex = name ? tavoContainer_getTrackIndex(container, name) : findSharedIndex(read);
    TavoFileStatus status = TavoFileOutOfMemory;
    if (target.trackIndex < 0)
        target.trackIndex = tavoContainer_addTrack(container, target.buffer, read, name);
    else if (status = replaceTrack(read); status != TavoFileDone)
        target.trackIndex = -1;
    if (!name) nextShared = target.trackIndex + 1;
    if (target.trackIndex >= 0) return TavoFileDone;
    if (bufferIsNew) tavoContainer_removeBuffer(container, target.buffer);
    return status;
}

TavoFileStatus TavoPlacing::replaceTrack(TavoTrack* read)
{
    replaced = tavoFile_hold(track());
    if (!replaced) return TavoFileFailed;
    tavoTrack_commit(read);
    const int index = tavoContainer_replaceTrack(target.container, target.buffer, target.trackIndex, read,
                                                 TavoReplaceConvertOthers);
    return index < 0 ? TavoFileOutOfMemory : TavoFileDone;
}

TavoFileStatus TavoPlacing::appendFrames(const TavoTrack* read, TavoTrackLayout layout, double timeShift)
{
    TavoTrack* old = track();
    if (!old) return TavoFileFailed;
    tavoTrack_commit(old);
    const int64_t size = old->size;
    int64_t capacity = std::max<int64_t>(layout.capacity, size);
    if (layout.capacity < 0) {
        capacity = std::max<int64_t>(old->capacity, size + tavoFile_capacityFor(read->pendingSize));
        if (target.isOneOfMany && capacity > old->capacity) capacity += size / 2;
    }
    if (capacity >= INT_MAX) return TavoFileOutOfMemory;

    replaced = tavoFile_hold(old);
    TavoTrack* grown = tavoContainer_redefineTrack(target.container, target.buffer, target.trackIndex,
                                                   int(capacity), layout.rows, layout.cols, layout.extraType,
                                                   layout.timeTags, layout.varRows, layout.ringTail);
    if (!grown) return TavoFileOutOfMemory;
    const int at = grown->pendingSize;
    const int n = tavoTrack_appendFrames(grown, read->pendingSize);
    if (n < 1) return TavoFileDone;
    tavoTrack_copyFramesFrom(grown, at, read, 0, n, timeShift);
    tavoTrack_keepTagsInOrder(grown, at);
    forgetExternalFile(grown);
    return TavoFileDone;
}

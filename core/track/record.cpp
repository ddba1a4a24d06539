// Making and freeing track records.
//
// A record is made in two steps: first its info list, then its arrays. Each array is either complete or NULL,
// so that a half-made record can be freed. Extra elements come last, since their type is called with the
// finished track. Sizes are calculated in 64 bits and refused when they don't fit the 32 bits of the record.

#include "core/track/record.h"

#include "core/track/extraTypes.h"
#include "core/track/layout.h"
#include "core/track/listeners.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <cstdlib>
#include <new>

namespace {

/** Zeroed memory for a per-frame array; an array of no frames exists too. */
template <typename Item>
bool allocate(Item*& items, int64_t frames, int64_t perFrame)
{
    const int64_t frameBytes = perFrame * int64_t(sizeof(Item));
    if (frames > PTRDIFF_MAX / frameBytes) return false;
    items = static_cast<Item*>(std::calloc(size_t(std::max<int64_t>(frames, 1)), size_t(frameBytes)));
    return items != nullptr;
}

template <typename Item>
void release(Item*& items)
{
    std::free(items);
    items = nullptr;
}

bool allocateArrays(TavoTrack* track, int64_t frames, int extraType, bool hasTimeTags, bool hasVarRows)
{
    const int64_t frameSize = int64_t(track->requestedRows) * track->requestedCols;
    if (track->requestedRows > 0 && track->requestedCols > 0) {
        if (frameSize > INT_MAX || !allocate(track->data, frames, frameSize)) return false;
        track->rows = track->requestedRows;
        track->cols = track->requestedCols;
    }
    if (hasVarRows && !allocate(track->varRows, frames, 1)) return false;
    if (hasTimeTags && !allocate(track->timeTags, frames, 1)) return false;
    if (extraType < 1) return true;
    const int perFrame = extraType >> 16 ? extraType >> 16 : 1;
    if (frames * perFrame > INT_MAX || !allocate(track->extra, frames, perFrame)) return false;
    track->extraType = extraType & 0xffff;
    track->extraPerFrame = perFrame;
    return true;
}

int extraElements(const TavoTrack* track)
{
    return int(tavoTrack_storageFrames(track) * track->extraPerFrame);
}

void createExtra(TavoTrack* track)
{
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (!type) return;
    if (type->createUserData) type->createUserData(&track->extraUserData, track);
    if (type->initElements) type->initElements(track->extraUserData, track->extra, extraElements(track));
}

void freeExtra(TavoTrack* track)
{
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (!type || !track->extra) return;
    if (type->freeElements) type->freeElements(track->extraUserData, track->extra, extraElements(track));
    if (type->freeUserData) type->freeUserData(track->extraUserData);
    track->extraUserData = nullptr;
}

}

TavoTrack* tavoTrack_alloc()
{
    auto* track = new (std::nothrow) TavoTrack;
    if (!track || tavoHash_init(&track->info, 1)) return track;
    delete track;
    return nullptr;
}

TavoTrack* tavoTrack_new(int capacity, int rows, int cols, int extraType, bool hasTimeTags, bool hasVarRows)
{
    return tavoTrack_newRing(capacity, -1, rows, cols, extraType, hasTimeTags, hasVarRows);
}

TavoTrack* tavoTrack_newRing(int capacity, int ringTail, int rows, int cols, int extraType, bool hasTimeTags,
                             bool hasVarRows)
{
    TavoTrack* track = tavoTrack_alloc();
    if (!track) return nullptr;
    if (tavoTrack_setUp(track, capacity, ringTail, rows, cols, extraType, hasTimeTags, hasVarRows) >= 0)
        return track;
    tavoTrack_free(track);
    return nullptr;
}

int tavoTrack_setUp(TavoTrack* track, int capacity, int ringTail, int rows, int cols, int extraType,
                    bool hasTimeTags, bool hasVarRows)
{
    const bool storesNothing = rows < 1 && cols < 1 && extraType < 1 && !hasTimeTags;
    track->capacity = storesNothing ? 0 : capacity > 0 ? capacity : TavoDefaultCapacity;
    track->ringTail = ringTail;
    track->ringFlag = ringTail > 0;
    track->requestedRows = rows;
    track->requestedCols = cols;
    track->requestedCapacity = std::max(capacity, 0);

    // INT_MAX stands for "too many", for example when the capacity was calculated from a very long time.
    const int64_t frames = tavoTrack_storageFrames(track);
    if (frames >= INT_MAX || !allocateArrays(track, frames, extraType, hasTimeTags, hasVarRows)) {
        tavoTrack_freeStorage(track);
        return -1;
    }
    createExtra(track);
    return int(frames);
}

void tavoTrack_freeStorage(TavoTrack* track)
{
    freeExtra(track);
    release(track->data);
    release(track->varRows);
    release(track->timeTags);
    release(track->extra);
}

void tavoTrack_free(TavoTrack* track)
{
    if (!track) return;
    tavoTrack_removeAllListeners(track);
    tavoTrack_freeStorage(track);
    for (TavoHashTable* table : {&track->info, &track->labelIndex.frames, &track->auxTable})
        tavoHash_deinit(table);
    delete track;
}

void tavoTrack_retain(TavoTrack* track)
{
    track->refCount.fetch_add(1, std::memory_order_relaxed);
}

void tavoTrack_release(TavoTrack* track)
{
    if (track->refCount.fetch_sub(1, std::memory_order_acq_rel) == 1) tavoTrack_free(track);
}

bool tavoTrack_isCompatible(const TavoTrack* a, const TavoTrack* b)
{
    return b && !a->data == !b->data && !a->timeTags == !b->timeTags && !a->varRows == !b->varRows &&
           a->extraType == b->extraType && a->cols == b->cols;
}

// Frames in a track's storage. Inserted frames are 0, but get the time tag of the frame before them, so that
// tags stay in order. Extra elements go through the callbacks of their type where it has them, and are moved
// as plain pointers otherwise.

#include "core/track/storage.h"

#include "core/track/extraTypes.h"

#include <algorithm>
#include <cstring>

namespace {

template <typename Item>
void moveItems(Item* items, int64_t to, int64_t from, int64_t n)
{
    if (n > 0) std::memmove(items + to, items + from, size_t(n) * sizeof(Item));
}

void moveValues(TavoTrack* track, int64_t to, int64_t from, int64_t n)
{
    tavoTrack_eachValueArray(track, [=](auto* items, int64_t perFrame) {
        moveItems(items, to * perFrame, from * perFrame, n * perFrame);
    });
}

void clearValues(TavoTrack* track, int64_t at, int64_t n)
{
    if (n < 1) return;
    tavoTrack_eachValueArray(track, [=](auto* items, int64_t perFrame) {
        std::memset(items + at * perFrame, 0, size_t(n * perFrame) * sizeof *items);
    });
}

/** The time tag for a frame that is inserted at `at`: that of the frame before it. */
double inheritedTag(const TavoTrack* track, int64_t at)
{
    return at > 0 ? track->timeTags[at - 1] : 0.0;
}

void moveTags(TavoTrack* track, int64_t to, int64_t from, int64_t n, double timeShift)
{
    moveItems(track->timeTags, to, from, n);
    if (timeShift == 0.0 || n < 1) return;
    std::for_each_n(track->timeTags + to, n, [=](double& tag) { tag += timeShift; });
}

}

void tavoTrack_insertFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift)
{
    if (at < end) moveValues(track, int64_t(at) + n, at, end - at);
    clearValues(track, at, n);
    if (track->timeTags) {
        moveTags(track, int64_t(at) + n, at, end - at, timeShift);
        std::fill_n(track->timeTags + at, n, inheritedTag(track, at));
    }
    tavoTrack_shiftExtra(track, at, n, end);
}

void tavoTrack_removeFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift)
{
    moveValues(track, at, at + n, end - at - n);
    clearValues(track, end - n, n);
    if (track->timeTags) {
        const double freed = inheritedTag(track, end - n);
        moveTags(track, at, at + n, end - at - n, timeShift);
        std::fill_n(track->timeTags + (end - n), n, freed);
    }
    tavoTrack_shiftExtra(track, at + n, -n, end);
}

void tavoTrack_blankFrames(TavoTrack* track, int at, int n)
{
    const int64_t frames = tavoTrack_storageFrames(track);
    if (at < 0 || at >= frames || n < 1) return;
    n = int(std::min<int64_t>(n, frames - at));
    clearValues(track, at, n);
    if (track->timeTags) std::fill_n(track->timeTags + at, n, inheritedTag(track, at));
    tavoTrack_clearExtra(track, at, n);
}

void tavoTrack_shiftExtra(TavoTrack* track, int from, int delta, int end)
{
    if (!track->extra || delta == 0) return;
    const int64_t perFrame = track->extraPerFrame;
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (type && type->shiftElements)
        type->shiftElements(track->extraUserData, track->extra, int(from * perFrame), int(delta * perFrame),
                            1);
    else
        tavoElements_shift(track->extra, from * perFrame, delta * perFrame, end * perFrame);
}

void tavoElements_shift(void** elements, int64_t from, int64_t delta, int64_t end)
{
    moveItems(elements, from + delta, from, end - from);
    if (delta > 0)
        std::fill(elements + from, elements + from + delta, nullptr);
    else
        std::fill(elements + end + delta, elements + end, nullptr);
}

void tavoTrack_clearExtra(TavoTrack* track, int64_t at, int64_t n)
{
    if (!track->extra) return;
    const int first = int(at * track->extraPerFrame);
    const int count = int(n * track->extraPerFrame);
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (!type)
        std::fill_n(track->extra + first, count, nullptr);
    else if (type->copyElements)
        type->copyElements(track->extraUserData, track->extra + first, first, nullptr, nullptr, 0, count);
}

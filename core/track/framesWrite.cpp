// Appending frames with their values, also to full rings. Real-time safe, except for the callbacks of a
// registered extra type.

#include "core/track/extraTypes.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/storage.h"

#include <algorithm>
#include <cstring>
#include <functional>

namespace {

/** The frames that a call of `tavoTrack_writeFrames` still has to write. */
struct Input
{
    const double* timeTags;
    const float* values;
    int64_t stride;

    void advance(int64_t n)
    {
        if (timeTags) timeTags += n;
        values += n * stride;
    }
};

void copyValues(float* to, int64_t frameSize, const Input& input, int64_t n)
{
    if (input.stride == frameSize) {
        std::memcpy(to, input.values, size_t(n * frameSize) * sizeof(float));
        return;
    }
    const int64_t used = std::min(input.stride, frameSize);
    for (int64_t i = 0; i < n; ++i, to += frameSize)
        std::fill(std::copy_n(input.values + i * input.stride, used, to), to + frameSize, 0.f);
}

void addValues(float* to, int64_t frameSize, const Input& input, int64_t n)
{
    const int64_t used = std::min(input.stride, frameSize);
    for (int64_t i = 0; i < n; ++i, to += frameSize) {
        const float* from = input.values + i * input.stride;
        std::transform(from, from + used, to, to, std::plus{});
        std::fill(to + used, to + frameSize, 0.f);
    }
}

/** Writes n frames that are contiguous in storage. `previous` is the storage index of the frame before them
    in time. */
void writeBlock(TavoTrack* track, int64_t at, int64_t previous, const Input& input, int64_t n,
                bool accumulate)
{
    const int64_t frameSize = tavoTrack_frameSize(track);
    if (track->data) (accumulate ? addValues : copyValues)(track->data + at * frameSize, frameSize, input, n);
    if (track->varRows) {
        const int64_t used = std::min(input.stride, frameSize);
        std::fill_n(track->varRows + at, n,
                    track->cols ? int32_t((used + track->cols - 1) / track->cols) : 0);
    }
    if (track->timeTags && input.timeTags)
        std::copy_n(input.timeTags, n, track->timeTags + at);
    else if (track->timeTags)
        std::fill_n(track->timeTags + at, n, previous < 0 ? 0.0 : track->timeTags[previous]);
}

/** Clears the extra elements of frames that leave a ring, for registered types only, which may have linked
    elements to each other. Labels and values stay until their place is written. */
void letElementsGo(TavoTrack* track, int64_t head, int64_t n)
{
    if (!tavoType_getCallbacks(track->extraType)) return;
    for (int64_t i = head; i < head + n; ++i)
        tavoTrack_clearExtra(track, i % tavoTrack_storageFrames(track), 1);
}

/** Writes frames into a full ring, in blocks. Each block overwrites frames that left the ring before. */
void writeRing(TavoTrack* track, Input input, int64_t n, bool accumulate)
{
    const int64_t frames = tavoTrack_storageFrames(track);
    // Half of the tail is never overwritten at once: readers may still be at the frames that just left. No
    // block is longer than the ring, since the ring's time tags tell when the last frame left.
    const int64_t longest = std::max(std::min(track->ringTail / 2, track->capacity), 1);
    const double offset = track->ringOffset;
    int64_t head = track->ringHead.load(std::memory_order_relaxed);

    for (int64_t left = n; left > 0;) {
        const int64_t target = (head + track->capacity) % frames;
        const int64_t block = std::min({left, longest, frames - target});
        if (track->timeTags) {
            const double lastGone = track->timeTags[(head + block + frames - 2) % frames];
            if (lastGone >= 0.0) track->ringOffset = lastGone;
        }
        writeBlock(track, target, (target + frames - 1) % frames, input, block, accumulate);
        tavoTrack_clearExtra(track, target, block);
        letElementsGo(track, head, block);
        head = (head + block) % frames;
        const int64_t count = track->ringCount.load(std::memory_order_relaxed);
        track->ringCount.store(count + 1, std::memory_order_relaxed);
        track->ringHead.store(int32_t(head), std::memory_order_release);
        track->ringCount.store(count + 2 * block, std::memory_order_release);
        input.advance(block);
        left -= block;
        if (!track->timeTags) track->ringOffset = offset + double(n - left) * track->samplePeriod;
    }
    tavoTrack_setChangedFlags(track, TavoTrackRingAdvanced);
}

}

void tavoTrack_writeFrames(TavoTrack* track, const double* timeTags, const float* values, int stride, int n,
                           bool accumulate)
{
    if (n < 1) return;
    const int at = track->pendingSize;
    const int appended = std::min(n, track->capacity - at);
    Input input{timeTags, values, stride < 0 ? tavoTrack_frameSize(track) : stride};
    if (appended > 0) {
        writeBlock(track, at, at - 1, input, appended, false);
        tavoTrack_shiftExtra(track, at, appended, at);
        tavoTrack_noteChange(track, TavoTrackFramesAppended, at, appended);
        track->pendingSize += appended;
        input.advance(appended);
        n -= appended;
    }
    if (n > 0 && track->ringTail > 0) writeRing(track, input, n, accumulate);
}

/*
 * Edits the frames of a track in place and keeps its parallel arrays of values, row counts, time
 * tags and extra elements in step. Insertions and removals clip their arguments, unwrap the ring,
 * let a Raw function rearrange storage, and then note the change, set the size and rebuild the
 * label index. The Raw functions themselves touch neither sizes nor notes. Writing fills free
 * places up to the capacity first; after that, a track with a ring tail takes further frames into
 * the ring, whose head moves on after each block. Appending raises only pendingSize, while
 * inserting before the end, removing, clearing and setting the size change size and pendingSize
 * together.
 */
#include "core/trackFrames.h"

#include "core/extraTypes.h"
#include "core/trackInfo.h"
#include "core/trackListeners.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <limits>

namespace {

// Every operation treats the per-frame arrays alike: as items, of which each frame has the same number.

template <typename Operation>
void eachValueArray(const TavoTrack* track, Operation operation)
{
    if (track->data) operation(track->data, tavoTrack_frameSize(track));
    if (track->varRows) operation(track->varRows, int64_t(1));
}

// Arrays that the track doesn't have are skipped. The operation has to be generic, since the
// arrays hold floats, row counts, doubles and pointers, and it must scale frame numbers by the
// items per frame it is given.
template <typename Operation>
void eachArray(const TavoTrack* track, Operation operation)
{
    eachValueArray(track, operation);
    if (track->timeTags) operation(track->timeTags, int64_t(1));
    if (track->extra) operation(track->extra, int64_t(track->extraPerFrame));
}

template <typename Item>
void moveItems(Item* items, int64_t to, int64_t from, int64_t n)
{
    // The old and new places may overlap in either direction, which memmove allows and memcpy
    // doesn't. A count of zero or less moves nothing, so callers needn't test for an empty rest.
    if (n > 0) std::memmove(items + to, items + from, size_t(n) * sizeof(Item));
}

/** Moves frames of the arrays of values and row counts. */
void moveValues(TavoTrack* track, int64_t to, int64_t from, int64_t n)
{
    eachValueArray(track, [=](auto* items, int64_t perFrame) {
        moveItems(items, to * perFrame, from * perFrame, n * perFrame);
    });
}

// Zero bytes mean 0.f for values and 0 for row counts, so with varRows a cleared frame has no used
// rows until a write or tavoTrack_growVarRows gives it some.
void clearValues(TavoTrack* track, int64_t at, int64_t n)
{
    if (n < 1) return;
    eachValueArray(track, [=](auto* items, int64_t perFrame) {
        std::memset(items + at * perFrame, 0, size_t(n * perFrame) * sizeof *items);
    });
}

/** The tag that a frame opened in storage at `at` takes: that of the frame before it. */
double inheritedTag(const TavoTrack* track, int64_t at)
{
    // Reads timeTags without a test, so callers check first that the track has tags. Taking the
    // tag of the frame before keeps the times from falling at the opened place.
    return at > 0 ? track->timeTags[at - 1] : 0.0;
}

void moveTags(TavoTrack* track, int64_t to, int64_t from, int64_t n, double timeShift)
{
    moveItems(track->timeTags, to, from, n);
    // Runs after the move and over the new places, so that only the tags that moved are shifted,
    // each one once.
    if (timeShift != 0.0)
        std::for_each_n(track->timeTags + to, std::max<int64_t>(n, 0),
                        [=](double& tag) { tag += timeShift; });
}

/** Empties the elements of frames in place, without moving any. */
void clearExtra(TavoTrack* track, int64_t at, int64_t n)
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

/** Shows readers the new end. */
void publishSize(TavoTrack* track, int size)
{
    // Appending raises pendingSize alone, so the two can differ for a while. Setting both here
    // ends that, and frames appended earlier become part of size too.
    track->pendingSize = track->size = size;
}

// Writing

/** What a call of `tavoTrack_writeFrames` has still to write. */
struct Input
{
    const double* timeTags;
    const float* values;
    int64_t stride;

    void advance(int64_t n)
    {
        // Missing tags must stay a null pointer, by which writeBlock tells for later blocks that
        // there are none.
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
    // Input that is narrower than a frame is filled up with zeros, and wider input is cut. With a
    // stride of 2 and frames of 3, the values 1 2 3 4 become 1 2 0 and 3 4 0.
    const int64_t used = std::min(input.stride, frameSize);
    for (int64_t i = 0; i < n; ++i, to += frameSize)
        std::fill(std::copy_n(input.values + i * input.stride, used, to), to + frameSize, 0.f);
}

void addValues(float* to, int64_t frameSize, const Input& input, int64_t n)
{
    // Only the values that the input has are added to what the place held before; the rest of the
    // frame is set to zero and doesn't keep its old content.
    const int64_t used = std::min(input.stride, frameSize);
    for (int64_t i = 0; i < n; ++i, to += frameSize) {
        const float* from = input.values + i * input.stride;
        std::transform(from, from + used, to, to, std::plus{});
        std::fill(to + used, to + frameSize, 0.f);
    }
}

/** Writes n frames that lie side by side in storage; `previous` is the storage frame before them in time. */
void writeBlock(TavoTrack* track, int64_t at, int64_t previous, const Input& input, int64_t n,
                bool accumulate)
{
    const int64_t frameSize = tavoTrack_frameSize(track);
    if (track->data) (accumulate ? addValues : copyValues)(track->data + at * frameSize, frameSize, input, n);
    if (track->varRows) {
        // A row that is only partly filled counts as used, so the division rounds up: 7 values in
        // 3 columns give (7 + 2) / 3 = 3 rows. Limiting the stride to the frame size first keeps
        // wide input from counting rows that weren't stored.
        const int64_t used = std::min(input.stride, frameSize);
        std::fill_n(track->varRows + at, n,
                    track->cols ? int32_t((used + track->cols - 1) / track->cols) : 0);
    }
    // Without tags in the input the whole block takes the tag of the frame before it in time, or 0
    // if there is none.
    if (track->timeTags && input.timeTags)
        std::copy_n(input.timeTags, n, track->timeTags + at);
    else if (track->timeTags)
        std::fill_n(track->timeTags + at, n, previous < 0 ? 0.0 : track->timeTags[previous]);
}

/** Writes frames into a full ring, each block over frames that left it before. */
void writeRing(TavoTrack* track, Input input, int64_t n, bool accumulate)
{
    const int64_t frames = tavoTrack_storageFrames(track);
    // Half of the tail stays as it is behind the head, for readers that are still at the frames that just
    // left.
    const int64_t longest = std::max(track->ringTail / 2, 1);
    int64_t head = track->ringHead.load(std::memory_order_relaxed);

    for (int64_t left = n; left > 0;) {
        // The head is the place of the oldest frame, so the next one to write lies a full capacity
        // after it. With 8 storage frames, a capacity of 6 and the head at 3, that is 9 % 8 = 1.
        const int64_t target = (head + track->capacity) % frames;
        // A block also stops at the end of storage, since writeBlock needs places side by side.
        // The next turn goes on from place 0.
        const int64_t block = std::min({left, longest, frames - target});
        if (track->timeTags) {
            const double lastGone = track->timeTags[(head + block + frames - 2) % frames];
            if (lastGone >= 0.0) track->ringOffset = lastGone;
        }
        writeBlock(track, target, (target + frames - 1) % frames, input, block, accumulate);
        clearExtra(track, target, block);
        head = (head + block) % frames;
        // The release store comes after the values, tags and elements of the block, so a reader
        // that acquires the new head also sees these frames complete.
        track->ringHead.store(int32_t(head), std::memory_order_release);
        input.advance(block);
        left -= block;
    }
    // Without tags the times follow from the sample period, so the offset grows with each frame
    // that leaves: 3 frames with a period of 10 add 30.
    if (!track->timeTags) track->ringOffset += double(n) * track->samplePeriod;
    tavoTrack_setChangedFlags(track, TavoTrackRingAdvanced);
}

// Repeated times

bool repeatsTime(const TavoTrack* track, int i)
{
    return i > 0 && track->timeTags[i] == track->timeTags[i - 1];
}

// Finds the first frame from i on that does, or doesn't, repeat the time before it, and gives
// pendingSize if there is none. Calls in turn with true and false step through the runs of frames
// to drop and to keep.
int nextWhere(const TavoTrack* track, int i, bool repeated)
{
    while (i < track->pendingSize && repeatsTime(track, i) != repeated) ++i;
    return i;
}

/** Lets a registered type close the elements of repeated frames itself, from the end so that indices hold. */
void closeRepeatedElements(TavoTrack* track)
{
    int end = track->pendingSize;
    for (int last = end; last > 0;) {
        int first = last;
        while (first > 0 && repeatsTime(track, first - 1)) --first;
        if (first < last) {
            // The run from first to last goes, so the elements from last on move down by its
            // length. With the tags 1 1 1 2 this is one call with from 3, delta -2 and end 4,
            // which leaves 2 frames.
            tavoTrack_shiftExtra(track, last, first - last, end);
            end -= last - first;
        }
        last = first - 1;
    }
}

}

void tavoTrack_linearizeRing(TavoTrack* track)
{
    int32_t head = track->ringHead.load();
    const int64_t frames = tavoTrack_storageFrames(track);
    if (head < 1 || frames < 1) return;
    eachArray(track, [=](auto* items, int64_t perFrame) {
        // Brings the oldest frame to place 0. All storage frames turn, including the tail, so the
        // order around the ring stays as it was.
        std::rotate(items, items + head * perFrame, items + frames * perFrame);
    });
    // Resets the head only if it still has the value that the rotation was based on.
    track->ringHead.compare_exchange_strong(head, 0);
}

void tavoTrack_unwrapRing(TavoTrack* track)
{
    // Afterwards the number of a frame is also its place in storage. Edits that pass frame numbers
    // to the Raw functions rely on this and must call it before they move anything.
    tavoTrack_linearizeRing(track);
    track->ringOffset = 0.0;
}

int tavoTrack_getRingTail(const TavoTrack* track)
{
    return track->ringTail;
}

int tavoTrack_getRingHead(const TavoTrack* track)
{
    return track->ringHead;
}

double tavoTrack_getRingOffset(const TavoTrack* track)
{
    return track->ringOffset;
}

int tavoTrack_wrapIndex(const TavoTrack* track, int i)
{
    // Negative numbers count from the end: with 10 frames, -3 is 7, while -11 and 10 give -1.
    if (i < 0) i += track->size;
    return i >= 0 && i < track->size ? i : -1;
}

int tavoTrack_clampIndex(const TavoTrack* track, int i)
{
    // Without frames the upper bound would be -1, below the lower one, which std::clamp doesn't
    // allow. Otherwise, with 10 frames, -3 gives 7, -20 gives 0 and 12 gives 9.
    if (track->size < 1) return -1;
    return std::clamp(i < 0 ? i + track->size : i, 0, track->size - 1);
}

void tavoTrack_setElement(TavoTrack* track, int frame, int row, int col, float value)
{
    if (track->data) tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col] = value;
    tavoTrack_setChangedFlags(track, TavoTrackDataChanged);
}

float tavoTrack_getElement(const TavoTrack* track, int frame, int row, int col)
{
    if (!track->data || (track->ringTail < 1 && frame >= track->size)) return 0.f;
    return tavoTrack_frameValues(track, frame)[int64_t(row) * track->cols + col];
}

void tavoTrack_growVarRows(TavoTrack* track, int frame, int rows, bool zero)
{
    if (!track->varRows) return;
    int32_t& used = track->varRows[tavoTrack_ringIndex(track, frame)];
    rows = std::min(rows, track->rows);
    // The row count only grows here; a smaller number leaves the frame as it is.
    if (rows <= used) return;
    if (zero) {
        float* values = tavoTrack_frameValues(track, frame);
        // Since used refers to the stored count, the fill must come before it is raised, or the
        // range would be empty. Going from 2 to 5 rows of 3 columns clears the values 6 to 14.
        std::fill(values + int64_t(used) * track->cols, values + int64_t(rows) * track->cols, 0.f);
    }
    used = rows;
}

int tavoTrack_enableVarRows(TavoTrack* track)
{
    if (track->varRows) return 1;
    // Covers the tail of the ring too. At least one item is asked for, since calloc may answer
    // null for zero bytes, which would look like a lack of memory.
    const int64_t frames = std::max<int64_t>(tavoTrack_storageFrames(track), 1);
    track->varRows = static_cast<int32_t*>(std::calloc(size_t(frames), sizeof(int32_t)));
    if (!track->varRows) return 0;
    // Frames that exist already count as full, so that turning this on doesn't hide any of their
    // values.
    std::fill_n(track->varRows, frames, track->rows);
    return 1;
}

int tavoTrack_setSize(TavoTrack* track, int n)
{
    const int before = track->pendingSize;
    n = std::clamp(n, 0, track->capacity);
    tavoTrack_unwrapRing(track);
    // Here from and end are both the old size, so no element has to move: growing opens empty ones
    // behind it, and shrinking empties those from n on.
    tavoTrack_shiftExtra(track, before, n - before, before);
    publishSize(track, n);
    if (n > before) tavoTrack_noteChange(track, TavoTrackFramesAppended, before, n - before);
    // New frames keep the tags found in storage, but none may lie before its predecessor. If the
    // last old tag is 20 and storage goes on with 0 and 35, they become 20 and 35. Frame 0 has no
    // predecessor, so the loop starts at 1 or later.
    if (double* tags = track->timeTags)
        for (int i = std::max(before, 1); i < n; ++i) tags[i] = std::max(tags[i], tags[i - 1]);
    if (n < before) {
        tavoTrack_noteChange(track, TavoTrackFramesRemoved, n, before - n);
        tavoTrack_rebuildLabelIndex(track);
    }
    return n;
}

int tavoTrack_appendFrames(TavoTrack* track, int n)
{
    const int at = track->pendingSize;
    n = std::min(n, track->capacity - at);
    if (n < 1) return 0;
    tavoTrack_insertFramesRaw(track, at, n, at, 0.0);
    tavoTrack_noteChange(track, TavoTrackFramesAppended, at, n);
    track->pendingSize += n;
    return n;
}

int tavoTrack_insertFrames(TavoTrack* track, int at, int n, double timeShift)
{
    const int end = track->pendingSize;
    n = std::min(n, track->capacity - end);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    // A position outside the frames means the end. No frame follows there, so the time shift has
    // nothing to act on.
    if (at < 0 || at >= end) return tavoTrack_appendFrames(track, n);
    tavoTrack_insertFramesRaw(track, at, n, end, timeShift);
    tavoTrack_noteChange(track, TavoTrackFramesInserted, at, n);
    publishSize(track, end + n);
    tavoTrack_rebuildLabelIndex(track);
    return n;
}

int tavoTrack_removeFrames(TavoTrack* track, int at, int n, double timeShift)
{
    const int end = track->pendingSize;
    if (at < 0) {
        // The part of the range before frame 0 is cut off: 5 frames at -2 become 3 frames at 0.
        // The sum is made in 64 bits, since two large negative numbers would overflow an int.
        n = int(std::max<int64_t>(int64_t(n) + at, 0));
        at = 0;
    }
    at = std::min(at, end);
    n = std::min(n, end - at);
    if (n < 1) return 0;
    tavoTrack_unwrapRing(track);
    tavoTrack_removeFramesRaw(track, at, n, end, timeShift);
    tavoTrack_noteChange(track, TavoTrackFramesRemoved, at, n);
    publishSize(track, end - n);
    tavoTrack_rebuildLabelIndex(track);
    return n;
}

int tavoTrack_removeRepeatedTimes(TavoTrack* track)
{
    const int end = track->pendingSize;
    if (!track->timeTags || end < 2) return 0;
    tavoTrack_unwrapRing(track);
    const bool typeClosesElements = tavoType_getCallbacks(track->extraType) != nullptr;
    // Must come before the frames move, because it finds the repeated ones by their tags, which
    // the loop below overwrites.
    if (typeClosesElements) closeRepeatedElements(track);

    // The frames that stay move down in blocks. A block never covers the last tag of its own old place, which
    // the next frame is compared with.
    int kept = nextWhere(track, 0, true);
    if (kept == end) return 0;
    for (int first = kept; (first = nextWhere(track, first, false)) < end;) {
        const int last = nextWhere(track, first, true);
        // With the tags 1 1 2 2 3, kept starts at 1. The 2 in frame 2 moves to 1 and the 3 in
        // frame 4 to 2, which leaves 1 2 3 and a result of 2 removed frames.
        eachArray(track, [&](auto* items, int64_t perFrame) {
            if (typeClosesElements && static_cast<void*>(items) == track->extra) return;
            moveItems(items, kept * perFrame, first * perFrame, (last - first) * perFrame);
        });
        kept += last - first;
        first = last;
    }
    clearValues(track, kept, end - kept);
    std::fill(track->timeTags + kept, track->timeTags + end, inheritedTag(track, kept));
    if (!typeClosesElements && track->extra)
        std::fill(tavoTrack_frameExtra(track, kept), tavoTrack_frameExtra(track, end), nullptr);
    publishSize(track, kept);
    tavoTrack_noteChange(track, TavoTrackFramesRemoved | TavoTrackDataChanged, 0, 0);
    tavoTrack_rebuildLabelIndex(track);
    return end - kept;
}

int tavoTrack_clear(TavoTrack* track)
{
    const int end = track->pendingSize;
    // Only the elements are emptied. Values, row counts and tags stay in storage, and
    // tavoTrack_appendFrames clears the places it opens later.
    tavoTrack_shiftExtra(track, end, -end, end);
    tavoTrack_noteChange(track, TavoTrackCleared, 0, end);
    publishSize(track, 0);
    track->ringHead = 0;
    track->ringOffset = 0.0;
    tavoTrack_rebuildLabelIndex(track);
    return 0;
}

void tavoTrack_writeFrames(TavoTrack* track, const double* timeTags, const float* values, int stride, int n,
                           bool accumulate)
{
    if (n < 1) return;
    const int at = track->pendingSize;
    // With a capacity of 100 and 98 frames, 5 new ones are split: 2 are appended and 3 go to the
    // ring. Without a ring tail those 3 are dropped.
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

int tavoTrack_moveFrames(TavoTrack* track, int to, int from, int n, double timeShift)
{
    const int end = track->pendingSize;
    // Both the old and the new range have to end within the frames: moving 5 frames from 2 to 7 in
    // a track of 10 is cut to 3.
    n = std::min(n, end - std::max(to, from));
    if (n < 1 || to < 0 || from < 0) return n;
    tavoTrack_unwrapRing(track);
    tavoTrack_moveFramesRaw(track, to, from, n, end, timeShift);
    return n;
}

void tavoTrack_blankFrames(TavoTrack* track, int at, int n)
{
    // Here `at` is a place in storage and not the number of a frame, so the tail of a ring can be
    // blanked too.
    const int64_t frames = tavoTrack_storageFrames(track);
    if (at < 0 || at >= frames || n < 1) return;
    n = int(std::min<int64_t>(n, frames - at));
    clearValues(track, at, n);
    if (track->timeTags) std::fill_n(track->timeTags + at, n, inheritedTag(track, at));
    clearExtra(track, at, n);
}

// The ring must be unwrapped and end + n must fit into storage, as nothing is checked here.
// Inserting 2 frames at 1 into the tags 10 20 30 with a shift of 5 gives 10 10 10 25 35.
void tavoTrack_insertFramesRaw(TavoTrack* track, int at, int n, int end, double timeShift)
{
    moveValues(track, int64_t(at) + n, at, end - at);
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
    // The shift starts at the first element that stays behind the gap, not at the first one
    // removed: taking 2 frames at 3 passes from 5 and delta -2.
    tavoTrack_shiftExtra(track, at + n, -n, end);
}

void tavoTrack_moveFramesRaw(TavoTrack* track, int to, int from, int n, int end, double timeShift)
{
    // What the frames leave behind: the part of their old place that the new one doesn't cover.
    const int left = to > from ? from : std::max(to + n, from);
    // Moving 4 frames from 3 to 5 leaves 3 and 4 behind; moving them from 3 to 1 leaves 5 and 6.
    const int leftEnd = to > from ? std::min(from + n, to) : from + n;

    moveValues(track, to, from, n);
    clearValues(track, left, leftEnd - left);
    if (double* tags = track->timeTags) {
        moveTags(track, to, from, n, timeShift);
        if (timeShift != 0.0) {
            const double lowest = to > 0 ? tags[to - 1] : std::numeric_limits<double>::lowest();
            const double highest = to + n < end ? tags[to + n] : std::numeric_limits<double>::max();
            // Shifted tags may not pass their new neighbours: between 100 and 200, a 90 becomes
            // 100 and a 250 becomes 200. Unlike std::clamp, this form is also defined if lowest is
            // above highest, and lowest wins then.
            std::for_each_n(tags + to, n, [=](double& t) { t = std::max(lowest, std::min(t, highest)); });
            std::fill(tags + left, tags + leftEnd, inheritedTag(track, from));
        }
    }
    if (!track->extra) return;
    const int64_t perFrame = track->extraPerFrame;
    const TavoExtraTypeCallbacks* type = tavoType_getCallbacks(track->extraType);
    if (type && type->moveElements) {
        type->moveElements(track->extraUserData, track->extra, int(to * perFrame), int(from * perFrame),
                           int(n * perFrame));
        return;
    }
    moveItems(track->extra, to * perFrame, from * perFrame, n * perFrame);
    std::fill(track->extra + left * perFrame, track->extra + leftEnd * perFrame, nullptr);
}

// Positions come in frames and are turned into elements here. The first that moves is `from`; a
// positive delta opens a gap there and a negative one closes the gap before it. Only the plain
// shift uses `end`.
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
    // The move has to come before the fill, which overwrites places just left. From a b c, a shift
    // from 1 by 1 gives a, null, b, c, and one by -1 gives b, c, null. Growing needs delta free
    // places behind end.
    moveItems(elements, from + delta, from, end - from);
    if (delta > 0)
        std::fill(elements + from, elements + from + delta, nullptr);
    else
        std::fill(elements + end + delta, elements + end, nullptr);
}

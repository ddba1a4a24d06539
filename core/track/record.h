// The track record: one time series of frames.
//
// A frame is a small matrix of floats, on some tracks with a row count, a time tag and extra elements. Each
// of these has an array of its own, with one place for each frame of storage. A ring track has more storage
// than the frames that it can show: the surplus is its tail. Which arrays exist and how long they are never
// changes in a record's life: a track with another layout is a new record.
//
// Appended frames count in `pendingSize` at once, but in `size`, which readers use, only after the commit
// (listeners.h). The container lock guards a track, except its reference count, its ring head and the members
// that have a lock of their own.
#pragma once

#include "core/support/hash.h"
#include "core/support/lock.h"

#include <algorithm>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

struct TavoContainer;
struct TavoTrackListener;

/** What a commit tells the listeners of a track. */
enum TavoTrackChangedFlags : uint32_t
{
    TavoTrackDataChanged = 1,
    TavoTrackFramesAppended = 2,
    TavoTrackFramesInserted = 4,
    TavoTrackFramesRemoved = 8,
    TavoTrackInfoChanged = 16,
    TavoTrackTimingChanged = 32,
    TavoTrackRingAdvanced = 64,
    TavoTrackOutputSwapped = 128, // raised by the processing host only
    TavoTrackCleared = 256,
    TavoTrackRecordingRestarted = 512, // raised by the recorders only
    TavoTrackTrimmed = 1024,           // raised by the ring master of a box only, beside "frames removed"
    TavoTrackTimeShifted = 2048,       // time was taken out or put in, also where no frame has moved
};

/** A new time has taken the frame with the index `from` to the index `to`; those between have made room. */
struct TavoTrackMove
{
    int32_t from, to;
};

/** An edit has taken `closed` ms out at a time, and put `opened` ms in there. Frames, a track's own end and a
    running recording all move by this formula, so they stay together. */
struct TavoTimeShift
{
    double at, closed, opened;

    /** Where a time is after the edit. */
    double move(double time) const { return time < at ? time : std::max(time - closed, at) + opened; }
};

/** The built-in types of extra elements. Registered types (extraTypes.h) have higher numbers. */
enum : int32_t
{
    TavoExtraNone = 0,
    TavoExtraLabel = 1
};

/** The index of a track's labels (labelIndex.h). Its table takes no memory before its first entry. */
struct TavoLabelIndex
{
    bool isOn = false;
    uint32_t commits = 0; // the track's count of commits when the table was made
    TavoHashTable frames;
    TavoRwLock lock;
};

struct TavoTrack
{
    // Other externals read these fields straight from memory. Never change their order, widths or offsets.
    int32_t rows = 0; // 0 on a track without matrix data, like `cols`
    int32_t cols = 0;
    float* data = nullptr;      // frame after frame, row after row
    int32_t* varRows = nullptr; // the rows in use of each frame; NULL when all frames use all rows
    int32_t extraType = TavoExtraNone;
    void** extra = nullptr; // `extraPerFrame` a frame: labels (t_symbol*) or registered elements
    int32_t extraPerFrame = 0;
    double* timeTags = nullptr;   // ms
    double sampleRate = 1000.0;   // Hz
    double samplePeriod = 1.0;    // ms, always 1000 / sampleRate
    double offsetOrEndTime = 0.0; // ms: the time of frame 0, or with time tags an explicit end (0: none)
    int32_t capacity = 0;
    int32_t size = 0;      // frames that readers see
    int32_t ringTail = -1; // storage frames beyond the capacity; below 1 the track is no ring

    std::atomic<int32_t> ringHead{0};  // the storage index of the oldest frame of a wrapped ring
    std::atomic<int64_t> ringCount{0}; // twice the frames that have left a ring; odd while the head moves
    double ringOffset = 0.0;           // ms by which a wrapped ring has moved on
    int32_t ringFlag = 0;              // made as a ring; decides nothing here
    int32_t requestedRows = 0;         // as asked for, also without matrix data
    int32_t requestedCols = 0;
    int32_t requestedCapacity = 0;   // as asked for, also without any storage
    std::atomic<int32_t> leftOut{0}; // frames that a full track had no room for (room.h)

    TavoHashTable info;
    mutable TavoRwLock infoLock;

    /** Frames were removed, or the track is a piece of another one. An empty track whose info list names a
        sound file waits for that file's frames only while this is false. */
    bool detachedFromFile = false;

    void* extraUserData = nullptr; // made and freed by the extra type

    TavoTrackListener* listeners = nullptr;
    mutable TavoRwLock listenerLock;
    int32_t silent = 0;

    // What changed since the last commit of a track that is in a container and not silent.
    uint32_t changedFlags = 0;
    int32_t pendingSize = 0; // frames written
    int32_t changedFrom = 0;
    int32_t changedCount = 0;
    t_symbol* changedInfoKey = nullptr;
    int32_t shifts = 0;     // how many insertions, removals and moves: each gives frames new indices
    int32_t shiftFrom = 0;  // the latest insertion or removal, which the range above may not tell any more
    int32_t shiftCount = 0; // below 0 for removed frames, 0 when they stood at several places
    std::vector<TavoTrackMove> moves;
    std::vector<TavoTimeShift> timeShifts;
    std::atomic<uint32_t> commits{0}; // how many there were: tells whether a copy is still up to date

    std::atomic<int32_t> refCount{0};

    // The gate (gate.h): the number of guards inside, or below 0 while `recorder` is the thread that records.
    mutable std::atomic<int32_t> gate{0};
    std::atomic<pthread_t> recorder{};

    // The container slot that holds the track; the container sets these.
    TavoContainer* owner = nullptr;
    int32_t bufferIndex = -1;
    int32_t trackIndex = -1;
    int64_t arrival = 0; // the container's count of arrivals when the track came into it

    mutable TavoLabelIndex labelIndex;

    // Notes of other code about the track's slot: when another track replaces this one, the entries move to
    // it. The table takes no memory before its first entry.
    TavoHashTable auxTable;
    mutable TavoRwLock auxTableLock;
};

static_assert(offsetof(TavoTrack, rows) == 0);
static_assert(offsetof(TavoTrack, cols) == 4);
static_assert(offsetof(TavoTrack, data) == 8);
static_assert(offsetof(TavoTrack, varRows) == 16);
static_assert(offsetof(TavoTrack, extraType) == 24);
static_assert(offsetof(TavoTrack, extra) == 32);
static_assert(offsetof(TavoTrack, extraPerFrame) == 40);
static_assert(offsetof(TavoTrack, timeTags) == 48);
static_assert(offsetof(TavoTrack, sampleRate) == 56);
static_assert(offsetof(TavoTrack, samplePeriod) == 64);
static_assert(offsetof(TavoTrack, offsetOrEndTime) == 72);
static_assert(offsetof(TavoTrack, capacity) == 80);
static_assert(offsetof(TavoTrack, size) == 84);
static_assert(offsetof(TavoTrack, ringTail) == 88);
static_assert(offsetof(TavoTrack, ringHead) == 92);
static_assert(std::atomic<int32_t>::is_always_lock_free);

/** Makes a track with reference count 0, or NULL when out of memory. A capacity below 1 becomes 256. */
TavoTrack* tavoTrack_new(int capacity, int rows, int cols, int extraType, bool hasTimeTags, bool hasVarRows);
TavoTrack* tavoTrack_newRing(int capacity, int ringTail, int rows, int cols, int extraType, bool hasTimeTags,
                             bool hasVarRows);

void tavoTrack_retain(TavoTrack* track);

/** Gives a reference back. The last one frees the track. */
void tavoTrack_release(TavoTrack* track);

/** Frees a track whatever its reference count is. */
void tavoTrack_free(TavoTrack* track);

/** Whether two tracks can stand at the same track index in different buffers. Their numbers of rows, sizes
    and timing may differ, everything else must agree. */
bool tavoTrack_isCompatible(const TavoTrack* a, const TavoTrack* b);

/** A track without storage, for tavoTrack_setUp. NULL when out of memory. */
TavoTrack* tavoTrack_alloc();

/**
    Makes the storage of an empty track. The extra type argument holds the type in its low 16 bits and the
    elements a frame above them (0: one). Answers the number of storage frames, or -1 with nothing made.
*/
int tavoTrack_setUp(TavoTrack* track, int capacity, int ringTail, int rows, int cols, int extraType,
                    bool hasTimeTags, bool hasVarRows);
void tavoTrack_freeStorage(TavoTrack* track);

/** Takes a reference to a track, and gives it back at its end. */
class TavoTrackHold
{
public:
    explicit TavoTrackHold(TavoTrack* held) : track(held) { tavoTrack_retain(track); }
    ~TavoTrackHold() { tavoTrack_release(track); }
    TavoTrackHold(const TavoTrackHold&) = delete;
    TavoTrackHold& operator=(const TavoTrackHold&) = delete;

private:
    TavoTrack* track;
};

struct TavoReleaseTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_release(track); }
};
/** Owns a reference that was taken already, and releases it. May be null. */
using TavoOwnedTrack = std::unique_ptr<TavoTrack, TavoReleaseTrack>;

// Sizes of the arrays, in 64 bits so that products of them don't overflow.

inline int64_t tavoTrack_storageFrames(const TavoTrack* track)
{
    return int64_t(track->capacity) + (track->ringTail > 0 ? track->ringTail : 0);
}

/** Floats a frame. */
inline int64_t tavoTrack_frameSize(const TavoTrack* track)
{
    return int64_t(track->rows) * track->cols;
}

// How views reach their data: a table of functions, and the two handles that every function takes first.
//
// The editors know no track, container or buffer~. The box gives each view a table for its kind, which begins
// with the members here and goes on with those of the kind (waveInterface.h and its neighbours). What all
// keep:
//
// - Frames are counted from the oldest, also in a ring that has wrapped. Buffers count from 0.
// - An index that doesn't exist reads as nothing and writes nothing. Inserting answers whether it worked.
// - A member that edits takes the write lock and commits by itself. Many edits under one `DataEdit` commit
//   once.
// - A member that reads takes the read lock itself. Hold a `DataRead` or a `FrameAccess` to read several things
//   of one state. Rendering holds the read lock. These guards nest in any order.
// - Never call the editor listener while holding a guard: the patch may answer by changing the container.
#pragma once

#include "editors/framework/interfaces/frameData.h"

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

/** What a view shows. Only the view's table knows what the handles point to. */
struct WexaData
{
    void* track = nullptr;     // a track, a buffer~ or a whole container
    void* container = nullptr; // what holds it; may be null

    /** Another track in the same container. */
    WexaData with(void* otherTrack) const { return {otherTrack, container}; }
    bool operator==(const WexaData&) const = default;
};

/** Follows the changes of some data, for code that caches what it computes. It keeps the track alive. */
class ChangeWatch
{
public:
    virtual ~ChangeWatch() = default;
    /**
        The frames that are new or may differ since the last call; all frames at the first call, and an empty
        range when none are left. `nullopt` when nothing has changed. Frames that only got another index
        because a ring moved on don't count.
    */
    virtual std::optional<FrameRange> take(const FrameData& now) = 0;
};

/** Follows one frame, or one row of a table, while the user holds it. It keeps a track alive. */
class ElementGrip
{
public:
    virtual ~ElementGrip() = default;
    /** Whether the element still has the index at which it was taken hold of. */
    virtual bool isInPlace() const = 0;
};

/** Where frames at a steady rate lie in time: frame i at i * period + offset, in ms. */
struct SampleTiming
{
    double period = 1;
    double offset = 0;
};

/** Whether frames are followed to the places that new times have given them. */
enum class FollowMoves
{
    yes,
    no // for a patch, which names frames by their indices and gives them new times itself
};

/** Follows the frames that are selected to their new indices as others come and go. The track outlives it. */
class FrameFollower
{
public:
    virtual ~FrameFollower() = default;
    /**
        Replaces the indices that frames had at the last call by those that they have now. A frame that is gone,
        or can't be found again, is left out. Frames that the last call hasn't answered were selected since, so they
        aren't taken along by moves. False if nothing has moved since.
    */
    virtual bool follow(std::vector<int>& frames, FollowMoves moves = FollowMoves::yes) = 0;
    /** Replaces places between samples by those where they are now. Place n lies in front of frame n, and
        moves on when frames are inserted there. A place among removed frames becomes the place where these
        stood. Places below 0 stay. */
    virtual void followPlaces(std::span<double> places) = 0;
    /** Whether the other track was made to replace the followed one, as a larger copy or a new result is. */
    virtual bool goesOnIn(const void* otherTrack) const = 0;
};

struct WexaGuiInterface;

/** One way to show some data. */
struct InterfaceChoice
{
    const char* name; // "buffer_wave"
    const char* kind; // "wave"
};

/** A part of some data that a view of another kind can show: a channel, a curve, the matrix in a cell. */
struct InnerData
{
    WexaData data;
    const WexaGuiInterface* table = nullptr; // null: there is no such part
    std::string name;
};

/** The head of every table. No member of it is null. */
struct WexaGuiInterface
{
    const char* name = "";
    const char* kind = ""; // says which extension the table is, and which view shows it
    /** The attribute text that a new view starts from. */
    const char* defaultAttributes = "";

    // Locks and references; the guards below pair them.
    void (*lock)(WexaData, bool forWriting) = nullptr;
    /** The read lock, unless that would mean waiting. */
    bool (*tryLock)(WexaData) = nullptr;
    void (*unlock)(WexaData) = nullptr;
    void (*retain)(WexaData) = nullptr;
    void (*release)(WexaData) = nullptr;
    /** A number that tells a track from a later one, which may get the same address. It changes when the
        track gets another layout. Data other than tracks answer their address. */
    int64_t (*identify)(WexaData) = nullptr;

    // Frames. A buffer~ keeps its samples locked from the first of these two calls to the second.
    FrameData (*getSampleData)(WexaData) = nullptr;
    void (*releaseSampleData)(WexaData, const FrameData&) = nullptr;
    std::unique_ptr<ChangeWatch> (*watchChanges)(WexaData) = nullptr;
    /** The result is null where elements never move. */
    std::unique_ptr<ElementGrip> (*holdElement)(WexaData, int index) = nullptr;
    /** Null where the elements aren't the frames of a track. */
    std::unique_ptr<FrameFollower> (*followFrames)(WexaData) = nullptr;
    bool (*isTimeTagged)(WexaData) = nullptr;
    SampleTiming (*getSampleTiming)(WexaData) = nullptr;
    double (*getRingTimeOffset)(WexaData) = nullptr; // ms by which a wrapped ring has moved on
    /** For saved rings that go on at their old time. With time tags, it holds until a frame drops out. */
    void (*setRingTimeOffset)(WexaData, double) = nullptr;

    // The neighbours of the data in its container. Handles are null and indices -1 where there is none.
    int (*getNumBuffers)(WexaData) = nullptr;
    int (*getBufferIndex)(WexaData) = nullptr;
    TrackSlot (*getTrackIndex)(WexaData) = nullptr;
    void* (*getTrackOfBuffer)(WexaData, int buffer) = nullptr;
    void* (*getTrackAt)(WexaData, TrackSlot, int buffer) = nullptr;
    double (*getProgress)(WexaData, TrackSlot, int buffer) = nullptr;

    // Other tables.
    /** The ways in which this data can be shown, in the order of a menu. */
    std::vector<InterfaceChoice> (*getInterfaces)(WexaData) = nullptr;
    /**
        For each track slot, the name of the interface that thumbnails use. It is a table of cells only where
        that is the track's default.
    */
    std::vector<const char*> (*getTrackDrawingInterfaces)(WexaData) = nullptr;
    const WexaGuiInterface* (*getInterface)(const char* name) = nullptr;
};

/** Keeps data alive and locked as long as it lives. */
template <bool forWriting>
class DataGuard
{
public:
    DataGuard(const WexaGuiInterface& table, WexaData data) : table(table), data(data)
    {
        table.retain(data);
        table.lock(data, forWriting);
    }
    ~DataGuard()
    {
        table.unlock(data);
        table.release(data);
    }
    DataGuard(const DataGuard&) = delete;
    DataGuard& operator=(const DataGuard&) = delete;

protected:
    const WexaGuiInterface& table;
    const WexaData data;
};

using DataRead = DataGuard<false>;
/**
    Locks the data for editing. When the guard is destroyed, all edits made meanwhile reach the track's
    listeners as one change.
*/
using DataEdit = DataGuard<true>;

/** The frames of some data, readable and locked while this lives. After inserting frames, make a new one. */
class FrameAccess : private DataRead, public FrameData
{
public:
    FrameAccess(const WexaGuiInterface& table, WexaData data)
        : DataRead(table, data), FrameData(table.getSampleData(data))
    {}
    ~FrameAccess() { table.releaseSampleData(data, *this); }
};

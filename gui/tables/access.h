// Guards with which the functions of tables read and edit a track or a buffer~: they lock it and give access
// to its frames.
//
// A function that reads many frames makes a `TrackRead` or `BufferRead`. One that changes something makes a
// `TrackEdit` or `BufferEdit`, and tells it what has changed. The guards for tracks and for buffer~ objects
// have the same members, so that one template serves both.
//
// A thread may lock a container several times in any order, as long as it does so through these functions.
// Edits of a track are committed when the thread's last write lock is released, so the listeners hear of all
// edits under one lock as a single change.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"
#include "editors/framework/interfaces/guiInterface.h"

#include <max/buffers.h>

struct MaxTavo;

inline TavoTrack* trackOf(WexaData data)
{
    return static_cast<TavoTrack*>(data.track);
}

inline TavoContainer* containerOf(WexaData data)
{
    return static_cast<TavoContainer*>(data.container);
}

inline t_buffer_obj* bufferOf(WexaData data)
{
    return static_cast<t_buffer_obj*>(data.track);
}

// The container may be null.
void itavo_lockContainer(TavoContainer* container, bool forWriting);
bool itavo_tryLockContainer(TavoContainer* container);
void itavo_unlockContainer(TavoContainer* container);

class ContainerLock
{
public:
    explicit ContainerLock(TavoContainer* container, bool forWriting = false) : locked(container)
    {
        itavo_lockContainer(locked, forWriting);
    }
    ~ContainerLock() { itavo_unlockContainer(locked); }
    ContainerLock(const ContainerLock&) = delete;
    ContainerLock& operator=(const ContainerLock&) = delete;

private:
    TavoContainer* const locked;
};

// Tracks

/** The frames of a track, or no frames for null. The caller must hold the container's lock. */
FrameData itavo_framesOfTrack(const TavoTrack* track);
/** The column with this name in the track's slot, or -1. */
int itavo_findColumn(const TavoTrack* track, const char* name);
/** The name of a column; if it has none, the given word and the column's number. */
std::string itavo_getColumnName(const TavoTrack* track, int column, const char* word);

class TrackRead : private ContainerLock, public FrameData
{
public:
    explicit TrackRead(WexaData data)
        : ContainerLock(containerOf(data)), FrameData(itavo_framesOfTrack(trackOf(data)))
    {}
};

class TrackEdit : private ContainerLock, public FrameData
{
public:
    explicit TrackEdit(WexaData data);

    /** The frame and the element must exist. */
    float& at(int frame, int element) { return track->data[int64_t(place(frame)) * stride() + element]; }
    /** Values or times of these frames were overwritten. */
    void changed(FrameRange frames);
    /** To be called after a function of the core has changed the track and set its change flags. Updates the
        frames of this guard. */
    void changed();

    TavoTrack* const track;

private:
    TavoContainer* const container;
};

/** Inserts a frame of one row after all frames that aren't later. Returns its index, or no value if it can't
    be inserted. */
std::optional<int> itavo_insertTimedFrame(TrackEdit&, double time);

// buffer~ objects. A buffer~ that was freed or is empty has no frames.

FrameData itavo_lockSamples(t_buffer_obj* buffer);
void itavo_unlockSamples(t_buffer_obj* buffer, const FrameData& samples);
/** The frames that an edit has changed, while this thread notifies the listeners of the buffer~. Otherwise no
    value. */
std::optional<FrameRange> itavo_getEditedSamples(const t_buffer_obj* buffer);

class BufferRead : public FrameData
{
public:
    explicit BufferRead(WexaData data) : FrameData(itavo_lockSamples(bufferOf(data))), buffer(bufferOf(data))
    {}
    ~BufferRead() { itavo_unlockSamples(buffer, *this); }
    BufferRead(const BufferRead&) = delete;
    BufferRead& operator=(const BufferRead&) = delete;

private:
    t_buffer_obj* const buffer;
};

class BufferEdit : public FrameData
{
public:
    explicit BufferEdit(WexaData data) : FrameData(itavo_lockSamples(bufferOf(data))), buffer(bufferOf(data))
    {}
    /** Unlocks the samples, and then marks the buffer~ as modified. */
    ~BufferEdit();
    BufferEdit(const BufferEdit&) = delete;
    BufferEdit& operator=(const BufferEdit&) = delete;

    float& at(int frame, int element) { return const_cast<float*>(this->frame(frame))[element]; }
    void changed(FrameRange frames) { edited = edited.joined(frames); }

private:
    t_buffer_obj* const buffer;
    FrameRange edited;
};

// Changes of a container's shape, names and buffer info

/** The data object that a container belongs to. */
MaxTavo* itavo_getData(TavoContainer* container);

/** Notifies the container's listeners later, from the main thread's queue. Of several notifications in a row
    for one container, only the last is sent. The container must belong to a `MaxTavo`. */
void itavo_postEditNotification(TavoContainer* container, int buffer, int trackIndex, int event);

// How the members of tables get at a track or a buffer~: guards that lock it and show its frames.
//
// A member that reads many frames opens a `…Read`, one that changes anything an `…Edit`, and tells it what it
// changed. The two kinds have the same members, so that one template serves tracks and buffer~ objects.
//
// A thread's locks on a container nest in any order, as long as all are taken through here. Edits of a track
// are committed when the outermost write lock goes: many under one lock reach the listeners as one.
#pragma once

#include "core/container/record.h"
#include "core/track/record.h"
#include "editors/framework/interfaces/guiInterface.h"

#include <max/buffers.h>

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

/** For who holds the lock. No track has no frames. */
FrameData itavo_framesOfTrack(const TavoTrack* track);
/** The column that has this name in the track's slot, or -1. */
int itavo_findColumn(const TavoTrack* track, const char* name);
/** The name of a column, or else the word and the column's number. */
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
    /** Follows a function of the core, which raises its own flags. The frames here are then up to date. */
    void changed();

    TavoTrack* const track;

private:
    TavoContainer* const container;
};

/** A frame of one row, behind all that are not later. Answers its index, or nothing when there is no room. */
std::optional<int> itavo_insertTimedFrame(TrackEdit&, double time);

// buffer~ objects. One that is gone or empty has no frames.

FrameData itavo_lockSamples(t_buffer_obj* buffer);
void itavo_unlockSamples(t_buffer_obj* buffer, const FrameData& samples);
/** While this thread tells of an edit of the buffer~: the frames that it changed. */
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

/**
    Tells the container's listeners later, from the main thread's queue. Of several posts in a row for one
    container only the last arrives. The container is that of a data object.
*/
void itavo_postEditNotification(TavoContainer* container, int buffer, int trackIndex, int event);

// Where an engine writes: a track of one buffer, which is made when it is missing, or a buffer~.
//
// Frames are written without the container's lock. What a buffer~ has to be told, it is told on the main thread.
#pragma once

#include "processing/engine/shape.h"

#include <atomic>

/** The track index that a box has made. It alone is reshaped, and removed with the box; any other track of the
    output's name is the user's. Guarded by the container's lock. */
class VuroOwnedTrack
{
public:
    /** The output track of a buffer, made or reshaped if need be; NULL without memory, and for a name that is
        predefined. The caller has the lock for writing. */
    TavoTrack* setupOutputTrack(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames);
    /** Where it stands now, or -1. */
    int findIn(const TavoContainer* container);

    /** The track index of which the container's listeners have to hear, or -1. */
    std::atomic<int> changed = -1;

private:
    TavoTrack* make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames, int ringTail);
    void remember(int buffer, TavoTrack* track);

    std::vector<TavoTrackRef>
        tracks; // by buffer. As long as one of them is in the container, the index is ours
};

/** The buffer~ of an index, for which a polybuffer~ is made to grow; NULL when there is none. Main thread. */
t_buffer_obj* vuroOutput_findBuffer(AudioBufferArrayRef* family, int index, const VuroOutputShape& shape);

class VuroProcOutput
{
public:
    // While the engine rests, under the box's lock.
    void bind(TavoTrack* track);
    void bind(const AudioBufferArrayRef* family, int index);

    bool isValid() const { return peekTrack() || buffers; }
    TavoTrack* peekTrack() const { return slot.peek(); }
    const void* target() const { return buffers ? boundBuffer : static_cast<const void*>(peekTrack()); }

    /** Before a run: gives a buffer~ its size, and answers whether that has wiped it. Main thread. */
    bool prepare(const VuroOutputShape& shape, int frames);
    /** Tells a buffer~ that it has changed, and after a run crops it to what was written. Main thread. */
    void settle();

    // For whoever runs the engine.

    /** Commits are made under this container's lock, or NULL under none. */
    void shareWith(const TavoContainer* container) { shared = container; }
    void clear();
    /** What doesn't fit is dropped. False when there is nowhere to write. */
    bool write(double time, const float* values, uint32_t size, uint32_t count);
    void finish();

    /** The number of the first frame that hasn't left the box's data outlet. */
    std::atomic<int64_t> framesOutput = 0;

private:
    bool writeBuffer(const float* values, uint32_t size, uint32_t count);
    void commit(TavoTrack* track, uint32_t flags);

    TavoTrackSlot slot;
    const TavoContainer* shared = nullptr;

    const AudioBufferArrayRef* buffers = nullptr;
    int bufferIndex = 0;
    const void* boundBuffer = nullptr; // only to be compared
    std::atomic<long> writePosition = 0;
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isFinished = false;
};

// Writes what an engine makes into its output: a track of one buffer, or a buffer~.
//
// Frames are written without holding the container's lock. Messages to a buffer~ are sent on the main thread.
#pragma once

#include "processing/engine/shape.h"

#include <atomic>
#include <utility>

bool vuroOutput_hasRoom(const TavoTrack* track, int64_t moreFrames);
/** Sets the time of the first frame, or with time tags that of the end. */
void vuroOutput_setTime(TavoTrack* track, double time);

/** The buffer~ with an index, or NULL. A polybuffer~ is extended if necessary. Main thread only. */
t_buffer_obj* vuroOutput_findBuffer(AudioBufferArrayRef* family, int index, const VuroOutputShape& shape);

class VuroProcOutput
{
public:
    // Only while the engine is paused, and with the box's lock held.
    /** Sets the output track. `result` is the shape of the frames that are written, and `wanted` the same
        with the user's attributes. The user's own track keeps its shape. */
    void bind(TavoTrack* track, const VuroOutputShape& result = {}, const VuroOutputShape& wanted = {},
              bool isUsers = false);
    void bind(const AudioBufferArrayRef* family, int index);

    bool isValid() const { return peekTrack() || buffers; }
    bool isUsers() const { return keepsLayout; }
    /** The size of a frame, as the box asks for it. Frames of the user's own track may be smaller. */
    int64_t getWantedSize() const { return wantedSize; }
    bool hasTimeTags() const { return peekTrack() && peekTrack()->timeTags; }
    TavoTrack* peekTrack() const { return handOver.peek(); }
    const void* target() const { return buffers ? boundBuffer : static_cast<const void*>(peekTrack()); }

    /** Prepares a buffer~ for a run. Returns true if it was resized, which clears it. Main thread only. */
    bool prepare(const VuroOutputShape& shape, int frames);
    /** Marks a buffer~ as changed, and after a run crops it to the written length. Main thread only. */
    void settle();

    // For the thread that runs the engine

    /** Commits are made while holding this container's lock, or, if it is NULL, without a lock. */
    void shareWith(const TavoContainer* container) { shared = container; }
    /** Empties the output for a new run, whose first frame will stand at `begin`. */
    void clear(double begin);
    /** Sets the end time of an output with time tags, if its last frame comes earlier. */
    void setEnd(double time);
    /** Whether there is room for this many frames after the present ones. */
    bool hasRoomFor(int64_t frames);
    /** Writes frames, the first at `time` and each of the others `period` ms after the one before it. Frames
        that don't fit are dropped. Returns false if there is no output to write to. */
    bool write(double time, const float* values, uint32_t size, uint32_t count, double period = 0);
    void finish();
    /** Silences former sound behind the result in a buffer~, which is cropped only at the end of a run. */
    void silenceRest();
    /** Notes frames that the patch has written in place of the box. */
    void noteWritten(int64_t frames) { ownEnd += frames; }
    /** Whether the track has more frames than were written, as after a paste. Any thread. */
    bool hasFurtherFrames() const;
    /** Whether a track that isn't the box's doesn't fit what was written since it was cleared: it had no
        room for everything, or the frames of the result have become smaller. Returns true only once. */
    bool takeCut() { return std::exchange(isCut, false); }

    /** The number of the first frame that wasn't yet sent out of the box's data outlet. */
    std::atomic<int64_t> framesOutput = 0;

private:
    /** Frames in which each row of the result begins a row of the track. */
    std::pair<const float*, uint32_t> placeRows(const TavoTrack* track, const float* values, uint32_t size,
                                                uint32_t count);
    bool writeBuffer(const float* values, uint32_t size, uint32_t count);
    void commit(TavoTrack* track, uint32_t flags);

    TavoTrackHandOver handOver;
    bool keepsLayout = false; // the track isn't the box's, and keeps its layout
    int64_t wantedSize = 0;
    int wantedCols = 0;
    bool hasFitted = false; // the result's frames had the size of the track's, perhaps with earlier settings
    // The columns of the result, if its rows have to be placed one by one: the track has another number of
    // columns. 0: frames are written as they are.
    int placedCols = 0;
    std::vector<float> placed;
    bool losesTimes = false;
    bool isCut = false;
    int64_t written = 0; // frames since the track was cleared, also those that were dropped
    // The number that the track's next frame has if nobody else adds or removes frames.
    std::atomic<int64_t> ownEnd = 0;
    const TavoContainer* shared = nullptr;

    const AudioBufferArrayRef* buffers = nullptr;
    int bufferIndex = 0;
    const void* boundBuffer = nullptr; // only compared, never used
    std::atomic<long> writePosition = 0;
    long oldSoundEnd = 0; // the buffer~ may hold former sound up to this frame
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isFinished = false;
};

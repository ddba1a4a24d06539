// Where an engine writes: a track of one buffer, which is made when it is missing, or a buffer~.
//
// Frames are written without the container's lock. What a buffer~ has to be told, it is told on the main thread.
#pragma once

#include "processing/engine/shape.h"

#include <atomic>
#include <map>
#include <utility>

bool vuroOutput_hasRoom(const TavoTrack* track, int64_t moreFrames);

/** When an output track gets the shape, the rate and the offset of what is written into it. */
enum class VuroShaping
{
    IfEmpty, // at a set-up: frames stay as they are until a run replaces them
    Always   // for a run
};

/** The track index that a box has made, and which of its tracks are the box's. They alone are reshaped, and go
    with the box; any other track of the output's name is the user's, also one that has come into a buffer since.
    Guarded by the container's lock. */
class VuroOwnedTrack
{
public:
    /** The output track of a buffer, made or reshaped if need be; NULL without memory, and for a name that is
        predefined. `isShaped` tells whether nothing of that was left for the run. The caller has the lock for
        writing. */
    TavoTrack* setupOutputTrack(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames,
                                VuroShaping shaping, bool* isShaped);
    bool owns(const TavoTrack* track) const
    {
        const auto found = tracks.find(track);
        return found != tracks.end() && found->second.isOwn;
    }
    /** Takes the box's tracks out of the container: with their index, or where the user has frames there, only
        their own. Answers whether there were any under this name. The caller has the lock for writing. */
    bool removeFrom(TavoContainer* container, t_symbol* name);

    /** The track index of which the container's listeners have to hear, or -1. */
    std::atomic<int> changed = -1;

private:
    TavoTrack* make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames, int ringTail);
    int findIn(const TavoContainer* container);

    struct Output
    {
        TavoTrackRef track;
        bool isOwn; // false: an empty track, which the user may still fill before a run does
    };
    std::map<const TavoTrack*, Output> tracks;
};

/** The buffer~ of an index, for which a polybuffer~ is made to grow; NULL when there is none. Main thread. */
t_buffer_obj* vuroOutput_findBuffer(AudioBufferArrayRef* family, int index, const VuroOutputShape& shape);

class VuroProcOutput
{
public:
    // While the engine rests, under the box's lock.
    /** `wanted`: the shape of the result, for a track that isn't the box's and keeps its own. */
    void bind(TavoTrack* track, const VuroOutputShape* wanted = nullptr);
    void bind(const AudioBufferArrayRef* family, int index);

    bool isValid() const { return peekTrack() || buffers; }
    bool isUsers() const { return keepsLayout; }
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
    /** Whether so many frames fit behind those that are there. */
    bool hasRoomFor(int64_t frames);
    /** What doesn't fit is dropped. False when there is nowhere to write. */
    bool write(double time, const float* values, uint32_t size, uint32_t count);
    void finish();
    /** True once when a track that isn't the box's had no place for all that was written since it was cleared. */
    bool takeCut() { return std::exchange(isCut, false); }

    /** The number of the first frame that hasn't left the box's data outlet. */
    std::atomic<int64_t> framesOutput = 0;

private:
    bool writeBuffer(const float* values, uint32_t size, uint32_t count);
    void commit(TavoTrack* track, uint32_t flags);

    TavoTrackSlot slot;
    bool keepsLayout = false; // of the track
    bool losesTimes = false;
    bool isCut = false;
    int64_t written = 0; // frames since the track was cleared, also those that were dropped
    const TavoContainer* shared = nullptr;

    const AudioBufferArrayRef* buffers = nullptr;
    int bufferIndex = 0;
    const void* boundBuffer = nullptr; // only to be compared
    std::atomic<long> writePosition = 0;
    std::atomic<bool> isDirty = false;
    std::atomic<bool> isFinished = false;
};

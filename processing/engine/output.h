// The output of an engine: a track of one buffer, which is made if it doesn't exist, or a buffer~.
//
// Frames are written without holding the container's lock. Messages to a buffer~ are sent on the main thread.
#pragma once

#include "processing/engine/shape.h"

#include <atomic>
#include <map>
#include <utility>

bool vuroOutput_hasRoom(const TavoTrack* track, int64_t moreFrames);

/** When an output track gets the shape, rate and offset of the data that are written to it. */
enum class VuroShaping
{
    IfEmpty, // for a set-up: a track keeps its frames until a run replaces them
    Always   // for the beginning of a run
};

/** The output tracks that a box has made, one in each buffer. The box marks them with a note, which is copied
    together with a buffer. Only these tracks are reshaped, and removed together with the box. Any other track
    with the output's name belongs to the user, even if it was added later. Guarded by the container's
    lock. */
class VuroOwnedTrack
{
public:
    /** Returns the output track of a buffer, which is made or reshaped if necessary. NULL if memory runs out,
        or if the name is predefined. `isShaped` becomes false if reshaping is left to the beginning of the
        run. The caller must hold the container's lock for writing. */
    TavoTrack* setupOutputTrack(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames,
                                VuroShaping shaping, bool* isShaped);
    bool owns(const TavoTrack* track) const { return getNote(track) == Own; }
    /** Removes the box's tracks from the container. If the user has frames in other tracks of this index, the
        box's tracks are only cleared. Returns false if the box has no tracks with this name. The caller must
        hold the container's lock for writing. */
    bool removeFrom(TavoContainer* container, t_symbol* name);

    /** Notes the empty tracks that the container has made for new buffers. Without that, the box would take them
        for the user's once all other buffers are gone. The caller must hold the container's lock. */
    void noteNewBuffers(const TavoContainer* container, t_symbol* name);
    /** Leaves the box's tracks to another box that writes into them. The caller must hold the container's
        lock. */
    void passTo(VuroOwnedTrack& heir, const TavoContainer* container, t_symbol* name);

    /** The index of a new or changed track, of which the container's listeners have to be notified, or -1. */
    std::atomic<int> changed = -1;

private:
    TavoTrack* make(MaxTavo* data, int buffer, const VuroOutputShape& shape, int frames, int ringTail);
    /** What the box has noted about a track. */
    enum Note
    {
        None,
        Own,
        CameAlong // an empty track in another buffer, which the user may fill before a run does
    };

    Note getNote(const TavoTrack* track) const;
    void setNote(TavoTrack* track, Note note);
    bool hasMade(const TavoContainer* container, int index);
    bool keepsKind(const TavoContainer* container, const TavoTrack* track,
                   const VuroOutputShape& shape) const;
    bool hasNames(const TavoContainer* container, int index, const VuroOutputShape& shape) const;

    static inline int numBoxes = 0;
    const int box = ++numBoxes; // the key of the notes
    // The last index for which `hasMade` found no note, so that it isn't searched again before new tracks
    // arrive: its first track, and the container's count of arrivals.
    std::pair<const TavoTrack*, int64_t> notMade;
    std::map<t_symbol*, std::vector<t_symbol*>> namesGiven; // the column names, by the output's name
};

/** The buffer~ with an index, or NULL. A polybuffer~ is extended if necessary. Main thread only. */
t_buffer_obj* vuroOutput_findBuffer(AudioBufferArrayRef* family, int index, const VuroOutputShape& shape);

class VuroProcOutput
{
public:
    // Only while the engine is paused, and with the box's lock held.
    /** Sets the output track. `result` is the shape of the frames that are written, and `wanted` the same with
        the user's attributes. The user's own track keeps its shape. */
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
    /** Whether a track that isn't the box's had no room for everything that was written since it was cleared.
        Returns true only once. */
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

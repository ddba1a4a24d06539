// Where an engine reads: a track of one buffer, or the buffer~ that stands for that buffer.
//
// Frames are read in place and without the container's lock; the reference keeps a track's storage alive. They
// are numbered from the first that a track ever had, so that a number stays with its frame while a ring moves on.
#pragma once

#include "container/data/maxTavo.h"
#include "objects/client/trackSlot.h"

#include <vector>

/** The input track index that stands for the container's buffer~ objects. */
constexpr int VuroAudioInput = -2;

/** An input as it is at one moment: all that a set-up depends on. */
struct VuroInputFormat
{
    const void* source = nullptr; // the track or the buffer~; NULL when there is none
    bool hasTimeTags = false;
    bool hasVarRows = false;
    double rate = 1000;
    double offset = 0;
    int width = 0;
    int height = 0;
    int capacity = 0;
    int ringTail = -1;
    uint32_t version = 0; // of the sound in a buffer~
    std::vector<t_symbol*> labels;

    double period() const { return 1000 / rate; }
    size_t frameSize() const { return size_t(width) * size_t(height); }
    bool operator==(const VuroInputFormat&) const = default;
};

/** The caller has the container's lock. */
VuroInputFormat vuroInput_look(MaxTavo* data, int buffer, int trackIndex);

/** The frames that an input, or any track, has at one moment. A buffer~ stays locked as long as this lives. */
class VuroFrames
{
public:
    explicit VuroFrames(TavoTrack* track);
    VuroFrames(t_buffer_obj* buffer, int channels);
    ~VuroFrames();
    VuroFrames(const VuroFrames&) = delete;

    int64_t end() const { return first + size; }
    /** How many frames lie side by side in storage from this one on. */
    int runFrom(int64_t frame) const;
    // NULL where there are none.
    float* values(int64_t frame) const;
    double* timeTags(int64_t frame) const;
    int32_t* varRows(int64_t frame) const;

    int64_t first = 0; // the frames before it have left a ring
    int size = 0;

private:
    int64_t storageIndex(int64_t frame) const { return (head + frame - first) % storageFrames; }

    TavoTrack* track = nullptr;
    t_buffer_obj* lockedBuffer = nullptr;
    float* data = nullptr;
    int64_t frameSize = 0;
    int64_t storageFrames = 1;
    int head = 0;
};

class VuroProcInput
{
public:
    /** The listener hears of the commits of the track that is bound. */
    VuroProcInput(void* owner, TavoTrackCallback listener) : slot(owner, listener) {}

    /** While the engine rests, under the container's lock and the box's. */
    void bindInput(MaxTavo* container, int bufferIndex, int trackIndex);

    const VuroInputFormat& format() const { return bound; }
    /** NULL for a buffer~. */
    TavoTrack* peekTrack() const { return slot.peek(); }

    // For whoever runs the engine.

    /** None of a buffer~ that has gone, or has another number of channels by now. */
    VuroFrames frames();
    /** The time of an untimed input's oldest frame. */
    double startTime() const;
    double getDuration();

private:
    TavoTrackSlot slot;
    const AudioBufferArrayRef* audio = nullptr;
    int buffer = 0;
    VuroInputFormat bound;
};

// The input of an engine: a track of one buffer, or the buffer~ that belongs to that buffer.
//
// Frames are read directly from their storage and without the container's lock; a reference keeps a track's
// storage alive. Frames are numbered from the first one that a track ever had, so a frame keeps its number
// while a ring moves on.
#pragma once

#include "container/data/maxTavo.h"
#include "objects/client/trackHandOver.h"

#include <vector>

/** The input track index that stands for the container's buffer~ objects. */
constexpr int VuroAudioInput = -2;

/** The properties of an input at one moment. If they haven't changed, no new set-up is needed. */
struct VuroInputFormat
{
    const void* source = nullptr; // the track or the buffer~, or NULL
    bool hasTimeTags = false;
    bool hasVarRows = false;
    double rate = 1000;
    double offset = 0;
    int width = 0;
    int height = 0;
    int capacity = 0;
    int ringTail = -1;
    uint32_t version = 0;          // counts the changes of a buffer~
    std::vector<t_symbol*> labels; // column names, shared by all buffers: may be more than this one's columns

    double period() const { return 1000 / rate; }
    size_t frameSize() const { return size_t(width) * size_t(height); }
    bool operator==(const VuroInputFormat&) const = default;
};

/** Reads the properties of an input. The caller must hold the container's lock. */
VuroInputFormat vuroInput_look(MaxTavo* data, int buffer, int trackIndex);

/** Where the data of consecutive frames begin. NULL if the input has no such data. */
struct VuroFrameData
{
    float* values = nullptr;
    double* timeTags = nullptr;
    int32_t* varRows = nullptr;
};

/** The frames that an input, or any track, has at one moment. The samples of a buffer~ are locked as long as
    this object exists. */
class VuroFrames
{
public:
    explicit VuroFrames(TavoTrack* track);
    VuroFrames(t_buffer_obj* buffer, int channels);
    ~VuroFrames();
    VuroFrames(const VuroFrames&) = delete;

    int64_t end() const { return first + size; }
    /** How many frames follow each other in storage, beginning with this one. */
    int runFrom(int64_t frame) const;
    // These three return NULL if the input has no such data.
    float* values(int64_t frame) const;
    double* timeTags(int64_t frame) const;
    int32_t* varRows(int64_t frame) const;
    VuroFrameData dataFrom(int64_t frame) const { return {values(frame), timeTags(frame), varRows(frame)}; }

    int64_t first = 0; // number of the oldest frame; a ring has dropped those before it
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

/** A copy of frames, in one piece, for inputs that may change while modules work on them: the user may free a
    buffer~, and a recorder overwrites the frames of a ring. */
class VuroFrameCopy
{
public:
    /** Copies frames. The data stay valid until the next call. */
    VuroFrameData take(const VuroFrames& frames, int64_t first, int count, size_t frameSize);

private:
    std::vector<float> values;
    std::vector<double> timeTags;
    std::vector<int32_t> varRows;
};

class VuroProcInput
{
public:
    /** The listener is notified of the commits of the input track. */
    VuroProcInput(void* owner, TavoTrackCallback listener) : handOver(owner, listener) {}

    /** Sets the input. The engine must be paused, and the caller must hold the container's lock and the
        box's. */
    void bindInput(MaxTavo* container, int bufferIndex, int trackIndex);

    const VuroInputFormat& format() const { return bound; }
    /** The input track, or NULL if the input is a buffer~. */
    TavoTrack* peekTrack() const { return handOver.peek(); }

    // For the thread that runs the engine

    /** The input's frames at this moment. There are none if a buffer~ was freed or has another number of
        channels now. */
    VuroFrames frames();
    /** The time of a frame, even if a ring has dropped it. 0 for an input with time tags. */
    double timeOf(int64_t frame) const;
    double getDuration();

private:
    TavoTrackHandOver handOver;
    const AudioBufferArrayRef* audio = nullptr;
    int buffer = 0;
    VuroInputFormat bound;
};

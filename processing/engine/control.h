// What the engines of one box have in common, and how they reach it from their threads.
//
// Engines never use an outlet and never notify: they set a clock or a queue element of the box.
#pragma once

#include "processing/engine/crew.h"
#include "processing/engine/output.h"
#include "processing/graph/host.h"

/** The attribute "priority": 0 to 4 are those of workers, from the lowest to the highest. */
constexpr int VuroPriorityDefault = 2;
constexpr int VuroPrioritySync = 5; // whoever asks does the work

/** The attribute "progressoutput". */
enum class VuroProgress
{
    Off,
    Time,  // of the output's last frame
    Index, // of that frame
    Fill,  // the share of the output that is written
    Input  // the share of the input that is read
};

enum class LemuMergeMode
{
    Off,
    Append,
    Prepend,
    Interleave,
    InterleaveInverse
};

/** All that a box asks of an engine at a set-up. While this and the tracks stay the same, nothing is set up. */
struct VuroSettings
{
    MaxTavo* data = nullptr; // held by the box
    int inputTrack = -1;
    int firstBuffer = 0;
    int numBuffers = 1;
    int blockSize = 256;
    int prepad = 0;
    bool startsByItself = true; // in continuous mode
    t_symbol* outputBuffer = nullptr;
    LemuMergeMode mergeMode = LemuMergeMode::Off;
    t_symbol* mergeSuffix = nullptr;
    uint64_t version = 0; // of the output track attributes

    /** Tracks that only move to another index stay the same input. */
    bool asksTheSame(VuroSettings other) const
    {
        other.inputTrack = inputTrack;
        return other == *this;
    }
    bool operator==(const VuroSettings&) const = default;
};

struct MaxVuroProcControl
{
    MaxVuroProcControl(t_object* box, const char* modulePrefix) : object(box), host(box, modulePrefix) {}

    /** Whether the patch wants to hear of runs while they go on. */
    bool hasOutput() const { return dataOutput || progressOutput != VuroProgress::Off; }

    t_object* const object;
    MaxVuroHost host;
    VuroCrew crew;
    VuroOwnedTrack ownedTrack;
    AudioBufferArrayRef outputBuffers;

    std::atomic<bool> continuous = false; // runs don't end with their input, but wait for more
    std::atomic<int> priority = VuroPriorityDefault;
    std::atomic<bool> dataOutput = false;
    std::atomic<VuroProgress> progressOutput = VuroProgress::Off;
    std::atomic<bool> contentChanged = false; // the container's listeners have to hear that
    std::atomic<bool> resultWasCut = false;   // the user has to: a track that isn't the box's was too small

    /** The box's lock: guards its list of engines and the tracks that they are bound to, for its clocks. Held
        briefly, behind the container's lock. */
    std::mutex lock;

    void* updateQueue = nullptr; // sets the engines up
    void* reportQueue = nullptr; // does what they have left for the main thread
    void* outputClock = nullptr; // sends frames and progress
    void* wakeClock = nullptr;   // goes on where an engine was woken but couldn't work
};

// What the engines of one box share, and how they reach their box from their threads.
//
// Engines never use an outlet and never notify listeners: they set a clock or a queue element of the box.
#pragma once

#include "processing/engine/crew.h"
#include "processing/engine/output.h"
#include "processing/engine/ownedTracks.h"
#include "processing/graph/host.h"

/** Values of the attribute "priority". 0 to 4 are priorities of worker threads, from the lowest to the
    highest. */
constexpr int VuroPriorityDefault = 2;
constexpr int VuroPrioritySync = 5; // no worker: the thread that asks for a run does the work

/** The attribute "progressoutput". */
enum class VuroProgress
{
    Off,
    Time,  // the time of the output's last frame
    Index, // the index of the output's last frame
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

/** The settings that a box gives an engine at a set-up. As long as they and the tracks stay the same, a new
    set-up does nothing. */
struct VuroSettings
{
    MaxTavo* data = nullptr; // kept alive by the box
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

    /** Whether both settings ask for the same. The index of the input track isn't compared, because a track
        that is moved to another index is still the same input. */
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

    /** Whether the box sends data or progress during a run. */
    bool hasOutput() const { return dataOutput || progressOutput != VuroProgress::Off; }

    /** The box that is sending frames to the patch on this thread, or NULL. The patch may edit the box's
        input in answer. */
    static inline thread_local const MaxVuroProcControl* currentSender = nullptr;

    t_object* const object;
    MaxVuroHost host;
    VuroCrew crew;
    VuroOwnedTracks ownedTracks;
    AudioBufferArrayRef outputBuffers;

    std::atomic<bool> continuous = false; // runs don't end with their input, but wait for more
    std::atomic<int> priority = VuroPriorityDefault;
    std::atomic<bool> sharesOutput = false; // the output track may hold results of another box
    std::atomic<bool> dataOutput = false;
    std::atomic<VuroProgress> progressOutput = VuroProgress::Off;
    std::atomic<bool> contentChanged = false; // the container's listeners have to be notified of new content
    // A track that isn't the box's doesn't fit the result; the user has to be warned.
    std::atomic<bool> resultWasCut = false;

    /** The box's lock: guards its list of engines, and the tracks that they are bound to, against the tasks
        of its clocks. It is held only briefly. A thread that needs the container's lock too takes that one
        first. */
    std::mutex lock;

    void* updateQueue = nullptr; // its task sets up the engines
    void* reportQueue = nullptr; // its task does what the engines have left for the main thread
    void* outputClock = nullptr; // its task sends frames and progress
    // Its task continues engines that were woken on a thread where they can't work.
    void* wakeClock = nullptr;
};

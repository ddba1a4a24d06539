// What `tavo.record~` keeps for its audio thread.
#pragma once

#include "objects/client/trackSlot.h"

#include <atomic>
#include <vector>

struct TavoSignalInput
{
    /** Frames that can wait while somebody else works on the track. */
    static constexpr int backlogFrames = 8192;

    int channels = 0;
    TavoTrackSlot track;              // set under the client's lock
    std::atomic<double> period = 1.0; // ms
    void* clock = nullptr;            // tells what the audio thread did
    void* collectQueue = nullptr;     // releases the track that it handed back

    // A new recording time: the time is stored first.
    std::atomic<double> restartTime = 0.0;
    std::atomic<bool> restart = false;

    // The audio thread's own.
    double time = 0.0;            // of the next vector
    std::vector<double> samples;  // the backlog, channel after channel
    std::vector<double*> backlog; // where each channel begins
    int waiting = 0;              // frames in it
    double waitingSince = 0.0;    // the time of the first
};

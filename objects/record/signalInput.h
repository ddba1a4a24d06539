// The fields of `tavo.record~` for recording signals on the audio thread.
#pragma once

#include "objects/client/trackHandOver.h"

#include <atomic>
#include <vector>

struct TavoSignalInput
{
    /** How many frames can wait while another thread works on the track. */
    static constexpr int backlogFrames = 8192;

    int channels = 0;
    TavoTrackHandOver track;          // set while the client's lock is held
    std::atomic<double> period = 1.0; // ms
    void* clock = nullptr;            // its task reports what the audio thread has done
    void* collectQueue = nullptr;     // releases a track that the audio thread has handed back

    // A new recording time for the audio thread. `restartTime` is stored first.
    std::atomic<double> restartTime = 0.0;
    std::atomic<bool> restart = false;
    std::atomic<bool> dropsWaiting = false; // the samples in the backlog are from before the new time
    // ms by which edits have moved the recording, because time was cut out or inserted in front of it
    std::atomic<double> shift = 0.0;

    std::atomic<double> lastVector = 0.0; // scheduler time up to which the take was recorded
    std::atomic<bool> isOnTrack = false;  // the last vector of this take had a track
    std::atomic<double> fillUntil = 0.0;  // an overdub waits until its track reaches this time; 0: it doesn't
    std::atomic<bool> hasLostTrack = false; // the track was removed during the take, and nobody was told yet

    // Only for the audio thread.
    double time = 0.0;            // the recording time of the next vector
    std::vector<double> samples;  // storage of the backlog, one channel after the other
    std::vector<double*> backlog; // the start of each channel in `samples`
    int waiting = 0;              // how many frames are in the backlog
    double waitingSince = 0.0;    // the recording time of the first of them
};

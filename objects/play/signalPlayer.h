// The box "tavo.play~": plays a track or a buffer~ as signals, at the audio engine's rate.
//
// The position is a number of frames at the engine's rate, whatever the rate of the sound is. Positions
// between the sound's own frames are computed from this number, so no fraction is lost from vector to vector,
// and playing can change over to a resampled copy at any sample.
#pragma once

#include "objects/play/player.h"
#include "objects/play/resampler.h"

#include <optional>

/** What the audio thread reports, as bits. */
enum TavoPlayNews : uint32_t
{
    TavoPlayStarted = 1,
    TavoPlayMoved = 2,
    TavoPlayEnded = 4,
    TavoPlayLooped = 8
};

struct TavoSignalPlay
{
    TavoPlay play;
    int channels = 0;
    std::atomic<double> engineRate = 0.0; // Hz

    TavoHandOver<TavoSoundSource> sources; // published while the client's lock is held
    TavoSoundBuffers buffers;
    std::optional<TavoResampler> resampler; // destroyed before the buffers are released
    void* updateQueue = nullptr;            // called when the sound may have changed
    void* collectQueue = nullptr;           // frees what the audio thread has handed back

    // From the audio thread to the clock, whose task sends it.
    std::atomic<uint32_t> news = 0;
    std::atomic<double> shownPosition = 0.0;
    std::atomic<double> shownRound = 0.0; // the position at which the last round of a loop began
    void* clock = nullptr;

    // Only for the audio thread.
    uint32_t run = 0;
    double rate = 0.0;                 // the rate at which `frame` counts
    int64_t frame = 0;                 // the next frame to be played
    int64_t baseFrame = 0;             // a frame whose position is known
    double base = 0.0;                 // the position of `baseFrame` in ms
    double timeGone = 0.0;             // ms of sound that a ring has dropped since playing began at `base`
    std::optional<int64_t> framesGone; // how many frames the ring had dropped at the last vector
};

/** The perform routine (signalOutput.cpp). */
void tavoplay_perform64(t_object* x, t_object* chain, double** ins, long numIns, double** outs, long numOuts,
                        long frames, long flags, void* user);

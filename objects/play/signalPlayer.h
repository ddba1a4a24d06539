// The box "tavo.play~": plays a track or a buffer~ as signals, at the audio engine's rate.
//
// It counts in frames of the engine, whatever the rate of the sound is. The place between the sound's own
// frames follows from that count, so no vector loses a fraction, and a copy that arrives goes on at the very
// next sample.
#pragma once

#include "objects/play/player.h"
#include "objects/play/resampler.h"

#include <optional>

/** What the audio thread has to tell. */
enum TavoPlayNews : uint32_t
{
    TavoPlayStarted = 1,
    TavoPlayMoved = 2,
    TavoPlayEnded = 4
};

struct TavoSignalPlay
{
    TavoPlay play;
    int channels = 0;
    std::atomic<double> engineRate = 0.0; // Hz

    TavoHandOver<TavoSoundSource> sources; // published under the client's lock
    TavoSoundBuffers buffers;
    std::optional<TavoResampler> resampler; // gone before the buffers are released
    void* updateQueue = nullptr;            // the sound may have changed
    void* collectQueue = nullptr;           // frees what the audio thread handed back

    // From the audio thread to the clock that sends it.
    std::atomic<uint32_t> news = 0;
    std::atomic<double> shownPosition = 0.0;
    void* clock = nullptr;

    // The audio thread's own.
    uint32_t run = 0;
    double rate = 0.0;                 // in which `frame` counts
    int64_t frame = 0;                 // the next to be played
    int64_t baseFrame = 0;             // the frame
    double base = 0.0;                 // at this position, in ms
    double timeGone = 0.0;             // ms of sound that a ring has let go since playing began there
    std::optional<int64_t> framesGone; // those that had left the ring at the vector before
};

/** The perform routine (signalOutput.cpp). */
void tavoplay_perform64(t_object* x, t_object* chain, double** ins, long numIns, double** outs, long numOuts,
                        long frames, long flags, void* user);

// The worker of `tavo.play~`: makes a copy of a sound at the engine's rate, in a thread of its own.
//
// The copy only saves the audio thread work. It has exactly the samples that the audio thread would compute,
// so it may come at any moment, or never. All of this is for the main thread.
#pragma once

#include "objects/client/handOver.h"
#include "objects/play/sound.h"

#include <max/threads.h>

class TavoResampler
{
public:
    TavoResampler();
    /** Stops the worker and waits for it. */
    ~TavoResampler();
    TavoResampler(const TavoResampler&) = delete;
    TavoResampler& operator=(const TavoResampler&) = delete;

    /** Makes sure that there is an up-to-date copy of the sound with this many channels, if the rates differ.
        A worker that is making another copy stops, and then makes this one. */
    void prepare(const TavoSoundSource& source, double engineRate, int channels);
    /** Whether the copy that was asked for last is one of this sound. */
    bool isFor(const TavoSoundSource& source) const { return wanted.source == source; }

    TavoHandOver<TavoSoundCopy> copies; // read by the audio thread

private:
    struct Request
    {
        TavoSoundSource source;
        double engineRate = 0.0;
        int channels = 0;
    };

    void startWorker();
    static void* resampleWorker(void* resampler);
    bool fill();
    static void finish(TavoResampler* resampler);

    Request wanted;
    bool again = false; // `wanted` changed while the worker was running

    // Only for the worker while it runs.
    TavoSoundCopy made;
    double madeRate = 0.0;

    t_systhread thread = nullptr;
    std::atomic<bool> cancelled = false;
    void* finishQueue;
};

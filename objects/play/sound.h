// The sound that `tavo.play~` plays, from a track or a buffer~, as frames at the engine's rate. It is looked
// up again for each signal vector, which is real-time safe.
#pragma once

#include "container/data/audioBuffers.h"
#include "core/support/resample.h"
#include "objects/client/trackRef.h"

#include <memory>

/** The buffer~ objects of a player's container. */
struct TavoSoundBuffers
{
    AudioBufferArrayRef reference;
    std::atomic<uint32_t> changes = 0;
};

/** Where a sound comes from: a track, the current one of several buffer~ objects, or nowhere. */
struct TavoSoundSource
{
    TavoTrackRef track;
    const TavoSoundBuffers* buffers = nullptr;

    bool operator==(const TavoSoundSource& other) const
    {
        return track.get() == other.track.get() && buffers == other.buffers;
    }
};

/** Identifies the state of a sound from which a copy was made. The copy is up to date as long as the sound
    has the same stamp. */
struct TavoSoundStamp
{
    const void* origin = nullptr;
    uint32_t changes = 0;
    int64_t frames = 0;
    double factor = 1.0; // how many frames of the origin there are for one frame of the engine

    bool operator==(const TavoSoundStamp&) const = default;
};

/** A sound while it is being read. If it comes from a buffer~, the samples are locked as long as this object
    exists. */
class TavoPlayedSound
{
public:
    TavoPlayedSound(const TavoSoundSource& source, double engineRate);
    ~TavoPlayedSound();
    TavoPlayedSound(const TavoPlayedSound&) = delete;
    TavoPlayedSound& operator=(const TavoPlayedSound&) = delete;

    explicit operator bool() const { return stamp.origin; }
    /** The length of the sound, in frames at the engine's rate. */
    int64_t countFrames() const { return tavoResample_countOutputs(input.gone + input.frames, stamp.factor); }

    TavoResampleInput input;
    TavoSoundStamp stamp;
    int64_t framesGone = 0;  // how many frames a ring has dropped so far
    double timeOffset = 0.0; // ms by which the ring has moved on

private:
    void takeTrack(TavoTrack* track, double engineRate);
    void takeBuffer(const TavoSoundBuffers& buffers, double engineRate);

    t_buffer_obj* locked = nullptr;
};

/** A sound at the engine's rate, made in advance. */
struct TavoSoundCopy
{
    TavoSoundSource source; // keeps the track alive, so that no new track can have the same address and stamp
    TavoSoundStamp stamp;
    int64_t frames = 0;
    int channels = 0;
    std::unique_ptr<float[]> samples; // all samples of the first channel, then those of the next
};

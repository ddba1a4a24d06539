// What `tavo.play~` plays, a track or a buffer~, as it is for the time of one vector: frames at the engine's
// rate. Looking at it is real-time safe.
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

/** Where a sound comes from: a track, the current one of some buffer~ objects, or nowhere. */
struct TavoSoundSource
{
    TavoTrackRef track;
    const TavoSoundBuffers* buffers = nullptr;
};

/** What a copy was made of. It is true as long as the sound has the same stamp. */
struct TavoSoundStamp
{
    const void* origin = nullptr;
    uint32_t changes = 0;
    int64_t frames = 0;
    double factor = 1.0; // frames of the origin for one of the engine

    bool operator==(const TavoSoundStamp&) const = default;
};

/** A buffer~'s samples are locked as long as this lives. */
class TavoPlayedSound
{
public:
    TavoPlayedSound(const TavoSoundSource& source, double engineRate);
    ~TavoPlayedSound();
    TavoPlayedSound(const TavoPlayedSound&) = delete;
    TavoPlayedSound& operator=(const TavoPlayedSound&) = delete;

    explicit operator bool() const { return stamp.origin; }
    /** At the engine's rate. */
    int64_t countFrames() const { return tavoResample_countOutputs(input.gone + input.frames, stamp.factor); }

    TavoResampleInput input;
    TavoSoundStamp stamp;
    int64_t framesGone = 0;  // that have ever left a ring
    double timeOffset = 0.0; // ms by which it has moved on

private:
    void takeTrack(TavoTrack* track, double engineRate);
    void takeBuffer(const TavoSoundBuffers& buffers, double engineRate);

    t_buffer_obj* locked = nullptr;
};

/** A sound at the engine's rate, made in advance. */
struct TavoSoundCopy
{
    TavoSoundSource source; // held, so that no other track can come to have its stamp
    TavoSoundStamp stamp;
    int64_t frames = 0;
    int channels = 0;
    std::unique_ptr<float[]> samples; // channel after channel
};

// Reads a track or a buffer~ for the length of a signal vector. The number of changes is read before the
// frames: after a change in between, the stamp is out of date and so doesn't fit any copy.

#include "objects/play/sound.h"

#include "core/track/gate.h"

TavoPlayedSound::TavoPlayedSound(const TavoSoundSource& source, double engineRate)
{
    if (source.buffers)
        takeBuffer(*source.buffers, engineRate);
    else if (source.track)
        takeTrack(source.track.get(), engineRate);
}

TavoPlayedSound::~TavoPlayedSound()
{
    if (locked) buffer_unlocksamples(locked);
}

void TavoPlayedSound::takeTrack(TavoTrack* track, double engineRate)
{
    const uint32_t changes = track->commits;
    const TavoRingPlace place = tavoTrack_peekRingPlace(track);
    input = {.values = track->data,
             .frames = tavoTrack_getShownSize(track),
             .channels = tavoTrack_frameSize(track),
             .head = place.head,
             .storageFrames = tavoTrack_storageFrames(track)};
    stamp = {track, changes, input.frames, track->sampleRate / engineRate};
    framesGone = place.framesGone;
    timeOffset = std::atomic_ref(track->ringOffset).load(std::memory_order_relaxed);
}

void TavoPlayedSound::takeBuffer(const TavoSoundBuffers& buffers, double engineRate)
{
    const uint32_t changes = buffers.changes;
    t_buffer_obj* buffer = audioBufferArrayRef_getCurrentBuffer(&buffers.reference);
    const float* samples = buffer ? buffer_locksamples(buffer) : nullptr;
    if (!samples) return;
    locked = buffer;
    const int64_t frames = buffer_getframecount(buffer);
    input = {.values = samples,
             .frames = frames,
             .channels = buffer_getchannelcount(buffer),
             .storageFrames = frames};
    stamp = {buffer, changes, frames, buffer_getsamplerate(buffer) / engineRate};
}

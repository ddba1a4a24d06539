// The worker copies the sound in pieces, and locks it again for each piece. So it never keeps a buffer~ from
// being resized for long, and it stops as soon as the sound changes or the copy is no longer wanted.

#include "objects/play/resampler.h"

#include <max/time.h>

#include <algorithm>

namespace {

constexpr int pieceFrames = 4096;

/** The largest copy, a gigabyte: a track with a low rate gives thousands of samples for each of its frames.
    Without a copy, the audio thread does the work. */
constexpr int64_t mostSamples = int64_t(1) << 28;

}

TavoResampler::TavoResampler() : finishQueue(qelem_new(this, asMethod(&finish))) {}

TavoResampler::~TavoResampler()
{
    cancelled = true;
    if (thread) systhread_join(thread, nullptr);
    qelem_free(finishQueue);
}

void TavoResampler::prepare(const TavoSoundSource& source, double engineRate, int channels)
{
    wanted = {source, engineRate, channels};
    if (!thread) return startWorker();
    again = true;
    if (TavoPlayedSound(source, engineRate).stamp != made.stamp) cancelled = true;
}

void TavoResampler::startWorker()
{
    TavoSoundCopy copy;
    {
        const TavoPlayedSound sound(wanted.source, wanted.engineRate);
        if (sound.stamp == copies.latest().stamp) return;
        copy = {wanted.source, sound.stamp, sound.countFrames(),
                int(std::min<int64_t>(sound.input.channels, wanted.channels)), nullptr};
    }
    copies.publish({});
    if (copy.stamp.factor == 1.0 || copy.frames < 1 || copy.channels < 1 ||
        copy.frames > mostSamples / copy.channels)
        return;
    made = std::move(copy);
    madeRate = wanted.engineRate;
    cancelled = false;
    if (systhread_create(resampleWorker, this, 0, SYSTHREAD_PRIORITY_DEFAULT, 0, &thread) != 0)
        thread = nullptr;
}

void* TavoResampler::resampleWorker(void* resampler)
{
    auto* x = static_cast<TavoResampler*>(resampler);
    if (!x->fill()) x->made.samples.reset();
    qelem_set(x->finishQueue);
    return nullptr;
}

bool TavoResampler::fill()
{
    made.samples.reset(new (std::nothrow) float[size_t(made.frames * made.channels)]);
    if (!made.samples) return false;
    double piece[pieceFrames];
    for (int64_t first = 0; first < made.frames; first += pieceFrames) {
        const TavoPlayedSound sound(made.source, madeRate);
        if (cancelled || sound.stamp != made.stamp || sound.input.channels < made.channels) return false;
        const int count = int(std::min<int64_t>(pieceFrames, made.frames - first));
        for (int c = 0; c < made.channels; c++) {
            tavoResample_channel(piece, sound.input, c, made.stamp.factor, first, count);
            std::copy_n(piece, count, &made.samples[size_t(c * made.frames + first)]);
        }
    }
    return true;
}

void TavoResampler::finish(TavoResampler* x)
{
    systhread_join(std::exchange(x->thread, nullptr), nullptr);
    TavoSoundCopy copy = std::exchange(x->made, {});
    if (copy.samples) x->copies.publish(std::move(copy));
    if (std::exchange(x->again, false)) x->startWorker();
}

// The perform routine of `tavo.play~`. All of this runs on the audio thread: it allocates nothing, waits for
// no other thread, and sends messages only through a clock.
//
// A loop begins its next round at the sample where the last one has ended, so its rounds last as long as the
// section. Without a loop, whether the sound has ended is checked once for each signal vector, and the vector
// in which the end is found is silent.

#include "objects/play/signalPlayer.h"

#include <max/time.h>

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

/** The samples to be written to the outlets for one signal vector, or for a part of it. */
struct Output
{
    double** outs;
    int channels;
    int frames;
};

/** In frames. It is added before a position is rounded down: a rounding error must not turn the time of a
    frame into the frame before. */
constexpr double hair = 1e-6;
constexpr double farthest = 1e18; // frames: an int64_t can hold it

double positionOf(const TavoSignalPlay* x)
{
    return x->base + double(x->frame - x->baseFrame) * 1000.0 / x->rate;
}

void locate(TavoSignalPlay* x, double position, double rate)
{
    x->rate = rate;
    x->base = position;
    x->frame = x->baseFrame = int64_t(std::clamp(position * 0.001 * rate + hair, 0.0, farthest));
}

void begin(TavoSignalPlay* x, double position, double rate)
{
    locate(x, position, rate);
    x->timeGone = 0.0;
}

/** Keeps the next frame to be played while a ring moves on. If the ring has dropped it, the ring's oldest
    frame is next. */
void follow(TavoSignalPlay* x, TavoPlayedSound& sound)
{
    const auto before = std::exchange(x->framesGone, sound.framesGone);
    const int64_t gone = sound.framesGone - before.value_or(sound.framesGone);
    if (gone == 0 && x->timeGone == 0.0) return;
    const double factor = sound.stamp.factor, period = 1000.0 / (factor * x->rate);
    sound.input.gone = std::llround(x->timeGone / period) + gone;
    x->timeGone = double(sound.input.gone) * period;
    x->frame = std::max(x->frame, int64_t(std::ceil(double(sound.input.gone) / factor)));
}

void tell(TavoSignalPlay* x, uint32_t news)
{
    if (x->news.fetch_or(news) == 0) clock_delay(x->clock, 0); // otherwise the clock is already set
}

/** How many frames of the sound are left. In a loop, those behind the end of the section don't count. */
int64_t countLeft(const TavoSignalPlay* x, const TavoPlayedSound& sound)
{
    const int64_t left = sound.countFrames() - x->frame;
    if (!x->play.loop) return left;
    const double untilEnd = (x->play.end - positionOf(x)) * 0.001 * x->rate - hair;
    return std::min(left, int64_t(std::ceil(std::min(untilEnd, farthest))));
}

/** Begins the next round of a loop. Returns the news of it. */
uint32_t beginRound(TavoSignalPlay* x, TavoPlayedSound& sound)
{
    begin(x, x->play.bufferChanged ? 0.0 : x->play.start.load(), x->rate);
    sound.input.gone = 0;
    x->shownRound.store(positionOf(x) + sound.timeOffset, std::memory_order_relaxed);
    return x->sources.current().buffers ? TavoPlayLooped | TavoPlayStarted : TavoPlayLooped;
}

/** Writes the next frames, which must exist. */
void write(TavoSignalPlay* x, const TavoPlayedSound& sound, const Output& output, int at, int count)
{
    const TavoSoundCopy& copy = x->resampler->copies.current();
    for (int c = 0; c < output.channels; c++) {
        if (c < copy.channels && copy.stamp == sound.stamp && sound.input.gone == 0)
            std::copy_n(&copy.samples[size_t(c * copy.frames + x->frame)], count, output.outs[c] + at);
        else
            tavoResample_channel(output.outs[c] + at, sound.input, c, sound.stamp.factor, x->frame, count);
    }
    x->frame += count;
}

/** Writes the sound to the output, and returns the part that it has written. */
Output render(TavoSignalPlay* x, TavoPlayedSound& sound, Output output)
{
    const bool loops = x->play.loop;
    if (!loops && (countLeft(x, sound) < 1 || positionOf(x) > x->play.end)) {
        if (tavoplay_stop(&x->play, x->run)) tell(x, TavoPlayEnded);
        return {};
    }
    uint32_t news = TavoPlayMoved;
    const int frames = std::exchange(output.frames, 0);
    output.channels = int(std::min<int64_t>(output.channels, sound.input.channels));
    while (output.frames < frames) {
        if (loops && countLeft(x, sound) < 1) news |= beginRound(x, sound);
        const int count = int(std::min<int64_t>(countLeft(x, sound), frames - output.frames));
        if (count < 1) break; // the sound is over, or the loop has no frames
        write(x, sound, output, output.frames, count);
        output.frames += count;
    }
    if (!loops) x->frame += frames - output.frames;
    x->shownPosition.store(positionOf(x) - x->timeGone + sound.timeOffset, std::memory_order_relaxed);
    tell(x, news);
    return output;
}

Output play(TavoSignalPlay* x, uint32_t run, Output output)
{
    const double rate = x->engineRate;
    if (std::exchange(x->run, run) != run) {
        begin(x, x->play.start, rate);
        x->framesGone.reset();
    }
    if (x->rate != rate) locate(x, positionOf(x), rate);
    TavoPlayedSound sound(x->sources.current(), rate);
    if (!sound) return {};
    follow(x, sound);
    return render(x, sound, output);
}

}

void tavoplay_perform64(t_object* object, t_object*, double**, long, double** outs, long numOuts, long frames,
                        long, void*)
{
    auto* x = reinterpret_cast<TavoSignalPlay*>(object);
    const uint32_t run = x->play.run; // read first: the sound is published before a run starts
    const TavoTrack* before = x->sources.current().track.get();
    const bool hasNewSource = x->sources.take();
    if (x->sources.current().track.get() != before) x->framesGone.reset();
    if (x->resampler->copies.take() || hasNewSource) qelem_set(x->collectQueue);

    const bool sounds = tavoplay_isPlaying(run) && !x->play.paused;
    const Output written = sounds ? play(x, run, {outs, int(numOuts), int(frames)}) : Output{};
    for (long c = 0; c < numOuts; c++)
        std::fill(outs[c] + (c < written.channels ? written.frames : 0), outs[c] + frames, 0.0);
}

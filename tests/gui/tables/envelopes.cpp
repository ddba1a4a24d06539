// Compares the envelope cache with the samples themselves, while a track is recorded and edited in every way.

#include "editors/framework/drawing/pixelColumns.h"
#include "editors/framework/interfaces/waveInterface.h"
#include "tests/gui/tables/sampledTrack.h"

#include <gtest/gtest.h>

#include <random>

namespace {

// Applies random edits to a track and checks after each round that the cached envelopes equal
// those worked out sample by sample. A round changes the track, opens a FrameAccess, updates the
// cache with it, and then compares the whole track and one random range. Further tests check that
// columns of pixels neither lose nor repeat a frame, and that a ChangeWatch reports just the
// frames that changed. The envelope tests run once for each Layout listed near the end.
struct Layout
{
    int channels;
    int ringTail;
};

struct Envelopes : testing::TestWithParam<Layout>
{
    static constexpr int capacity = 36000;

    // Gives 0 to limit - 1. The distribution includes both ends, and the maximum keeps a limit of
    // 0, as from an empty track, valid by giving 0.
    int below(int limit) { return std::uniform_int_distribution(0, std::max(limit - 1, 0))(random); }
    // Three times in four fewer than 300 frames, else up to 35999. The count may be 0 or reach
    // past the end of the track, so users of the range have to clip it.
    FrameRange someFrames() { return {below(sound.track->size), below(below(4) ? 300 : capacity)}; }

    void record(int frames)
    {
        std::vector<float> samples(size_t(frames * GetParam().channels));
        // One sample in 500 is not finite, half of these NaN and half minus infinity. The others
        // are whole numbers from -1000 to 1000.
        for (float& sample : samples)
            sample = below(500) ? float(below(2001) - 1000) : below(2) ? NAN : -INFINITY;
        sound.record(samples);
    }

    void changeSomething()
    {
        const FrameRange frames = someFrames();
        // The numbers 5 to 11 fall to the default, so seven edits in twelve are plain recordings.
        // The offsets and the ramp exceed the recorded range, so an extreme left over in the cache
        // shows up.
        switch (below(12)) {
        // Records about everything the track holds at once: 36700 or 36701 frames with a tail of
        // 700, 35999 or 36000 with -1.
        case 0: return record(capacity + GetParam().ringTail + below(2));
        case 1: return wave.offsetRange(sound.data, below(GetParam().channels), frames, 3000);
        case 2: return wave.setRamp(sound.data, 0, frames, {-5000, 5000});
        case 3:
            tavoTrack_removeFrames(sound.track, frames.first, frames.count, 0);
            return tavoTrack_changed(sound.track);
        case 4: return overwriteInSilence();
        default: return record(below(3000));
        }
    }

    // Makes two changes while the track is silent. The next update of the cache has to take them
    // in like any others.
    void overwriteInSilence()
    {
        tavoTrack_setSilent(sound.track, true);
        for (int i = 0; i < 2; ++i) wave.offsetRange(sound.data, 0, someFrames(), -7000);
        tavoTrack_setSilent(sound.track, false);
    }

    void expectTrue(const FrameData& frames, FrameRange range)
    {
        std::vector<Envelope> all(size_t(frames.stride()));
        cache->getEnvelopes(range, all.data());
        for (int channel = 0; channel < frames.stride(); ++channel) {
            ValueRange values = noValues;
            double squares = 0, negatives = 0;
            // Clips the end, as the range may go past the last frame. If no finite sample is
            // found, values stays noValues, and the cache must say the same.
            for (int i = range.first; i < frames.clip(range).end(); ++i) {
                const double x = frames.value(i, channel);
                if (!std::isfinite(x)) continue;
                values = values.joined({x, x});
                squares += x < 0 ? x * x : 0;
                negatives += x < 0;
            }
            for (const Envelope& found : {all[size_t(channel)], cache->getEnvelopeAt(channel, range)}) {
                // The range must match exactly, while the root mean square may be off by 1. It is
                // negative: -3 and -4 give -sqrt(25 / 2), about -3.5. Without negatives the
                // divisor is 1 and the result zero.
                ASSERT_EQ(found.range(), values);
                ASSERT_NEAR(found.negativeRms(), -std::sqrt(squares / std::max(negatives, 1.0)), 1);
            }
        }
    }

    // A fixed seed, so a failing sequence of edits comes again at the next run.
    std::mt19937 random{7};
    const WexaWaveInterface& wave = tableNamed<WexaWaveInterface>("wave");
    SampledTrack sound{capacity, GetParam().channels, GetParam().ringTail};
    // Declared after wave and sound because members are built in this order and it needs both.
    std::shared_ptr<EnvelopeCache> cache = EnvelopeCache::of(wave, sound.data);
};

TEST_P(Envelopes, AreThoseOfTheSamplesAfterAnyChange)
{
    for (int round = 0; round < 60; ++round) {
        for (int changes = 1 + below(3); changes > 0; --changes) changeSomething();
        const FrameAccess frames(wave, sound.data);
        cache->update(frames);
        // An ASSERT in expectTrue() leaves only that function; this wrapper ends the test as well.
        ASSERT_NO_FATAL_FAILURE(expectTrue(frames, frames.all()));
        ASSERT_NO_FATAL_FAILURE(expectTrue(frames, someFrames()));
    }
}

TEST_P(Envelopes, EveryFrameIsInOneColumnOfPixels)
{
    // Writes 45000 frames to fill all 36000 places. Each sample is 1, so each frame counts as one
    // positive and the sum over the columns is the number of frames.
    for (int i = 0; i < 3; ++i) sound.record(std::vector<float>(size_t(15000 * GetParam().channels), 1));
    const FrameAccess frames(wave, sound.data);
    cache->update(frames);
    for (const int length : {3, 7, 100, 4801}) {
        const PixelColumns columns(*cache, frames, Scale::rising({0, capacity - 1}, {0, double(length)}),
                                   length, 0);
        int seen = 0;
        // The last frame is mapped to length itself, one past the pixels 0 to length - 1, so the
        // loop asks the columns for their bounds.
        for (int pixel = columns.firstPixel(); pixel < columns.endPixel(); ++pixel)
            seen += columns.at(pixel, 0).positives;
        EXPECT_EQ(seen, capacity) << length;
    }
}

INSTANTIATE_TEST_SUITE_P(Tracks, Envelopes,
                         testing::Values(Layout{1, -1}, Layout{1, 700}, Layout{3, 64}, Layout{8, -1}));

TEST(ChangeWatch, NamesNoMoreFramesThanChanged)
{
    const auto& wave = tableNamed<WexaWaveInterface>("wave");
    SampledTrack ring(100, 1, 20);
    const std::unique_ptr<ChangeWatch> watch = wave.watchChanges(ring.data);
    const auto changes = [&] { return watch->take(FrameAccess(wave, ring.data)); };
    ring.record(std::vector<float>(90));
    EXPECT_EQ(changes(), (FrameRange{0, 90}));
    // Taking the changes clears them, so a second call finds none.
    EXPECT_EQ(changes(), std::nullopt);
    ring.record(std::vector<float>(25));
    // After 90 + 25 frames the ring shows the last 100, so the new ones are 75 to 99. The older
    // frames have moved but are not reported.
    EXPECT_EQ(changes(), (FrameRange{75, 25}));
    wave.setRamp(ring.data, 0, {10, 5}, {});
    EXPECT_EQ(changes(), (FrameRange{10, 5}));
}

}

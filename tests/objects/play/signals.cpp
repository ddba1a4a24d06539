// Tests the output of `tavo.play~`, sample by sample.

#include "objects/play/signalPlayer.h"
#include "tests/objects/patch.h"

#include <gtest/gtest.h>

#include <numbers>

namespace {

// Compares what the player puts out with the values that the track should give at that moment.
// When the rates of track and engine differ, a worker makes a resampled copy, which reaches the
// player through a hand-over. The helpers reach into the box to look at that copy or to order one
// directly. Until host::settle() has run, a test can count on the copy not having arrived, and so
// can check both ways of playing.
struct SignalPlayer : testing::Test, Patch
{
    static TavoSoundCopy& copyOf(t_object* player)
    {
        TavoHandOver<TavoSoundCopy>& copies = reinterpret_cast<TavoSignalPlay*>(player)->resampler->copies;
        copies.take();
        return copies.current();
    }
    static void prepare(t_object* player)
    {
        auto* x = reinterpret_cast<TavoSignalPlay*>(player);
        x->resampler->prepare(x->sources.latest(), x->engineRate, 1);
    }
};

double sine(double frame, double rate)
{
    return std::sin(2 * std::numbers::pi * 1000 * frame / rate);
}

}

TEST_F(SignalPlayer, whatIsRecordedComesBackSampleForSample)
{
    constexpr int frames = 8192;
    // The factor makes it 1234.5 Hz. At 1000 Hz the sound would repeat every 48 frames, and a
    // recording that is late by 48 frames would look right.
    addSound("source", frames, 48000, [](int i) { return sine(i * 1.2345, 48000); });
    send(container, "addtrack take 8192 @samplerate 48000");
    t_object* player = box("tavo.play~ c @channels 1");
    t_object* recorder = box("tavo.record~ c take @progressoutput off");
    host::connect(player, 0, recorder, 0);
    send(player, "trackid source");
    for (const long size : {1, 64, 4096}) {
        host::startEngine(48000, size);
        // Both boxes start before any time passes, so the first frame played is the first one
        // recorded. The 300 ms are 14400 samples, enough to fill the 8192 frames of the track.
        send(recorder, "record 1");
        send(player, "play 1");
        host::pass(300);
        ASSERT_EQ(track(1)->size, frames) << size;
        EXPECT_TRUE(std::equal(track(0)->data, track(0)->data + frames, track(1)->data)) << size;
    }
}

TEST_F(SignalPlayer, anotherRateHasNoStepBeforeOrAfterTheCopyArrives)
{
    host::startEngine(48000, 64);
    for (const double rate : {44100.0, 96000.0}) {
        addSound("sine", 20000, rate, [=](int i) { return sine(i, rate); });
        t_object* player = box("tavo.play~ c sine @channels 1 @play 1");
        std::vector<double> samples(64);
        for (int vector = 0; vector < 100; vector++) {
            // Vectors 0 to 49 are played from the track itself and the rest from the copy. The
            // expected sine runs on across the change, so a step at vector 50 would show.
            if (vector == 50) host::settle();
            performOnce(tavoplay_perform64, player, samples);
            ASSERT_EQ(bool(copyOf(player).samples), vector >= 50);
            for (int i = 0; i < 64; i++)
                ASSERT_NEAR(samples[i], sine(vector * 64 + i, 48000), 0.003)
                    << rate << " " << vector << " " << i;
        }
        host::deleteBox(player);
    }
}

TEST_F(SignalPlayer, aChangeWhileTheWorkerRunsIsNotLost)
{
    host::startEngine(48000, 64);
    addSound("first", 200000, 44100, [](int) { return 1; });
    addSound("second", 100, 24000, [](int) { return 2; });
    t_object* player = box("tavo.play~ c first @channels 1");
    prepare(player);
    // The first order is for 200000 frames and may still be in work when the second one is given.
    send(player, "trackid second");
    prepare(player);
    host::settle();
    // Going from 24000 to 48000 puts frame 99, the last of 100, at 198, which makes 199 frames.
    ASSERT_EQ(copyOf(player).frames, 199);
    EXPECT_FLOAT_EQ(copyOf(player).samples[100], 2);

    send(player, "trackid first");
    prepare(player);
    host::deleteBox(player);
    EXPECT_EQ(track()->refCount, 1) << "the worker has ended and let its track go";
}

TEST_F(SignalPlayer, onlyPlayingTakesACopy)
{
    host::startEngine(48000, 64);
    addSound("sound", 1000, 44100, [](int) { return 1; });
    t_object* player = box("tavo.play~ c sound @channels 1");
    host::settle();
    EXPECT_FALSE(copyOf(player).samples);
    send(player, "play 1");
    host::settle();
    EXPECT_TRUE(copyOf(player).samples);
    send(player, "play 0");
    send(container, "removetrack sound");
    host::settle();
    EXPECT_FALSE(copyOf(player).samples);
}

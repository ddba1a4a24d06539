// Tests what views rely on when they read and edit tracks and buffer~ objects through their tables.

#include "core/track/info.h"
#include "editors/framework/interfaces/imageInterface.h"
#include "editors/framework/interfaces/waveInterface.h"
#include "tests/gui/tables/sampledTrack.h"

#include <gtest/gtest.h>

#include <climits>
#include <cmath>

namespace {

using Samples = std::vector<float>;

const WexaWaveInterface& wave()
{
    return tableNamed<WexaWaveInterface>("wave");
}

std::string interfacesOf(TavoTrack* track)
{
    const SampledTrack shown(track);
    std::string names = std::string(itavo_getInterfacesOfSlots(containerOf(shown.data), false).at(0)) + ":";
    for (const InterfaceChoice& choice : wave().getInterfaces(shown.data))
        names += std::string(" ") + choice.name;
    return names;
}

TavoTrack* withGui(TavoTrack* track, const char* text)
{
    t_atom value;
    atom_setsym(&value, gensym(text));
    tavoTrack_setInfo(track, gensym("gui"), &value);
    return track;
}

TEST(Tables, ATrackIsOfferedTheViewsThatSuitIt)
{
    const auto track = [](int cols, bool timed) {
        return tavoTrack_new(4, cols > 0, cols, TavoExtraNone, timed, false);
    };
    EXPECT_EQ(interfacesOf(track(3, true)),
              "multibpf: bpf multibpf matrix scatterplot sonogram markers traces spline info summary");
    EXPECT_EQ(interfacesOf(track(1, false)),
              "wave: wave multiwave matrix pixels sonogram traces info summary");
    EXPECT_EQ(interfacesOf(track(0, false)), "matrix: matrix sonogram info summary");
    EXPECT_TRUE(interfacesOf(track(9, false)).starts_with("sonogram:"));
    EXPECT_TRUE(interfacesOf(withGui(track(1, false), "interface bpf")).starts_with("wave:"));
    EXPECT_TRUE(interfacesOf(withGui(track(1, false), "interface pixels, depth 0 1")).starts_with("pixels:"));
    EXPECT_TRUE(interfacesOf(withGui(track(1, false), "spectrogram")).starts_with("sonogram:"));
}

TEST(Tables, EditsOfAWrappedRingReachTheFramesThatAreShown)
{
    SampledTrack ring(6, 1, 2);
    ring.record({1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11});
    wave().setRamp(ring.data, 0, {1, 3}, {0, 1});
    wave().offsetRange(ring.data, 0, {3, 2}, 10);
    EXPECT_EQ(ring.samples(), (Samples{6, 0, 0.5, 11, 20, 11}));
    EXPECT_EQ(wave().getRangeExtrema(ring.data, 0, {0, 2}).outer, (ValueRange{0, 6}));
}

TEST(Tables, FramesAndChannelsThatDontExistAreLeftAlone)
{
    SampledTrack stereo(4, 2);
    stereo.record({1, 2, 3, 4});
    wave().setRamp(stereo.data, 1, {-2, 5}, {0, 40});
    wave().offsetRange(stereo.data, 0, {1, INT_MAX}, 1);
    wave().offsetRange(stereo.data, 2, {0, 2}, 1);
    EXPECT_EQ(stereo.samples(), (Samples{1, 20, 4, 30}));
    EXPECT_EQ(wave().getSample(stereo.data, 0, -1), 0);
    EXPECT_EQ(wave().appendRamp(stereo.data, 0, 4, {0, 1}), 2);
    EXPECT_EQ(wave().appendRamp(stereo.data, 0, 4, {0, 1}), 0);
    EXPECT_EQ(stereo.samples(), (Samples{1, 20, 4, 30, 0.25, 0, 0.5, 0}));
}

TEST(Tables, EditsUnderOneGuardAreOneCommitAndGuardsNestInAnyOrder)
{
    SampledTrack mono(8, 1);
    mono.record({0, 0, 0, 0});
    int commits = 0;
    tavoTrack_addListener(mono.track, &commits,
                          [](void* count, TavoTrack*, int, int, uint32_t) { ++*static_cast<int*>(count); });
    {
        const DataRead outer(wave(), mono.data);
        const DataEdit edit(wave(), mono.data);
        wave().appendRamp(mono.data, 0, 1, {});
        for (int frame : {1, 4})
            wave().offsetRange(mono.data, 0, {frame, 1}, wave().getSample(mono.data, 0, 1) + 1);
        EXPECT_EQ(commits, 0);
    }
    EXPECT_EQ(commits, 1);
    EXPECT_EQ(mono.samples(), (Samples{0, 1, 0, 0, 2}));
    ASSERT_TRUE(mono.container->lock.tryLockWrite());
    mono.container->lock.unlock();
}

TEST(Tables, StatisticsLeaveOutWhatIsNotFinite)
{
    const auto& pixels = tableNamed<WexaPixelsInterface>("pixels");
    SampledTrack image(4, 4);
    EXPECT_EQ(pixels.getValueRange(image.data, {0, 4}), (ValueRange{0, 1}));
    image.record({NAN, 1, 5, -2, INFINITY, -INFINITY, 2, 2, 2, 2, 0, 0});
    const ValueExtrema extrema = pixels.getValueExtrema(image.data, {0, 4});
    EXPECT_EQ(extrema.outer, (ValueRange{-2, 5}));
    EXPECT_EQ(extrema.inner, (ValueRange{0, 2}));
    EXPECT_DOUBLE_EQ(pixels.getValueDeviation(image.data).mean, 1);
    EXPECT_DOUBLE_EQ(pixels.getValueDeviation(image.data).deviation, std::sqrt(46.0 / 12 - 1));
}

}

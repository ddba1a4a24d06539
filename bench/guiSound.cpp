// Sound and spectra on the screen, through the `itavo` box's own paint method. The first picture is compared
// with a plain loop over the samples, and all later pictures with copying the box's image to the screen.
// Eight channels are compared with one at the same zoom.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <juce_graphics/juce_graphics.h>

#include <random>

namespace {

struct Material
{
    int frames, channels, height;
};

constexpr Material mono{30'000'000, 1, 200}, eightChannels{26'460'000, 8, 200}, spectra{50'000, 512, 500};
constexpr int width = 1000, vectorSize = 64, roomToRecord = 1'000'000;

/** A container with one track of noise, a frame a ms. */
struct Sound
{
    explicit Sound(Material what) : material(what), owner(makeBox("a", "tavo sound"))
    {
        const int capacity = material.frames + roomToRecord / material.channels;
        tell(owner, "addtrack t " + std::to_string(capacity) + " " + std::to_string(material.channels));
        track = tavoContainer_getTrack(&maxTavo_findByName(gensym("sound"))->container, 0, 0);
        std::minstd_rand random;
        noise.resize(size_t(10'000 * material.channels));
        for (float& sample : noise) sample = std::uniform_real_distribution(-0.9f, 0.9f)(random);
        while (track->size < material.frames) record(std::min(10'000, material.frames - track->size));
    }
    ~Sound()
    {
        hide();
        host::deleteBox(owner);
    }

    void record(int frames)
    {
        tavoTrack_writeFrames(track, nullptr, noise.data(), -1, frames, false);
        tavoTrack_changed(track);
    }
    void show()
    {
        const std::string size = std::to_string(width + 2) + " " + std::to_string(material.height + 2);
        box = makeItavo("sound @autorefreshrate 0 @patching_rect 0 0 " + size);
        tell(box, "visiblecomponents none");
        host::paint(box);
    }
    void hide()
    {
        if (box) host::deleteBox(std::exchange(box, nullptr));
    }

    const Material material;
    t_object* const owner;
    t_object* box = nullptr;
    TavoTrack* track;
    std::vector<float> noise;
};

void plainLoop(benchmark::State& state, Material material)
{
    const Sound sound(material);
    const std::span samples(sound.track->data, size_t(material.frames) * size_t(material.channels));
    for (auto _ : state) {
        float least = 0, greatest = 0;
        for (const float sample : samples) {
            least = std::min(least, sample);
            greatest = std::max(greatest, sample);
        }
        benchmark::DoNotOptimize(greatest - least);
    }
}

void blit(benchmark::State& state)
{
    const juce::Image from(juce::Image::ARGB, width, mono.height, true), to = from.createCopy();
    juce::Graphics(from).fillAll(juce::Colours::white);
    juce::Graphics g(to);
    for (auto _ : state) g.drawImageAt(from, 0, 0);
}

/** Makes a box and paints it for the first time. */
void firstPicture(benchmark::State& state, Material material)
{
    Sound sound(material);
    sound.show(); // not measured, because the first box of a process also looks for fonts
    for (auto _ : state) {
        sound.hide();
        sound.show();
    }
}

void paintUnchanged(benchmark::State& state, Material material)
{
    Sound sound(material);
    sound.show();
    for (auto _ : state) host::paint(sound.box);
}

/** The argument is the number of frames shown. A box on the screen is painted whenever it asks for that. */
void scroll(benchmark::State& state, Material material)
{
    Sound sound(material);
    sound.show();
    for (int start = 0; auto _ : state) {
        start = (start + 37) % 1000;
        tell(sound.box,
             "domain bounds " + std::to_string(start) + " " + std::to_string(start + state.range(0)));
    }
}

/** The argument is the number of frames that the track has already. */
void recordVector(benchmark::State& state)
{
    Sound sound({int(state.range(0)), 1, mono.height});
    sound.show();
    tell(sound.box, "view 1 autobounds minmax");
    for (auto _ : state) {
        sound.record(vectorSize);
        host::pass(120);
    }
}

void drawWithPencil(benchmark::State& state)
{
    Sound sound(mono);
    sound.show();
    tell(sound.box, "tool draw");
    host::sendMouse(sound.box, "mousedown", {500, 100}, eLeftButton);
    for (int step = 0; auto _ : state) {
        ++step;
        host::sendMouse(sound.box, "mousedrag", {500.0 + step % 2, 80.0 + step % 40}, eLeftButton);
        host::settle();
    }
}

BENCHMARK(blit);
BENCHMARK_CAPTURE(plainLoop, mono, mono);
BENCHMARK_CAPTURE(firstPicture, mono, mono);
BENCHMARK_CAPTURE(paintUnchanged, mono, mono);
BENCHMARK_CAPTURE(scroll, mono, mono)
    ->Arg(50)
    ->Arg(190)
    ->Arg(1900)
    ->Arg(5000)
    ->Arg(100'000)
    ->Arg(250'000)
    ->Arg(900'000)
    ->Arg(29'000'000);
BENCHMARK(recordVector)->Arg(300'000)->Arg(mono.frames)->Iterations(200);
BENCHMARK(drawWithPencil);
BENCHMARK_CAPTURE(plainLoop, eightChannels, eightChannels);
BENCHMARK_CAPTURE(firstPicture, eightChannels, eightChannels);
BENCHMARK_CAPTURE(scroll, eightChannels, eightChannels)
    ->Arg(1900)
    ->Arg(100'000)
    ->Arg(250'000)
    ->Arg(900'000)
    ->Arg(26'000'000);
BENCHMARK_CAPTURE(plainLoop, spectra, spectra);
BENCHMARK_CAPTURE(firstPicture, spectra, spectra);
BENCHMARK_CAPTURE(scroll, spectra, spectra)->Arg(900)->Arg(49'000);

const Baselines baselines = {
    {"firstPicture/(.*)", "plainLoop/$1"},
    {"scroll/eightChannels/26000000", "scroll/mono/29000000"},
    {"scroll/eightChannels/(.*)", "scroll/mono/$1"},
    {"scroll/spectra/.*", "plainLoop/spectra"},
    {"(paintUnchanged|scroll|recordVector|drawWithPencil).*", "blit"},
};

}

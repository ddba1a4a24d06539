// An `itavo` box on a container of many buffers of four tracks: choosing the next buffer and painting, which
// should cost with thousands of buffers about what it costs with five. A summary should pay only for the
// thumbnails that are in sight and have changed.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <cmath>

namespace {

void fillTracks(TavoContainer& container)
{
    std::vector<float> wave(400);
    for (size_t i = 0; i < wave.size(); i++) wave[i] = 0.5f + 0.4f * std::sin(float(i) / 20);
    for (int buffer = 0; buffer < container.numBuffers; buffer++)
        for (int slot = 0; slot < container.numTracks; slot++) {
            TavoTrack* track = tavoContainer_getTrack(&container, buffer, slot);
            tavoTrack_writeFrames(track, nullptr, wave.data(), -1, int(wave.size()), false);
            tavoTrack_changed(track);
        }
}

/** Measures `step(box, container, number)` on a box that was sent the setting. */
template <typename Step>
void measure(benchmark::State& state, const char* setting, Step step)
{
    const auto numBuffers = state.range(0);
    t_object* owner = makeBox("a", "tavo takes");
    for (int track = 0; track < 4; track++) tell(owner, "addtrack 400");
    tell(owner, "numbuffers " + std::to_string(numBuffers));
    TavoContainer& container = maxTavo_findByName(gensym("takes"))->container;
    fillTracks(container);
    t_object* box = makeItavo("takes @patching_rect 0 0 1002 402");
    tell(box, setting);
    host::paint(box);

    for (int number = 0; auto _ : state) step(box, container, number++);
    host::deleteBox(box);
    host::deleteBox(owner);
}

void chooseNextBuffer(benchmark::State& state, const char* setting)
{
    // With many buffers, the choice begins in the middle, where the tabs scroll at every step.
    measure(state, setting, [](t_object* box, TavoContainer& container, int number) {
        tell(box,
             "bufferindex " + std::to_string((container.numBuffers / 2 + number) % container.numBuffers + 1));
    });
}

/** Twelve buffers are in sight. */
void changeBuffersOfSummary(benchmark::State& state)
{
    const int changed = int(state.range(1));
    measure(state, "view 1 interface summary", [=](t_object* box, TavoContainer& container, int) {
        for (int buffer = 0; buffer < changed; buffer++)
            tavoTrack_changed(tavoContainer_getTrack(&container, buffer, 1));
        tell(box, "view 1 selection 0");
        host::paint(box);
    });
}

void fewAndMany(benchmark::internal::Benchmark* run)
{
    run->Arg(5)->Arg(5000);
}

BENCHMARK_CAPTURE(chooseNextBuffer, tabs, "bufferchooser shape buttons")->Apply(fewAndMany);
BENCHMARK_CAPTURE(chooseNextBuffer, summary, "view 1 interface summary")->Arg(12)->Apply(fewAndMany);
BENCHMARK(changeBuffersOfSummary)
    ->ArgNames({"buffers", "changed"})
    ->ArgsProduct({{12, 5000}, {0, 1, 12}})
    ->Unit(benchmark::kMillisecond);

const Baselines baselines = {
    {"(.*/summary)/.*", "$1/12"},
    {"(.*)/5000", "$1/5"},
    {"(.*)/buffers:5000/(.*)", "$1/buffers:12/$2"},
    {"(.*/buffers:12)/.*", "$1/changed:0"},
};

}

// An `itavo` box on a container of many buffers of four tracks: choosing the next buffer and painting, which should
// cost with thousands of buffers about what it costs with five.

#include "bench/patch.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "gui/box/itavoClass.h"
#include "host/src/screen.h"

#include <cmath>

namespace {

void send(t_object* box, const std::string& text)
{
    Message(text.c_str()).sendTo(box);
    host::settle();
}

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

void chooseNextBuffer(benchmark::State& state, const char* setting)
{
    const auto numBuffers = state.range(0);
    t_object* owner = makeBox("a", "tavo takes");
    [[maybe_unused]] static const bool isSetUp = (itavo_initClass(), true);
    for (int track = 0; track < 4; track++) send(owner, "addtrack 400");
    send(owner, "numbuffers " + std::to_string(numBuffers));
    fillTracks(maxTavo_findByName(gensym("takes"))->container);
    t_object* box = makeBox("v", "itavo takes @patching_rect 0 0 1002 402");
    send(box, setting);
    host::paint(box);

    // With many, far enough in for the tabs to scroll at every step.
    long step = 0;
    for (auto _ : state)
        send(box, "bufferindex " + std::to_string((numBuffers / 2 + step++) % numBuffers + 1));
    host::deleteBox(box);
    host::deleteBox(owner);
}

void fewAndMany(benchmark::internal::Benchmark* run)
{
    run->Arg(5)->Arg(5000)->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(chooseNextBuffer, tabs, "bufferchooser shape buttons")->Apply(fewAndMany);

}

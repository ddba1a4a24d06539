// Whole runs of `tavo.process` through the built externals, from the bang to "alldone": ten minutes of audio
// through `gain` against a plain loop, and a container of many short buffers. The times are real ones.

#include "bench/patch.h"
#include "processing/objects/classes.h"

#include <filesystem>
#include <memory>

namespace {

// Times complete runs, in which a processing box is made, banged and deleted in each iteration,
// while the container with its input is made before the loop and freed after it. Boxes are
// created, messaged and deleted inside host::perform, for which the helpers send, newBox and
// freeBox are wrappers. The first newBox also starts the host and registers the classes.
constexpr int tenMinutes = 10 * 60 * 44100;

void send(t_object* box, const std::string& text)
{
    host::perform([&] { Message(text.c_str()).sendTo(box); });
}

t_object* newBox(const char* name, const std::string& text)
{
    // Runs once, with the first box. The host must be running before the folder is added, and the
    // folder is found from the executable's own place, so the working directory doesn't matter.
    static const bool loaded = [] {
        patch();
        host::addExternalFolder(std::filesystem::read_symlink("/proc/self/exe").parent_path() /
                                "../externals");
        tavoprocess_initClass();
        return true;
    }();
    t_object* box = nullptr;
    // The result is read right after this call, so host::perform must have run the function by the
    // time it returns.
    host::perform([&] { box = loaded ? makeBox(name, text.c_str()) : nullptr; });
    return box;
}

void freeBox(t_object* box)
{
    host::perform([=] { host::deleteBox(box); });
}

void plainLoop(benchmark::State& state)
{
    const std::vector<float> input(tenMinutes, 0.5f);
    float factor = 2;
    // Hides the value from the compiler, which could otherwise build the multiplication by 2 into
    // the loop.
    benchmark::DoNotOptimize(factor);
    for (auto _ : state) {
        // The memory is new in each pass and isn't filled with zeros first, so the loop pays for
        // touching fresh memory just as a new box does.
        const auto output = std::make_unique_for_overwrite<float[]>(tenMinutes);
        for (size_t i = 0; i < input.size(); i++) output[i] = input[i] * factor;
        benchmark::DoNotOptimize(output.get());
    }
    state.SetItemsProcessed(state.iterations() * tenMinutes);
}
BENCHMARK(plainLoop)->UseRealTime();

/** Each run is a new box's, so its output is fresh memory. The argument is "maxframes". */
void gain(benchmark::State& state)
{
    t_object* container = newBox("c", "tavo sound");
    send(container, "addtrack x " + std::to_string(tenMinutes));
    send(container, "track x size " + std::to_string(tenMinutes));
    for (auto _ : state) {
        t_object* box = newBox("p", "tavo.process sound x gain @gain.factor 2 @maxframes " +
                                        std::to_string(state.range(0)));
        send(box, "bang");
        freeBox(box);
    }
    state.SetItemsProcessed(state.iterations() * tenMinutes);
    freeBox(container);
}
// Real time is needed because the default is the CPU time of the measuring thread, which leaves
// out work done on other threads.
BENCHMARK(gain)->Arg(16384)->Arg(256)->UseRealTime();

void manyBuffers(benchmark::State& state)
{
    t_object* container = newBox("c", "tavo sounds");
    send(container, "addtrack x 100");
    send(container, "numbuffers " + std::to_string(state.range(0)));
    // All sizes are set within one call of host::perform instead of one call per buffer. Buffers
    // count from 1 in messages, so 500 buffers are 1 to 500.
    host::perform([&] {
        for (int b = 1; b <= state.range(0); b++)
            Message(("buffer " + std::to_string(b) + " track x size 100").c_str()).sendTo(container);
    });
    for (auto _ : state) {
        t_object* box = newBox("p", "tavo.process sounds x gain");
        send(box, "bang");
        freeBox(box);
    }
    // Items are buffers here, not samples. The rates for 500 and 5000 are equal if the cost per
    // buffer doesn't grow with their number.
    state.SetItemsProcessed(state.iterations() * state.range(0));
    freeBox(container);
}
BENCHMARK(manyBuffers)->Arg(500)->Arg(5000)->UseRealTime();

const Baselines baselines = {
    {"gain/.*", "plainLoop"},
    {"manyBuffers/.*", "manyBuffers/500"},
};

}

// Folders of 500 and 5,000 short sounds, read while ten boxes share the container. A file should cost the
// same in both.

#include "bench/patch.h"

#include <filesystem>

namespace {

const std::filesystem::path folder = std::filesystem::temp_directory_path() / "containerFolderBench";

t_object* firstOfTenBoxes()
{
    // The initialiser runs once, however often the library calls the measurements. It makes nine
    // other boxes and the first, and all cases then share these ten.
    static t_object* const first = [] {
        for (int i = 1; i < 10; ++i) makeBox(("other" + std::to_string(i)).c_str(), "tavo sounds");
        return makeBox("first", "tavo sounds");
    }();
    return first;
}

void readFolder(benchmark::State& state, const char* options)
{
    t_object* box = firstOfTenBoxes();
    std::filesystem::create_directory(folder);
    tell(box, "addtrack sound 2205 @samplerate 44100");
    tell(box, "track sound size 2205");
    tell(box, "writetrack sound " + (folder / "0.wav").string());
    // All names lead to the content of one file, so 5,000 sounds take the space of one. Making a
    // link throws if its name exists, so the folder must be gone from the run before, which
    // remove_all sees to.
    for (int i = 1; i < state.range(); ++i)
        std::filesystem::create_hard_link(folder / "0.wav", folder / (std::to_string(i) + ".wav"));

    for (auto _ : state) {
        tell(box, "clearall");
        tell(box, "readfolder " + folder.string() + " " + options);
    }
    // With files as items, the two sizes are compared by the time for one file.
    state.SetItemsProcessed(state.iterations() * state.range());
    tell(box, "clearall");
    std::filesystem::remove_all(folder);
}

void twoSizes(benchmark::internal::Benchmark* measurement)
{
    // A fixed count keeps the library from repeating the slow cases until it has enough time.
    measurement->Arg(500)->Arg(5000)->Iterations(2);
}

BENCHMARK_CAPTURE(readFolder, namedBuffers, "@name audio @buffername filename")->Apply(twoSizes);
BENCHMARK_CAPTURE(readFolder, unnamedTracks, "@buffername filename")->Apply(twoSizes);
BENCHMARK_CAPTURE(readFolder, oneBuffer, "@name filename")->Apply(twoSizes);
BENCHMARK_CAPTURE(readFolder, joined, "@name audio @concat 1")->Apply(twoSizes);

// For example, readFolder/joined/5000 is held against readFolder/joined/500. The iterations that a
// run's full name may show are not part of the name matched here.
const Baselines baselines = {{"(.*)/5000", "$1/500"}};

}

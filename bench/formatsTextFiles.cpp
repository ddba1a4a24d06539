// Tables of text and JSON files of 100,000 and a million frames, whose speeds should be the same. The table
// is measured against std::from_chars over its bytes, which are in memory already.

#include "bench/figures.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "formats/json/file.h"
#include "formats/text/file.h"
#include "formats/wholeFile.h"

#include <charconv>
#include <cmath>

namespace {

// Each benchmark hands a reader or writer to measure, which times it in every iteration and turns
// the size of the file at path into bytes per second. Readers find a file made beforehand by
// writeTable or from makeValues, while writers make it in the timed work. All of them share the
// one path, so they must run one after another.
const std::string path = std::filesystem::temp_directory_path() / "formatsTextFilesBench";

TavoOwnedContainer makeValues(int numFrames, int cols)
{
    TavoOwnedContainer container(tavoContainer_new());
    TavoTrack* track = tavoTrack_new(numFrames, 1, cols, TavoExtraNone, false, false);
    tavoTrack_setSize(track, numFrames);
    for (int i = 0; i < numFrames * cols; ++i) track->data[i] = 1000 * std::sin(float(i));
    tavoContainer_addTrack(container.get(), 0, track, gensym("values"));
    return container;
}

/** Four columns of short numbers, as people have them. */
void writeTable(int numFrames)
{
    // The stream closes on return, so whoever opens the path next finds the whole table. Its first
    // row is 0 841.471 909.297 141.12.
    std::ofstream file(path);
    for (int i = 0; i < 4 * numFrames; ++i) file << 1000 * std::sin(float(i)) << (i % 4 == 3 ? '\n' : ' ');
}

template <typename Work>
void measure(benchmark::State& state, Work work)
{
    for (auto _ : state) {
        // A new container for every pass keeps one read from adding to the result of the last.
        const TavoOwnedContainer container(tavoContainer_new());
        TavoFileTarget target{container.get()};
        if (work(target) != 0) std::abort();
    }
    // The size has to be taken before the file is removed.
    state.SetBytesProcessed(state.iterations() * int64_t(std::filesystem::file_size(path)));
    std::filesystem::remove(path);
}

void readText(benchmark::State& state)
{
    writeTable(int(state.range()));
    measure(state, [](TavoFileTarget& target) { return tavoText_read(target, path.c_str(), {}, nullptr); });
}

void readFromChars(benchmark::State& state)
{
    writeTable(int(state.range()));
    const std::string text = *tavoFile_readWhole(path.c_str());
    measure(state, [&](TavoFileTarget&) {
        double value = 0.0;
        // The pointer returned is just behind the number, and adding one skips the space or
        // newline there. The last number has a newline too, so at then equals end and the loop
        // stops.
        for (const char *at = text.data(), *end = at + text.size(); at < end; benchmark::DoNotOptimize(value))
            at = std::from_chars(at, end, value).ptr + 1;
        return 0;
    });
}

void writeText(benchmark::State& state)
{
    const TavoOwnedContainer values = makeValues(int(state.range()), 4);
    measure(state, [&](TavoFileTarget&) { return tavoText_write(values.get(), 0, 0, path.c_str(), {}, {}); });
}

void readJson(benchmark::State& state)
{
    tavoJson_write(makeValues(int(state.range()), 1).get(), -1, -1, path.c_str(), {});
    measure(state, [](TavoFileTarget& target) { return tavoJson_read(target, path.c_str()); });
}

void writeJson(benchmark::State& state)
{
    const TavoOwnedContainer values = makeValues(int(state.range()), 1);
    measure(state, [&](TavoFileTarget&) { return tavoJson_write(values.get(), -1, -1, path.c_str(), {}); });
}

void twoSizes(benchmark::internal::Benchmark* measurement)
{
    measurement->Arg(100000)->Arg(1000000);
}

BENCHMARK(readText)->Apply(twoSizes);
BENCHMARK(readFromChars)->Apply(twoSizes);
BENCHMARK(writeText)->Apply(twoSizes);
BENCHMARK(readJson)->Apply(twoSizes);
BENCHMARK(writeJson)->Apply(twoSizes);

const bool keepsMemory = keepFreedMemory();

// Reading text is set against readFromChars at the same count, and the others against their own
// smaller run, so writeText/1000000 goes with writeText/100000.
const Baselines baselines = {
    {"readText/(.*)", "readFromChars/$1"},
    {"(writeText|readJson|writeJson)/.*", "$1/100000"},
};

}

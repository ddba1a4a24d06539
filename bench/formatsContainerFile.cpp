// Writes and reads a minute of audio in a container file, which holds a frame of 48 bytes for every sample: as
// one track, and as four that were recorded together, whose frames alternate. The baseline is one fwrite or
// fread of the same bytes for each frame.

#include "bench/figures.h"
#include "bench/plainFile.h"
#include "core/container/record.h"
#include "core/container/tracks.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/record.h"
#include "formats/container/file.h"

#include <filesystem>
#include <string>
#include <vector>

namespace {

constexpr int numFrames = 60 * 44100;

const std::string path = std::filesystem::temp_directory_path() / "formatsContainerFileBench.tavo";

struct Container
{
    Container() { tavoContainer_init(&container); }
    ~Container() { tavoContainer_deinit(&container); }
    TavoContainer container;
};

/** Stereo: with one channel, frames have the same size. */
void fill(TavoContainer* container, int numTracks)
{
    const std::vector<float> samples(2 * size_t(numFrames), 0.5f);
    for (int t = 0; t < numTracks; ++t) {
        TavoTrack* track = tavoTrack_new(numFrames / numTracks, 1, 2, 0, false, false);
        tavoTrack_writeFrames(track, nullptr, samples.data(), -1, numFrames / numTracks, false);
        tavoTrack_commit(track);
        tavoContainer_addTrack(container, 0, track, gensym(std::to_string(t).c_str()));
    }
}

void writeFile(const TavoContainer& container)
{
    TavoFileOptions options;
    tavoAudioFile_initOptions(&options);
    if (tavoSdif_writeContainer(&container, -1, -1, path.c_str(), &options) != 0) std::abort();
}

void countBytes(benchmark::State& state)
{
    state.SetBytesProcessed(state.iterations() * numFrames * int64_t(plainFrameSize));
}

void writeContainer(benchmark::State& state)
{
    Container audio;
    fill(&audio.container, int(state.range()));
    for (auto _ : state) writeFile(audio.container);
    countBytes(state);
}
BENCHMARK(writeContainer)->ArgName("tracks")->Arg(1)->Arg(4);

void writeSameBytes(benchmark::State& state)
{
    for (auto _ : state) writePlainFrames(path, numFrames);
    countBytes(state);
}
BENCHMARK(writeSameBytes);

void readContainer(benchmark::State& state)
{
    Container audio;
    fill(&audio.container, int(state.range()));
    writeFile(audio.container);
    for (auto _ : state) {
        Container read;
        TavoFileTarget target{&read.container};
        if (tavoSdif_readContainer(target, path.c_str(), nullptr) != 0) std::abort();
        if (tavoContainer_getTrack(&read.container, 0, 0)->size != numFrames / state.range()) std::abort();
    }
    countBytes(state);
}
BENCHMARK(readContainer)->ArgName("tracks")->Arg(1)->Arg(4);

void readSameBytes(benchmark::State& state)
{
    for (auto _ : state) benchmark::DoNotOptimize(readPlainFrames(path));
    countBytes(state);
}
BENCHMARK(readSameBytes);

const Baselines baselines = {{"(read|write)Container.*", "$1SameBytes"}};

}

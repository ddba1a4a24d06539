// Ten minutes of stereo sound as WAV and FLAC files, read and written by us and by libsndfile.
//
// A reader of ours makes its track, and the system hands out those pages only when they are touched. So both
// sides read into memory that the allocator has used before and is told to keep.

#include "bench/figures.h"
#include "core/track/record.h"
#include "formats/audio/file.h"

#include <sndfile.h>

#include <cmath>
#include <filesystem>
#include <random>
#include <vector>

namespace {

constexpr int rate = 44100;
constexpr int numFrames = 600 * rate;

struct Format
{
    const char* name;
    int code;

    std::string path() const { return std::filesystem::temp_directory_path() / name; }
};
constexpr Format wav{"formatsAudioFileBench.wav", SF_FORMAT_WAV};
constexpr Format flac{"formatsAudioFileBench.flac", SF_FORMAT_FLAC};

/** A tone with some noise, so that there is something to compress. */
const std::vector<float>& sound()
{
    static const std::vector<float> samples = [] {
        benchmark::DoNotOptimize(std::vector<float>(12 * size_t(numFrames), 1.f));
        std::vector<float> made(2 * size_t(numFrames));
        std::minstd_rand noise;
        for (size_t i = 0; i < made.size(); ++i)
            made[i] = 0.5f * std::sin(float(i % 44100) * 0.03f) + float(noise() % 1000) * 1e-5f;
        return made;
    }();
    return samples;
}

void writeWithLibsndfile(const Format& format)
{
    SF_INFO info{};
    info.samplerate = rate;
    info.channels = 2;
    info.format = format.code | SF_FORMAT_PCM_16;
    SNDFILE* file = sf_open(format.path().c_str(), SFM_WRITE, &info);
    if (sf_writef_float(file, sound().data(), numFrames) != numFrames) std::abort();
    sf_write_sync(file);
    sf_close(file);
}

TavoOwnedContainer readTrack(const Format& format)
{
    TavoOwnedContainer container(tavoContainer_new());
    TavoFileTarget target{container.get()};
    if (tavoAudioFile_read(target, format.path().c_str(), nullptr, {}) != 0) std::abort();
    return container;
}

template <typename Work>
void measure(benchmark::State& state, const Format& format, Work work)
{
    writeWithLibsndfile(format);
    const TavoOwnedContainer container = readTrack(format);
    for (auto _ : state) work(container.get());
    std::filesystem::remove(format.path());
}

void readSound(benchmark::State& state, Format format)
{
    measure(state, format, [&](auto) { readTrack(format); });
}

void readBaseline(benchmark::State& state, Format format)
{
    measure(state, format, [&](auto) {
        SF_INFO info{};
        SNDFILE* file = sf_open(format.path().c_str(), SFM_READ, &info);
        std::vector<float> samples(2 * size_t(info.frames));
        if (sf_readf_float(file, samples.data(), info.frames) != numFrames) std::abort();
        sf_close(file);
    });
}

void writeSound(benchmark::State& state, Format format)
{
    measure(state, format, [&](const TavoContainer* container) {
        std::filesystem::remove(format.path()); // as libsndfile does, whose new file then takes its pages
        if (tavoAudioFile_write(container, 0, 0, format.path().c_str(), {}) != 0) std::abort();
    });
}

void writeBaseline(benchmark::State& state, Format format)
{
    measure(state, format, [&](auto) { writeWithLibsndfile(format); });
}

void briefly(benchmark::internal::Benchmark* measurement)
{
    measurement->Iterations(3);
}

BENCHMARK_CAPTURE(readSound, wav, wav)->Apply(briefly);
BENCHMARK_CAPTURE(readBaseline, wav, wav)->Apply(briefly);
BENCHMARK_CAPTURE(writeSound, wav, wav)->Apply(briefly);
BENCHMARK_CAPTURE(writeBaseline, wav, wav)->Apply(briefly);
BENCHMARK_CAPTURE(readSound, flac, flac)->Apply(briefly);
BENCHMARK_CAPTURE(readBaseline, flac, flac)->Apply(briefly);
BENCHMARK_CAPTURE(writeSound, flac, flac)->Apply(briefly);
BENCHMARK_CAPTURE(writeBaseline, flac, flac)->Apply(briefly);

const bool keepsMemory = keepFreedMemory();

const Baselines baselines = {{"(read|write)Sound/(.*)", "$1Baseline/$2"}};

}

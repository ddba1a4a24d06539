// Measures messages on long tracks, each against the plain memory access that it can't be faster than.

#include "bench/figures.h"
#include "core/support/atomValues.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/vocabulary/read.h"
#include "core/vocabulary/statistics.h"

#include <algorithm>
#include <memory>
#include <random>
#include <vector>

namespace {

constexpr int longTrack = 10'000'000;

// Lets a unique_ptr release a track with the function made for it, however the measurement ends.
struct FreeTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_free(track); }
};
using Track = std::unique_ptr<TavoTrack, FreeTrack>;

// The seed is fixed, so every call with the same sizes gives the same numbers, from just above 0
// to about 2.15. Without a capacity, or with one below the frames, the track is just as long as
// its frames.
Track makeNoise(int frames, int cols = 1, bool timeTagged = false, int capacity = 0)
{
    Track track(tavoTrack_new(std::max(capacity, frames), 1, cols, 0, timeTagged, false));
    tavoTrack_setSize(track.get(), frames);
    std::minstd_rand random(1);
    // The count is widened before the multiplication, so that many columns can't overflow an int.
    std::generate_n(track->data, size_t(frames) * cols, [&] { return float(random()) * 1e-9f; });
    if (timeTagged)
        for (int i = 0; i < frames; ++i) track->timeTags[i] = i;
    return track;
}

void countBytes(benchmark::State& state, int64_t bytes)
{
    state.SetBytesProcessed(state.iterations() * bytes);
}

/** Reads a column as fast as memory gives it: the bound for statistics. */
void readMemory(benchmark::State& state)
{
    const Track track = makeNoise(longTrack);
    for (auto _ : state) {
        // Each 64-bit word covers two floats, so the column has 5,000,000 words, which eight lanes
        // read in 625,000 steps with none left over. Exclusive or on integers may be reordered
        // freely, unlike a sum of floats, so the compiler can use wide registers.
        uint64_t lanes[8] = {};
        const auto* words = reinterpret_cast<const uint64_t*>(track->data);
        for (int i = 0; i < longTrack / 2; i += 8)
            for (int lane = 0; lane < 8; ++lane) lanes[lane] ^= words[i + lane];
        // Without a use of the lanes, the compiler could remove the whole loop.
        benchmark::DoNotOptimize(lanes);
    }
    countBytes(state, longTrack * sizeof(float));
}

void statistic(benchmark::State& state, TavoStatisticMsg* message, int cols)
{
    // The amount of data stays the same whatever the columns: 20 columns have 500,000 frames,
    // again 10,000,000 floats. So the bytes can be compared with those of readMemory.
    const int frames = longTrack / cols;
    const Track track = makeNoise(frames, cols);
    // The message gets the addresses of both variables, so that a list made in one iteration is
    // there for the next. It belongs to this function, which frees it once after the loop.
    int capacity = 0;
    t_atom* list = nullptr;
    for (auto _ : state) message(track.get(), TavoAll, TavoAll, 0, nullptr, {nullptr, &capacity, &list});
    sysmem_freeptr(list);
    countBytes(state, int64_t(frames) * cols * sizeof(float));
}

/** The median of shorter and longer columns: time grows with the length. */
void median(benchmark::State& state)
{
    const auto frames = int(state.range(0));
    const Track track = makeNoise(frames);
    int capacity = 0;
    t_atom* list = nullptr;
    for (auto _ : state)
        tavoTrackMsg_getMedian(track.get(), TavoAll, TavoAll, 0, nullptr, {nullptr, &capacity, &list});
    sysmem_freeptr(list);
    // Frames are the items, so the ratio shows how much more each frame costs in a longer column.
    state.SetItemsProcessed(state.iterations() * frames);
}

void writeAtoms(benchmark::State& state)
{
    std::vector<t_atom> atoms(size_t(state.range(0)));
    for (auto _ : state) {
        // Writes one float atom for each element, which is the least that building a list of this
        // length takes.
        for (t_atom& atom : atoms) tavoAtom_setFloat(&atom, 0.5);
        benchmark::DoNotOptimize(atoms.data());
        // Together with the line before, this forces the atoms to be written in every iteration,
        // although the values never change.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void readList(benchmark::State& state)
{
    const Track track = makeNoise(int(state.range(0)));
    int capacity = 0;
    t_atom* list = nullptr;
    const auto read = [&] {
        tavoTrackMsg_getMatrix(track.get(), TavoAll, TavoAll, 0, nullptr, {nullptr, &capacity, &list}, false);
        benchmark::ClobberMemory();
    };
    read(); // makes the list, as the baseline has its own already
    for (auto _ : state) read();
    sysmem_freeptr(list);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

/** Two tracks whose frames alternate, the worst case. */
void mergeByTime(benchmark::State& state)
{
    const auto frames = int(state.range(0));
    const Track further = makeNoise(frames, 1, true);
    // The other track has whole numbers as tags, so the merged order is 0, 0.5, 1, 1.5 and so on,
    // and the source changes with every frame.
    for (int i = 0; i < frames; ++i) further->timeTags[i] += 0.5;
    for (auto _ : state) {
        state.PauseTiming();
        // A merged track can't be used again, so each iteration makes a new one while the clock
        // stands. It needs room for the frames of both tracks.
        const Track track = makeNoise(frames, 1, true, 2 * frames);
        state.ResumeTiming();
        tavoTrack_mergeByTime(track.get(), further.get());
    }
    // Counts all frames of the result, from both tracks.
    state.SetItemsProcessed(state.iterations() * frames * 2);
}

}

BENCHMARK(readMemory);
BENCHMARK_CAPTURE(statistic, mean, tavoTrackMsg_getMean, 1);
BENCHMARK_CAPTURE(statistic, minimum, tavoTrackMsg_getMin, 1);
BENCHMARK_CAPTURE(statistic, maximum, tavoTrackMsg_getMax, 1);
BENCHMARK_CAPTURE(statistic, deviation, tavoTrackMsg_getStddev, 1);
BENCHMARK_CAPTURE(statistic, mean of 20 columns, tavoTrackMsg_getMean, 20);
BENCHMARK(median)->Arg(1'000'000)->Arg(10'000'000);
// These lengths must be the same as those of readList, whose baselines are found by the same
// argument.
BENCHMARK(writeAtoms)->Arg(32767)->Arg(1'000'000);
BENCHMARK(readList)->Arg(32767)->Arg(1'000'000);
BENCHMARK(mergeByTime)->Arg(10'000)->Arg(1'000'000);

const bool keepsMemory = keepFreedMemory();

// The third rule passes the length on: readList/32767 is compared with writeAtoms/32767. The rules
// for median and mergeByTime name their smallest case, which must stay among the arguments above,
// or the figures are printed without a ratio.
const Baselines baselines = {
    {"statistic/.*", "readMemory"},
    {"median/.*", "median/1000000"},
    {"readList/(.*)", "writeAtoms/$1"},
    {"mergeByTime/.*", "mergeByTime/10000"},
};

// Compares the frames of a track with plain memory: writing them with a copy of the same numbers, and
// inserting and removing in the middle with a move.

#include "bench/figures.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "core/track/time.h"

#include <cstring>
#include <memory>
#include <vector>

namespace {

// At four bytes a float, one column of this length takes 40 MB.
constexpr int frames = 10'000'000;

struct FreeTrack
{
    void operator()(TavoTrack* track) const { tavoTrack_free(track); }
};
using Track = std::unique_ptr<TavoTrack, FreeTrack>;

// A tail of -1 stands for a track that isn't a ring. Each frame holds its own index, which a float
// can do exactly up to 2^24 = 16,777,216. Filling the track also touches its pages before the
// timing starts.
Track makeFull(int ringTail, bool timeTags)
{
    Track track(tavoTrack_newRing(frames, ringTail, 1, 1, 0, timeTags, false));
    tavoTrack_setSize(track.get(), frames);
    for (int i = 0; i < frames; ++i) {
        track->data[i] = float(i);
        if (timeTags) track->timeTags[i] = i;
    }
    return track;
}

// The count is 64 bits wide because 54 passes over 40 MB already exceed what an int can hold.
void countFloats(benchmark::State& state, int64_t n)
{
    state.SetBytesProcessed(state.iterations() * n * int64_t(sizeof(float)));
}

void copyMemory(benchmark::State& state)
{
    // Both vectors are filled, so that their pages are there before the first copy.
    std::vector<float> from(frames, 1.f), to(frames, 2.f);
    for (auto _ : state) {
        std::memcpy(to.data(), from.data(), frames * sizeof(float));
        // Makes the compiler assume that the memory is read, so that it can't drop the copy.
        benchmark::ClobberMemory();
    }
    countFloats(state, frames);
}
BENCHMARK(copyMemory);

/** Writes to a track in calls of as many frames as the argument says. */
void writeFrames(benchmark::State& state)
{
    const Track track = makeFull(-1, false);
    const std::vector<float> values(frames, 1.f);
    const int block = int(state.range(0));
    for (auto _ : state) {
        // The track is full from the start and again after each pass, so it is emptied before the
        // blocks are appended.
        tavoTrack_clear(track.get());
        // Blocks of 64 frames fit exactly, 156,250 times. The minimum matters for sizes that don't
        // divide the length: with 4,096, the last call would write 1,664 frames.
        for (int i = 0; i < frames; i += block)
            tavoTrack_writeFrames(track.get(), nullptr, values.data() + i, -1, std::min(block, frames - i),
                                  false);
        tavoTrack_commit(track.get());
    }
    countFloats(state, frames);
}
BENCHMARK(writeFrames)->Arg(frames)->Arg(64);

/** Writes to a full ring track, whose tail is as long as the argument says. */
void writeRing(benchmark::State& state)
{
    const Track track = makeFull(int(state.range(0)), false);
    const std::vector<float> values(frames, 1.f);
    // Nothing is cleared here: the ring stays full, and one call brings as many new frames as it
    // holds.
    for (auto _ : state) tavoTrack_writeFrames(track.get(), nullptr, values.data(), -1, frames, false);
    countFloats(state, frames);
}
BENCHMARK(writeRing)->Arg(1)->Arg(64)->Arg(4096);

void moveMemory(benchmark::State& state)
{
    std::vector<float> values(frames, 1.f);
    for (auto _ : state) {
        // Opens a gap of one float in the middle. Moving 4,999,999 floats to index 5,000,001 ends
        // just at the end of the vector, and the last float is lost. The ranges overlap, so this
        // must be a memmove.
        std::memmove(values.data() + frames / 2 + 1, values.data() + frames / 2,
                     (frames / 2 - 1) * sizeof(float));
        benchmark::ClobberMemory();
        std::memmove(values.data() + frames / 2, values.data() + frames / 2 + 1,
                     (frames / 2 - 1) * sizeof(float));
        benchmark::ClobberMemory();
    }
    // The two moves of nearly half the floats count as one pass over all of them.
    countFloats(state, frames);
}
BENCHMARK(moveMemory);

void removeAndInsert(benchmark::State& state)
{
    const Track track = makeFull(-1, false);
    for (auto _ : state) {
        // Removing comes first, as the full track has no free frame to insert into. The pair
        // leaves the size as it was.
        tavoTrack_removeFrames(track.get(), frames / 2, 1, 0.);
        tavoTrack_insertFrames(track.get(), frames / 2, 1, 0.);
    }
    countFloats(state, frames);
}
BENCHMARK(removeAndInsert);

/** A caller that walks forward and hands back the frame it had. */
void walkTags(benchmark::State& state)
{
    const Track track = makeFull(-1, true);
    double t = 0.;
    int i = -1;
    for (auto _ : state) {
        // The first call has no earlier frame to offer and passes -1. As tags are 1 apart and the
        // time moves by 0.7, the frame wanted is the same one or the next, except when the time
        // starts again at 0.
        i = tavoTrack_getCurrentIndex(track.get(), t, i);
        benchmark::DoNotOptimize(i);
        if ((t += 0.7) > frames) t = 0.;
    }
}
BENCHMARK(walkTags);

void jumpInTags(benchmark::State& state)
{
    const Track track = makeFull(-1, true);
    double t = 0.;
    for (auto _ : state) {
        benchmark::DoNotOptimize(tavoTrack_getCurrentIndex(track.get(), t, -1));
        // Subtracting the length instead of starting at 0 keeps the walk from repeating: after
        // eight steps the time is 9,876,542.4, and the ninth takes it to 1,111,110.2.
        if ((t += 1234567.8) > frames) t -= frames;
    }
}
BENCHMARK(jumpInTags);

// Neither walkTags nor jumpInTags reports a rate, so these two are compared by the time for one
// call.
const Baselines baselines = {
    {"write.*", "copyMemory"},
    {"removeAndInsert", "moveMemory"},
    {"walkTags", "jumpInTags"},
};

}

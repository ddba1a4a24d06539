// Measures containers of thousands of buffers, and merging by appending. The time for each item must not grow
// with the number of items.

#include "bench/figures.h"
#include "core/container/buffers.h"
#include "core/container/merge.h"
#include "core/container/tracks.h"
#include "core/track/copies.h"
#include "core/track/frames.h"
#include "core/track/record.h"

#include <string>
#include <vector>

namespace {

// Called before the timed loops, so that making the strings and symbols doesn't count.
std::vector<t_symbol*> makeNames(int n)
{
    std::vector<t_symbol*> names;
    for (int i = 0; i < n; i++) names.push_back(gensym(("buffer" + std::to_string(i)).c_str()));
    return names;
}

// The caller frees only the container. The tracks handed to it are not freed separately.
TavoContainer* makeContainer(int tracks)
{
    TavoContainer* container = tavoContainer_new();
    for (int t = 0; t < tracks; t++)
        tavoContainer_addTrack(container, 0, tavoTrack_new(1, 1, 1, 0, false, false), nullptr);
    return container;
}

// Makes a full track of four columns, whose time tags are 0, 1, 2 and so on. The size is set
// before the tags are written, so that the frames exist by then.
TavoTrack* makeTrack(int frames)
{
    TavoTrack* track = tavoTrack_new(frames, 1, 4, 0, true, false);
    tavoTrack_setSize(track, frames);
    for (int i = 0; i < frames; i++) track->timeTags[i] = i;
    return track;
}

// Each iteration starts with a new container, as the buffers of the one before would make it ever
// larger. Making and freeing it is timed too, and is spread over the buffers.
void addNamedBuffers(benchmark::State& state)
{
    const std::vector<t_symbol*> names = makeNames(int(state.range(0)));
    for (auto _ : state) {
        TavoContainer* container = makeContainer(2);
        for (t_symbol* name : names) tavoContainer_addBuffer(container, name);
        tavoContainer_free(container);
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

// Only the naming is timed. Every iteration needs a new container, as in the old one the buffers
// would have these names already.
void nameBuffers(benchmark::State& state)
{
    const std::vector<t_symbol*> names = makeNames(int(state.range(0)));
    for (auto _ : state) {
        state.PauseTiming();
        TavoContainer* container = tavoContainer_new();
        tavoContainer_setNumBuffers(container, int(names.size()));
        state.ResumeTiming();
        for (size_t i = 0; i < names.size(); i++) tavoContainer_setBufferName(container, int(i), names[i]);
        state.PauseTiming();
        tavoContainer_free(container);
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void appendTrack(benchmark::State& state)
{
    const int frames = int(state.range(0));
    TavoContainer* read = tavoContainer_new();
    tavoContainer_addTrack(read, 0, makeTrack(frames), nullptr);
    TavoContainer* container = tavoContainer_new();
    // Has room for twice the frames that one merge appends.
    tavoContainer_addTrack(container, 0, tavoTrack_new(2 * frames, 1, 4, 0, true, false), nullptr);
    tavoContainer_mergeTrack(container, 0, 0, read, 0, 0,
                             1); // the system hands out pages when they are touched
    for (auto _ : state) {
        // Empties the track that the last merge filled, so that each iteration appends the same
        // number of frames to the same memory. Otherwise the track would grow from one iteration
        // to the next.
        tavoTrack_clear(tavoContainer_getTrack(container, 0, 0));
        tavoContainer_mergeTrack(container, 0, 0, read, 0, 0, 1);
    }
    tavoContainer_free(container);
    tavoContainer_free(read);
    state.SetItemsProcessed(state.iterations() * frames);
}

void mergeByTime(benchmark::State& state)
{
    const int frames = int(state.range(0));
    // Both tracks get the same tags, so each tag occurs twice in the result, as in 0, 0, 1, 1.
    // That makes 2 * frames in all, for which the track has room.
    TavoTrack* further = makeTrack(frames);
    TavoTrack* track = tavoTrack_new(2 * frames, 1, 4, 0, true, false);
    tavoTrack_setSize(track, 2 * frames); // touches its pages
    for (auto _ : state) {
        // Puts the track back to its state before the merge, which changes it. This copy is part
        // of the measured time.
        tavoTrack_copyContent(track, further, frames);
        tavoTrack_mergeByTime(track, further);
    }
    tavoTrack_free(track);
    tavoTrack_free(further);
    // Counts the frames merged in, not the frames of the result.
    state.SetItemsProcessed(state.iterations() * frames);
}

}

BENCHMARK(addNamedBuffers)->Arg(500)->Arg(5000);
BENCHMARK(nameBuffers)->Arg(500)->Arg(5000)->Arg(50000);
BENCHMARK(appendTrack)->Arg(1000)->Arg(1000000);
BENCHMARK(mergeByTime)->Arg(1000)->Arg(1000000);

// Nobody reads the value: what matters is the call, which happens with the program's other static
// initialisers, before a measurement runs.
const bool keepsMemory = keepFreedMemory();

// nameBuffers/50000 is held against nameBuffers/500, for one item each. The smallest case fits its
// own rule and so serves as a baseline only, which is why the numbers here must be among the
// arguments above.
const Baselines baselines = {
    {"(addNamedBuffers|nameBuffers)/.*", "$1/500"},
    {"(appendTrack|mergeByTime)/.*", "$1/1000"},
};

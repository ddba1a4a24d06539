// A saved look of 64 views comes back into an `itavo` box, and is painted. The baseline is one rendering of
// the same box, which is the least that a restored look can cost.

#include "bench/screen.h"

namespace {

t_object* boxOf64Views()
{
    static t_object* box = [] {
        t_object* made = makeItavo("many @layout juxtaposed @patching_rect 0 0 1002 1402");
        for (int i = 0; i < 64; i++) tell(made, "addtrack 100");
        tell(made, "track 0 size 100");
        tell(made, "todict");
        host::paint(made);
        return made;
    }();
    return box;
}

void send(benchmark::State& state, const char* text)
{
    t_object* box = boxOf64Views();
    for (auto _ : state) tell(box, text);
}

BENCHMARK_CAPTURE(send, renderOnce, "forceredraw");
BENCHMARK_CAPTURE(send, restore, "fromdict");

const Baselines baselines = {{"send/restore", "send/renderOnce"}};

}

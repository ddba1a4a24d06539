// Scrolls and paints a matrix view. The cost should depend on its visible cells and not on the size of its
// track.

#include "bench/screen.h"

namespace {

void scrollAndPaint(benchmark::State& state)
{
    const std::string rows = std::to_string(state.range(0)), columns = std::to_string(state.range(1));
    t_object* owner = makeBox("a", "tavo cells");
    tell(owner, "addtrack t " + rows + " " + columns + " @info gui matrix");
    tell(owner, "track t size " + rows);
    tell(owner, "track t fill 0.1234567");
    t_object* box = makeItavo("cells @patching_rect 0 0 1002 402");
    tell(box, "view 1 selection " + std::to_string(state.range(0) - 1));
    host::paint(box);

    // The wheel goes to what was pressed last.
    const t_pt inside{500, 200};
    for (const char* event : {"mousedown", "mouseup"}) host::sendMouse(box, event, inside, eLeftButton);
    double turn = 1;
    for (auto _ : state) {
        host::sendWheel(box, inside, 0, 0, turn);
        host::settle();
        turn = -turn;
    }
    host::deleteBox(box);
    host::deleteBox(owner);
}

BENCHMARK(scrollAndPaint)
    ->ArgNames({"rows", "columns"})
    ->Args({20, 10})
    ->Args({1'000'000, 10})
    ->Args({20, 4096});

const Baselines baselines = {{"scrollAndPaint/.*", "scrollAndPaint/rows:20/columns:10"}};

}

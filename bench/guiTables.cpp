// A matrix view that is scrolled and painted, which should cost by its visible cells however large its track is.

#include "bench/patch.h"
#include "gui/box/itavoClass.h"
#include "host/src/screen.h"

namespace {

void send(t_object* box, const std::string& text)
{
    Message(text.c_str()).sendTo(box);
    host::settle();
}

void scrollAndPaint(benchmark::State& state)
{
    const std::string rows = std::to_string(state.range(0)), columns = std::to_string(state.range(1));
    t_object* owner = makeBox("a", "tavo cells");
    [[maybe_unused]] static const bool isSetUp = (itavo_initClass(), true);
    send(owner, "addtrack t " + rows + " " + columns + " @info gui matrix");
    send(owner, "track t size " + rows);
    send(owner, "track t fill 0.1234567");
    t_object* box = makeBox("v", "itavo cells @patching_rect 0 0 1002 402");
    send(box, "view 1 selection " + std::to_string(state.range(0) - 1));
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
    ->Args({20, 4096})
    ->Unit(benchmark::kMillisecond);

}

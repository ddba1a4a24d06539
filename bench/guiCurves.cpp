// Curves of very many points in an `itavo` box of 1000 x 200. `render` times the view alone; the baseline for
// a zoomed view is the track that has no more points than are shown.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "editors/framework/editor/editor.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

#include <random>

namespace {

constexpr int million = 1'000'000;

/** A noisy wave with a point every ms, of which the first so many are shown. */
struct CurveBox
{
    CurveBox(int points, int shown, const std::string& look)
    {
        box = makeItavo("curve @patching_rect 0 0 1002 202");
        tell("visiblecomponents none");
        tell("addtrack t " + std::to_string(points) + " 1 @timetagged 1");
        TavoTrack* track = tavoContainer_getTrack(&maxTavo_findByName(gensym("curve"))->container, 0, 0);
        std::minstd_rand random;
        for (double time = 0; time < points; ++time) {
            const float value =
                float(0.6 * std::sin(time / 50) + std::uniform_real_distribution(-0.3, 0.3)(random));
            tavoTrack_writeFrames(track, &time, &value, -1, 1, false);
        }
        tavoTrack_changed(track);
        host::paint(box);
        host::pass(200);
        tell("view 1 config \"" + look + ", bounds -1 1\"");
        tell("domain bounds 0 " + std::to_string(shown));
    }
    ~CurveBox() { host::deleteBox(box); }

    void tell(const std::string& text) const { ::tell(box, text); }

    t_object* box;
};

/** The arguments are the number of points in the track and in view. */
void render(benchmark::State& state, const char* look)
{
    const CurveBox curve(int(state.range(0)), int(state.range(1)), look);
    WexaEditor& view = *reinterpret_cast<ITavo*>(curve.box)->views->getEditor(ViewIndex(0));
    for (auto _ : state) view.renderImage();
}

/** One step of a continuous drag of 10,000 points, with its picture. */
void dragSelection(benchmark::State& state)
{
    const CurveBox curve(million, 20'000, "shape steps");
    curve.tell("continousediting 1");
    curve.tell("view 1 shape fixedsteps");
    host::sendMouse(curve.box, "mousedown", {500, 100}, eLeftButton);
    curve.tell("view 1 selection bounds 5000 15000");
    for (int step = 0; auto _ : state) {
        host::sendMouse(curve.box, "mousedrag", {500, 100.0 + ++step % 2}, eLeftButton);
        host::settle();
    }
}

void sizes(benchmark::internal::Benchmark* run)
{
    run->Args({1000, 1000})->Args({million, 1000})->Args({million, 20'000})->Args({million, million});
}

BENCHMARK_CAPTURE(render, lines, "shape lines")->Apply(sizes);
BENCHMARK_CAPTURE(render, envelope, "shape envelope")->Apply(sizes);
BENCHMARK_CAPTURE(render, steps, "shape steps")->Apply(sizes);
BENCHMARK_CAPTURE(render, peaks, "shape peaks")->Apply(sizes);
BENCHMARK(dragSelection);

const Baselines baselines = {
    {"render/(\\w+)/.*", "render/$1/1000/1000"},
    {"dragSelection", "render/steps/1000000/20000"},
};

}

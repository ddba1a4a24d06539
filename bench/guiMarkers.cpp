// Very many markers in an `itavo` box of 1000 x 200. The baseline for a zoomed view is the track that has no
// more markers than are shown.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/info.h"
#include "core/track/listeners.h"
#include "editors/framework/editor/editor.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

namespace {

constexpr int many = 100'000;

/** A labelled marker with a duration and a colour every ms, of which so many in the middle are shown. */
struct MarkersBox
{
    MarkersBox(int markers, int shown, const std::string& shape)
    {
        box = makeItavo("marks @patching_rect 0 0 1002 202");
        tell("visiblecomponents none");
        tell("addtrack t " + std::to_string(markers) +
             " 2 @timetagged 1 @extradata label @matrixcolnames duration color");
        track = tavoContainer_getTrack(&maxTavo_findByName(gensym("marks"))->container, 0, 0);
        for (int i = 0; i < markers; ++i) {
            const double time = i;
            const float values[] = {0.5f, float(i % 7)};
            tavoTrack_writeFrames(track, &time, values, -1, 1, false);
            tavoTrack_setLabel(track, i, gensym("onset"));
        }
        tavoTrack_changed(track);
        host::paint(box);
        host::pass(200);
        tell("view 1 shape " + shape);
        tell("domain bounds " + std::to_string((markers - shown) / 2) + " " +
             std::to_string((markers + shown) / 2));
    }
    ~MarkersBox() { host::deleteBox(box); }

    void tell(const std::string& text) const { ::tell(box, text); }

    t_object* box;
    TavoTrack* track;
};

/** The arguments are the number of markers in the track and in view. */
void render(benchmark::State& state, const char* shape)
{
    const MarkersBox markers(int(state.range(0)), int(state.range(1)), shape);
    WexaEditor& view = *reinterpret_cast<ITavo*>(markers.box)->views->getEditor(ViewIndex(0));
    for (auto _ : state) view.renderImage();
}

/** 10,000 markers go a pixel, past a hundred others, and the box is painted. */
void moveSelection(benchmark::State& state)
{
    const MarkersBox markers(many, many, "slight");
    markers.tell("continousediting 1");
    markers.tell("view 1 selection bounds 45000 54999");
    host::sendMouse(markers.box, "mousedown", {500, 100}, eLeftButton);
    double commits = 0;
    tavoTrack_addListener(markers.track, &commits,
                          [](void* count, auto...) { ++*static_cast<double*>(count); });
    for (int step = 0; auto _ : state) {
        host::sendMouse(markers.box, "mousedrag", {500.0 + ++step % 2, 100}, eLeftButton);
        host::settle();
    }
    tavoTrack_removeListener(markers.track, &commits);
    if (commits > double(state.iterations())) state.SkipWithError("more than one commit a step");
}

void sizes(benchmark::internal::Benchmark* run)
{
    run->Args({100, 100})->Args({many, 100})->Args({many, 1000})->Args({many, many});
}

BENCHMARK_CAPTURE(render, slight, "slight")->Apply(sizes);
BENCHMARK_CAPTURE(render, solid, "solid")->Apply(sizes);
BENCHMARK(moveSelection);

const Baselines baselines = {
    {"render/(\\w+)/.*", "render/$1/100/100"},
    {"moveSelection", "render/slight/100000/100000"},
};

}

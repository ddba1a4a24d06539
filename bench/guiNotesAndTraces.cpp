// Scores and traces in an `itavo` box of 1000 x 500. The baseline for a long track is the one that has no
// more frames than are shown, and for traces by "Index" the same track without that name.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"
#include "editors/framework/editor/editor.h"
#include "gui/box/itavo.h"
#include "gui/bridge/editorHost.h"

#include <numeric>
#include <random>

namespace {

using std::to_string;

constexpr int period = 10; // ms between frames

/** Frames of two columns, of which the last so many are shown. `fill(frame, values)` makes one. */
struct ShownTrack
{
    template <typename Fill>
    ShownTrack(int frames, int shown, int rows, const std::string& description, Fill fill)
    {
        box = makeItavo("shown @patching_rect 0 0 1002 502");
        tell("visiblecomponents none");
        tell("addtrack t " + to_string(frames) + " 2 " + to_string(rows) + " @timetagged 1 " + description);
        TavoTrack* track = tavoContainer_getTrack(&maxTavo_findByName(gensym("shown"))->container, 0, 0);
        std::vector<float> values(size_t(2 * rows));
        for (int frame = 0; frame < frames; ++frame) {
            const double time = frame * period;
            fill(frame, values);
            tavoTrack_writeFrames(track, &time, values.data(), -1, 1, false);
        }
        tavoTrack_changed(track);
        host::paint(box);
        host::pass(200);
        tell("domain bounds " + to_string((frames - shown) * period) + " " + to_string(frames * period));
    }
    ~ShownTrack() { host::deleteBox(box); }

    void tell(const std::string& text) const { ::tell(box, text); }
    WexaEditor& view() const { return *reinterpret_cast<ITavo*>(box)->views->getEditor(ViewIndex(0)); }

    t_object* box;
};

ShownTrack makeScore(int notes, int shown)
{
    return {notes, shown, 1, "@info gui score @matrixcolnames pitch duration",
            [](int frame, std::vector<float>& note) {
                note = {float(30 + frame % 61), 5 * period};
            }};
}

/** The arguments are the number of notes in the track and in view. */
void renderScore(benchmark::State& state, const char* shape)
{
    const ShownTrack score = makeScore(int(state.range(0)), int(state.range(1)));
    score.tell(std::string("view 1 shape ") + shape);
    for (auto _ : state) score.view().renderImage();
}

/** Every other one of so many notes passes its neighbours, there and back. */
void moveNotes(benchmark::State& state)
{
    const int notes = int(state.range(0));
    const ShownTrack score = makeScore(notes, notes);
    Indices selected;
    for (int index = 0; index < notes; index += 2) selected.push_back(index);
    score.view().setSelectedIndices(selected, false);
    for (bool back = false; auto _ : state) {
        const int arrow = std::exchange(back, !back) ? juce::KeyPress::leftKey : juce::KeyPress::rightKey;
        score.view().keyPressed({arrow, juce::ModifierKeys::commandModifier, 0});
    }
}

/** The arguments are the number of frames in the track and in view, and of rows. Numbered rows are
    shuffled. */
void renderTraces(benchmark::State& state, bool byIndex)
{
    const int rows = int(state.range(2));
    std::vector<int> numbers(size_t(rows), 0);
    std::iota(numbers.begin(), numbers.end(), 0);
    std::minstd_rand random;
    const auto fill = [&](int frame, std::vector<float>& values) {
        if (byIndex) std::ranges::shuffle(numbers, random);
        for (size_t row = 0; row < numbers.size(); ++row) {
            values[2 * row] = float(numbers[row]) / float(rows) + std::sin(float(frame) / 30) / 50;
            values[2 * row + 1] = float(numbers[row]);
        }
    };
    const ShownTrack traces(
        int(state.range(0)), int(state.range(1)), rows,
        std::string("@info gui traces @matrixcolnames value ") + (byIndex ? "Index" : "other"), fill);
    traces.tell("view 1 bounds 0 1");
    for (auto _ : state) traces.view().renderImage();
}

BENCHMARK_CAPTURE(renderScore, pianoroll, "pianoroll")
    ->Args({200, 200})
    ->Args({1'000'000, 200})
    ->Args({100'000, 100'000});
BENCHMARK_CAPTURE(renderScore, staves, "staves")->Args({200, 200})->Args({100'000, 100'000});
BENCHMARK(moveNotes)->Arg(20'000);
BENCHMARK_CAPTURE(renderTraces, byRow, false)
    ->Args({100, 100, 100})
    ->Args({100, 100, 1000})
    ->Args({100, 100, 4000});
BENCHMARK_CAPTURE(renderTraces, byIndex, true)
    ->Args({100, 100, 100})
    ->Args({100, 100, 1000})
    ->Args({100, 100, 4000})
    ->Args({100'000, 100, 100})
    ->Args({100'000, 100'000, 100});

const Baselines baselines = {
    {"renderScore/(\\w+)/.*", "renderScore/$1/200/200"},
    {"moveNotes/.*", "renderScore/pianoroll/200/200"},
    {"renderTraces/byIndex/100/(.*)", "renderTraces/byRow/100/$1"},
    {"renderTraces/byIndex/.*", "renderTraces/byIndex/100/100/100"},
};

}

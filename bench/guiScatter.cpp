// A scatter plot of 100,000 points, 4 pixels large, through the `itavo` box's own paint method. The baseline
// is JUCE filling as many ellipses.

#include "bench/screen.h"
#include "container/data/maxTavo.h"
#include "core/track/frames.h"
#include "core/track/listeners.h"

#include <juce_graphics/juce_graphics.h>

#include <random>

namespace {

// A Cloud fills a track with random points and shows it in a box, and the benchmarks then repeat
// one action on it: announcing a change, adding a point, dragging a selection or moving the
// cursor. Filling and the first painting happen in its constructor, outside the timed loop. The
// mouse benchmarks press once beforehand and do not release, so that the timed events continue one
// drag. fillEllipses needs no Cloud and serves as the yardstick.
constexpr int numPoints = 100'000, width = 1000, height = 500;

/** Points with x, y, a size and a shade, in a box that is on the screen. */
struct Cloud
{
    Cloud() : owner(makeBox("a", "tavo cloud"))
    {
        // There is room for twice numPoints, which leaves appendToPicture 100,000 frames to add.
        Message("addtrack t 200000 4 @matrixcolnames x y size shade").sendTo(owner);
        track = tavoContainer_getTrack(&maxTavo_findByName(gensym("cloud"))->container, 0, 0);
        append(numPoints);
        box = makeItavo("cloud @autorefreshrate 0 @patching_rect 0 0 1002 502");
        for (const char* text : {"visiblecomponents none", "view 1 interface scatterplot",
                                 "domain bounds 0 1", "view 1 bounds 0 1", "view 1 paramcol size size"})
            tell(text);
        host::paint(box);
    }
    ~Cloud()
    {
        // The box shows the owner's container, so it goes first.
        host::deleteBox(box);
        host::deleteBox(owner);
    }

    void append(int count)
    {
        for (std::uniform_real_distribution<float> any; count > 0; --count) {
            const float frame[] = {any(random), any(random), 4, any(random)};
            tavoTrack_writeFrames(track, nullptr, frame, -1, 1, false);
        }
        // One notification covers all the frames just written, however many they are.
        tavoTrack_changed(track);
    }
    void tell(const std::string& text) const { ::tell(box, text); }
    void mouse(const char* event, double x, double y) const
    {
        host::sendMouse(box, event, {x, y}, eLeftButton);
        host::settle();
    }
    /** Selects a tenth of the points, and presses one of them. */
    void grabMany() const
    {
        std::string selection = "view 1 selection";
        for (int i = 0; i < numPoints / 10; ++i) selection += " " + std::to_string(numPoints - 1 - i);
        tell(selection);
        const float* last = tavoTrack_frameValues(track, numPoints - 1);
        // Both ranges in view are 0 to 1 and y points upwards, so a point at 0.25, 0.75 is pressed
        // at pixel 250, 125. Its index is the first in the selection, so the press is on a
        // selected point.
        mouse("mousedown", last[0] * width, (1 - last[1]) * height);
    }

    std::minstd_rand random;
    t_object* const owner;
    t_object* box;
    TavoTrack* track;
};

void fillEllipses(benchmark::State& state)
{
    const juce::Image image(juce::Image::ARGB, width, height, true);
    juce::Graphics g(image);
    std::minstd_rand random;
    for (auto _ : state)
        for (int i = 0; i < numPoints; ++i)
            g.fillEllipse(float(random() % width), float(random() % height), 4, 4);
}

void changeToPicture(benchmark::State& state, const char* look)
{
    Cloud cloud;
    cloud.tell(look);
    for (auto _ : state) {
        // No value is altered, so every pass handles the same 100,000 points.
        tavoTrack_changedWithFlags(cloud.track, TavoTrackDataChanged);
        host::pass(120);
    }
}

void appendToPicture(benchmark::State& state)
{
    Cloud cloud;
    for (auto _ : state) {
        cloud.append(1);
        host::pass(120);
    }
}

void dragSelection(benchmark::State& state)
{
    const Cloud cloud;
    cloud.grabMany();
    // x runs from 501 to 519 and then to 500, so each event moves the mouse.
    for (int step = 0; auto _ : state) cloud.mouse("mousedrag", 500 + ++step % 20, 250);
}

void moveCursor(benchmark::State& state)
{
    const Cloud cloud;
    for (const char* text : {"cursor visible 1", "tool cursor"}) cloud.tell(text);
    cloud.mouse("mousedown", 500, 250);
    for (int step = 0; auto _ : state) cloud.mouse("mousedrag", 500 + ++step % 20, 250);
}

BENCHMARK(fillEllipses);
BENCHMARK_CAPTURE(changeToPicture, plain, "view 1 fgcolor blue");
BENCHMARK_CAPTURE(changeToPicture, coloured, "view 1 paramcol color shade");
BENCHMARK(appendToPicture);
BENCHMARK(dragSelection);
BENCHMARK(moveCursor);

const Baselines baselines = {{".*", "fillEllipses"}};

}

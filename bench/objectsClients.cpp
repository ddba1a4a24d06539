// Measures the objects that use a track: recording and playing a vector, against converting the same samples;
// an event of a player, from its clock to its outlets; reading and writing one frame.

#include "bench/figures.h"
#include "objects/play/eventPlayer.h"
#include "objects/play/signalPlayer.h"
#include "objects/record/recorder.h"
#include "tests/objects/patch.h"

namespace {

// Each benchmark sets up its own Patch with a container and a box, and then times only the
// repeated call: a perform routine on one vector, a stretch of host time, or a message.
// convertVector needs no patch, as it is the plain loop that recording and playing are set
// against. One global vector serves as the signal for all of them.
constexpr int frames = 48000; // the length of the tracks with sound

// The playing direction of convertVector writes into this vector, so later benchmarks can't count
// on finding 0.5 in it.
std::vector<double> vector(64, 0.5);

// Kept out of line, so that the compiler can't merge the conversion into the loop that measures
// it.
template <typename To, typename From>
[[gnu::noinline]] void convert(To* to, const From* from, size_t n)
{
    for (size_t i = 0; i < n; i++) to[i] = To(from[i]);
}

void convertVector(benchmark::State& state)
{
    std::vector<float> sound(frames);
    for (size_t at = 0; auto _ : state) {
        if (state.range(0))
            convert(&sound[at], vector.data(), vector.size());
        else
            convert(vector.data(), &sound[at], vector.size());
        // Makes the compiler assume that the memory is read, so it can't drop the stores.
        benchmark::ClobberMemory();
        // 48000 is 750 vectors of 64, so the last one starts at 47936 and ends exactly with the
        // sound. After it, the position returns to 0.
        at = at + 64 < frames ? at + 64 : 0;
    }
}
BENCHMARK(convertVector)->ArgName("recording")->Arg(1)->Arg(0);

void recordVector(benchmark::State& state)
{
    Patch patch;
    patch.send(patch.container, "addtrack take 48000");
    t_object* recorder =
        patch.box("tavo.record~ c take @record 1 @progressoutput " + std::to_string(state.range(0)));
    host::settle();
    for (TavoTrack* track = patch.track(); auto _ : state) {
        // A full track is emptied so that recording can go on for any number of iterations. The
        // clearing is timed along with it.
        if (track->size == frames) tavoTrack_clear(track);
        performOnce(tavorecord_perform64, recorder, vector);
    }
}
BENCHMARK(recordVector)->ArgName("progress")->Arg(0)->Arg(3);

void playVector(benchmark::State& state)
{
    Patch patch;
    host::startEngine(48000, 64);
    patch.addSound("take", frames, double(state.range(0)), [](int i) { return i; });
    t_object* player = patch.box("tavo.play~ c take @channels 1 @loop 1 @play 1");
    // With "copy" 0, the loop starts without waiting for work that is still pending in the host.
    // Only the rate of 44100, which differs from the engine's 48000, is measured both ways.
    if (state.range(1)) host::settle();
    for (auto _ : state) performOnce(tavoplay_perform64, player, vector);
}
BENCHMARK(playVector)->ArgNames({"rate", "copy"})->Args({48000, 0})->Args({44100, 0})->Args({44100, 1});

/** Every event has a tick of its own: the tracks' frames lie between each other's. */
void playEvent(benchmark::State& state)
{
    Patch patch;
    const int tracks = int(state.range(0));
    for (int t = 0; t < tracks; t++) {
        const std::string name = "t" + std::to_string(t);
        // The sum of frames and the duration don't depend on the number of tracks: one track has
        // 10000 frames at 1000 a second, ten have 1000 each at 100 a second, and both last ten
        // seconds.
        patch.addSound(name, 10000 / tracks, 1000.0 / tracks, [](int i) { return i; });
        patch.send(patch.container, "track " + name + " sampleoffset " + std::to_string(t));
    }
    patch.box("tavo.play c @loop 1 @play 1");
    int64_t events = 0;
    // Only the first outlet counts as an event. The total becomes the number of items, so the
    // rates are per event and not per pass.
    patch.onOutput = [&](t_object*, int outlet, const t_atom*) { events += outlet == 0; };
    for (auto _ : state) host::pass(10000);
    state.SetItemsProcessed(events);
}
BENCHMARK(playEvent)->ArgName("tracks")->Arg(1)->Arg(10)->Arg(100)->MeasureProcessCPUTime();

void trackMessage(benchmark::State& state, const char* text)
{
    Patch patch;
    patch.send(patch.container, "addtrack t 1000 3");
    t_object* box = patch.box("tavo.track c t");
    patch.send(box, "size 1000");
    // The text is parsed once, before the loop, so that only the handling of the message is timed.
    const std::vector<t_atom> message = patch.atomsOf(text);
    for (auto _ : state) patch.send(box, message);
}
BENCHMARK_CAPTURE(trackMessage, getsize, "getsize");
BENCHMARK_CAPTURE(trackMessage, get, "get 500");
BENCHMARK_CAPTURE(trackMessage, set, "set 500 1. 2. 3.");

const Baselines baselines = {
    {"recordVector/.*", "convertVector/recording:1"},
    {"playVector/.*", "convertVector/recording:0"},
    {"playEvent/.*", "playEvent/tracks:1"},
    {"trackMessage/.*", "trackMessage/getsize"},
};

}

// Measures messages to a `tavo` box, all the way from the sender to the outlet, and the cost of one change to
// a container that many boxes share.

#include "bench/patch.h"
#include "core/container/buffers.h"

#include <filesystem>

namespace {

/** The least that a message to the box can cost. */
void shortestAnswer(benchmark::State& state)
{
    t_object* box = makeBox("a", "tavo");
    Message message("getnumtracks");
    for (auto _ : state) message.sendTo(box);
    host::deleteBox(box);
}
BENCHMARK(shortestAnswer);

void appendFrame(benchmark::State& state)
{
    t_object* box = makeBox("a", "tavo append");
    Message("addtrack t 1024 3 @ring 1").sendTo(box);
    Message message("track t append 1. 2. 3.");
    for (auto _ : state) message.sendTo(box);
    host::deleteBox(box);
}
BENCHMARK(appendFrame);

void readFrame(benchmark::State& state)
{
    t_object* box = makeBox("a", "tavo read");
    Message("addtrack t 1024 3").sendTo(box);
    Message("track t append 1. 2. 3. 4. 5. 6.").sendTo(box);
    Message message("track t get 1 1");
    const long before = patch().outputs;
    for (auto _ : state) message.sendTo(box);
    if (patch().outputs - before != long(state.iterations())) state.SkipWithError("the box didn't answer");
    host::deleteBox(box);
}
BENCHMARK(readFrame);

/** Makes as many `tavo` boxes as the argument says, all on one container. */
std::vector<t_object*> makeBoxes(const benchmark::State& state)
{
    std::vector<t_object*> boxes;
    for (int i = 0; i < state.range(); i++)
        boxes.push_back(makeBox(("b" + std::to_string(i)).c_str(), "tavo many"));
    return boxes;
}

void oneAndTen(benchmark::internal::Benchmark* run)
{
    run->Arg(1)->Arg(10);
}

/** The boxes stand on a container with 5,000 buffers, and all buffers are renamed. */
void nameAllBuffers(benchmark::State& state)
{
    const std::vector<t_object*> boxes = makeBoxes(state);
    Message("numbuffers 5000").sendTo(boxes[0]);
    Message("addtrack t 10 1").sendTo(boxes[0]);
    host::settle();
    std::string text[2] = {"namebuffers", "namebuffers"};
    for (int i = 0; i < 5000; i++)
        for (int k : {0, 1}) text[k] += (k ? " x" : " y") + std::to_string(i);
    Message messages[] = {Message(text[0].c_str()), Message(text[1].c_str())};
    int next = 0;
    for (auto _ : state) {
        messages[next ^= 1].sendTo(boxes[0]);
        host::settle();
    }
    for (t_object* box : boxes) host::deleteBox(box);
}
BENCHMARK(nameAllBuffers)->Apply(oneAndTen);

/** A container of 4,000 buffers grows and shrinks by 1,000 buffers, with a message for each. */
void addAndRemoveBuffers(benchmark::State& state)
{
    const std::vector<t_object*> boxes = makeBoxes(state);
    Message("numbuffers 4000").sendTo(boxes[0]);
    Message("addtrack t 10 1").sendTo(boxes[0]);
    Message add("addbuffer"), remove("removebuffer 4001");
    for (auto _ : state) {
        for (int i = 0; i < 1000; i++) add.sendTo(boxes[0]);
        for (int i = 0; i < 1000; i++) remove.sendTo(boxes[0]);
        host::settle();
    }
    for (t_object* box : boxes) host::deleteBox(box);
}
BENCHMARK(addAndRemoveBuffers)->Apply(oneAndTen);

/** A file of 5,000 buffers is read into a container on which one box stands, or ten. */
void importBuffers(benchmark::State& state)
{
    const std::string path = std::filesystem::temp_directory_path() / "containerDispatchBench.tavo";
    const std::vector<t_object*> boxes = makeBoxes(state);
    Message("numbuffers 5000").sendTo(boxes[0]);
    Message("addtrack t 10 1").sendTo(boxes[0]);
    Message(("writeall " + path).c_str()).sendTo(boxes[0]);
    host::settle();
    Message read(("readall " + path).c_str());
    const long before = patch().outputs;
    for (auto _ : state) {
        read.sendTo(boxes[0]);
        host::settle();
    }
    if (patch().outputs - before != long(state.iterations())) state.SkipWithError("not one answer a file");
    for (t_object* box : boxes) host::deleteBox(box);
    std::filesystem::remove(path);
}
BENCHMARK(importBuffers)->Apply(oneAndTen);

/** 5,000 buffers of 20 tracks get another one, which the boxes then listen to, and lose it again. */
void addAndRemoveTrack(benchmark::State& state)
{
    const std::vector<t_object*> boxes = makeBoxes(state);
    Message("numbuffers 5000").sendTo(boxes[0]);
    for (int i = 0; i < 20; i++) Message("addtrack 10 1").sendTo(boxes[0]);
    host::settle(); // or the first round pays for all the tracks before it
    Message add("addtrack t 10 1"), remove("removetrack t");
    for (auto _ : state) {
        add.sendTo(boxes[0]);
        host::settle();
        remove.sendTo(boxes[0]);
        host::settle();
    }
    for (t_object* box : boxes) host::deleteBox(box);
}
BENCHMARK(addAndRemoveTrack)->Apply(oneAndTen);

const Baselines baselines = {
    {"appendFrame|readFrame", "shortestAnswer"},
    {"(.*)/10", "$1/1"},
};

}

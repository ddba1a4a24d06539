// Messages to a `tavo` box, all the way from the sender to the outlet, and what one change costs many boxes.

#include "container/box/tavoClass.h"
#include "container/clipboard/store.h"
#include "core/container/buffers.h"
#include "host/src/control.h"

#include <max/max.h>

#include <benchmark/benchmark.h>

#include <filesystem>
#include <string>
#include <vector>

namespace {

/** Counts what leaves the boxes. */
struct Patch : host::Observer
{
    Patch()
    {
        host::start(*this);
        maxTavo_initClass();
        tavoClipboard_init();
        tavo_initClass();
    }
    ~Patch() override { host::stop(); }
    void output(t_object*, int, t_symbol*, long, const t_atom*) override { outputs++; }
    void console(host::Line, t_object*, const std::string& text) override { std::puts(text.c_str()); }

    long outputs = 0;
};

Patch& patch()
{
    static Patch one;
    return one;
}

/** A message as a patch cord brings it. */
struct Message
{
    explicit Message(const char* text)
    {
        long ac = 0;
        t_atom* av = nullptr;
        atom_setparse(&ac, &av, text);
        selector = av->a_w.w_sym;
        atoms.assign(av + 1, av + ac);
        sysmem_freeptr(av);
    }
    void sendTo(t_object* box) { host::send(box, 0, selector, long(atoms.size()), atoms.data()); }

    t_symbol* selector;
    std::vector<t_atom> atoms;
};

t_object* makeBox(const char* name, const char* text)
{
    patch();
    return host::makeBox(name, text);
}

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

/** Ten boxes stand on a container with 5,000 buffers, and all buffers are renamed. */
void nameAllBuffers(benchmark::State& state)
{
    std::vector<t_object*> boxes;
    for (int i = 0; i < 10; i++) boxes.push_back(makeBox(("b" + std::to_string(i)).c_str(), "tavo many"));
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
BENCHMARK(nameAllBuffers)->Unit(benchmark::kMillisecond);

/** The same container grows and shrinks by 1,000 buffers, one message each. */
void addAndRemoveBuffers(benchmark::State& state)
{
    std::vector<t_object*> boxes;
    for (int i = 0; i < 10; i++) boxes.push_back(makeBox(("b" + std::to_string(i)).c_str(), "tavo many"));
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
BENCHMARK(addAndRemoveBuffers)->Unit(benchmark::kMillisecond);

/** A file of 5,000 buffers is read into a container on which one box stands, or ten. */
void importBuffers(benchmark::State& state)
{
    const std::string path = std::filesystem::temp_directory_path() / "containerDispatchBench.tavo";
    std::vector<t_object*> boxes;
    for (int i = 0; i < state.range(0); i++)
        boxes.push_back(makeBox(("b" + std::to_string(i)).c_str(), "tavo many"));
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
BENCHMARK(importBuffers)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

/** 5,000 buffers of 20 tracks get another one, which ten boxes then listen to, and lose it again. */
void addAndRemoveTrack(benchmark::State& state)
{
    std::vector<t_object*> boxes;
    for (int i = 0; i < 10; i++) boxes.push_back(makeBox(("b" + std::to_string(i)).c_str(), "tavo many"));
    Message("numbuffers 5000").sendTo(boxes[0]);
    for (int i = 0; i < 20; i++) Message("addtrack 10 1").sendTo(boxes[0]);
    Message add("addtrack t 10 1"), remove("removetrack t");
    for (auto _ : state) {
        add.sendTo(boxes[0]);
        host::settle();
        remove.sendTo(boxes[0]);
        host::settle();
    }
    for (t_object* box : boxes) host::deleteBox(box);
}
BENCHMARK(addAndRemoveTrack)->Unit(benchmark::kMillisecond);

}

// The audio engine: the chain of audio objects, and the thread that runs it.
//
// The chain holds every audio object behind those whose signals it gets. It is built anew whenever objects or
// signal cords have changed, on the main thread and never while a vector runs. A vector is due when its time
// is over: after 10 ms at 48000 Hz, with vectors of 480 frames, exactly one has run. Running one allocates
// nothing.

#include <algorithm>

#include "work.h"

namespace host {

namespace {

using Samples = std::vector<double>;

struct Perform
{
    t_perfroutine64 function;
    long flags;
    void* user;
};

struct Input
{
    std::vector<const Samples*> sources; // added up
    Samples samples;
};

struct Node
{
    t_object* object = nullptr;
    std::vector<const Outlet*> signalOutlets; // from the left
    std::vector<Input> inputs;
    std::vector<Samples> outputs;
    std::vector<double*> ins, outs; // as perform routines take them
    std::vector<Perform> performs;
};

struct Chain
{
    t_object header{}; // externals take it for an object
    std::vector<std::unique_ptr<Node>> nodes;
};

/** The connections between audio objects. The chain is built anew when they differ from these. */
using Wiring = std::vector<uint64_t>;

// The state of the engine, which any thread may read. The variables below it belong to the main thread, and
// to the audio thread while the main thread waits for it.
std::atomic<bool> isOn = false;
std::atomic<double> sampleRate = 44100;
std::atomic<long> vectorSize = 64;

std::vector<t_object*> audioObjects; // in the order of making
std::unique_ptr<Chain> chain;
Wiring chainWiring;
Time started = 0;
int64_t vectorsDone = 0;

Runner& audio()
{
    static Runner& runner = *new Runner("audio");
    return runner;
}

std::vector<const Outlet*> signalOutletsOf(const t_object* x)
{
    std::vector<const Outlet*> found;
    const auto& outlets = x->o_host->outlets;
    for (auto outlet = outlets.rbegin(); outlet != outlets.rend(); ++outlet)
        if ((*outlet)->type == gensym("signal")) found.push_back(outlet->get());
    return found;
}

Wiring presentWiring()
{
    Wiring wiring;
    for (const t_object* x : audioObjects) {
        wiring.push_back(liveNumber(x));
        for (const Outlet* outlet : signalOutletsOf(x)) {
            wiring.push_back(0);
            const Cords cords = outlet->cords;
            for (const Inlet& inlet : *cords) {
                wiring.push_back(liveNumber(inlet.object));
                wiring.push_back(static_cast<uint64_t>(inlet.number));
            }
        }
    }
    return wiring;
}

/** Adds the objects from which x gets signals, then x itself. */
void addInOrder(t_object* x, std::vector<t_object*>& entered, std::vector<t_object*>& ordered)
{
    if (std::ranges::find(entered, x) != entered.end()) {
        if (std::ranges::find(ordered, x) == ordered.end())
            object_error(x, "signal loop: what comes back is late by one vector");
        return;
    }
    entered.push_back(x);
    for (const Outlet* source : x->o_host->sources)
        if (source->type == gensym("signal") &&
            std::ranges::find(audioObjects, source->owner) != audioObjects.end())
            addInOrder(source->owner, entered, ordered);
    ordered.push_back(x);
}

Node* findNode(const Chain& chain, const t_object* x)
{
    const auto node = std::ranges::find(chain.nodes, x, &Node::object);
    return node == chain.nodes.end() ? nullptr : node->get();
}

std::unique_ptr<Node> makeNode(t_object* x)
{
    const Samples silence(static_cast<size_t>(vectorSize), 0.);
    auto node = std::make_unique<Node>();
    node->object = x;
    node->signalOutlets = signalOutletsOf(x);
    node->inputs.resize(static_cast<size_t>(std::max(x->o_host->signalInlets, 0l)), {{}, silence});
    node->outputs.resize(node->signalOutlets.size(), silence);
    for (Input& input : node->inputs) node->ins.push_back(input.samples.data());
    for (Samples& output : node->outputs) node->outs.push_back(output.data());
    return node;
}

void connectOutputs(const Chain& chain, const Node& node)
{
    for (size_t i = 0; i < node.signalOutlets.size(); ++i) {
        const Cords cords = node.signalOutlets[i]->cords;
        for (const Inlet& inlet : *cords) {
            Node* target = findNode(chain, inlet.object);
            if (target && static_cast<size_t>(inlet.number) < target->inputs.size())
                target->inputs[static_cast<size_t>(inlet.number)].sources.push_back(&node.outputs[i]);
        }
    }
}

/** Sends "dsp64", whereupon the object adds its perform routine. */
void askForPerform(Chain& chain, const Node& node)
{
    const auto& methods = node.object->o_class->methods;
    const auto found = methods.find(gensym("dsp64"));
    if (found == methods.end()) return;
    std::vector<short> connected;
    for (const Input& input : node.inputs) connected.push_back(!input.sources.empty());
    for (const Outlet* outlet : node.signalOutlets) connected.push_back(!outlet->cords.load()->empty());
    connected.push_back(0); // so that there is an array in any case
    using Dsp64 = void (*)(t_object*, t_object*, short*, double, long, long);
    asFunction<Dsp64>(found->second.function)(node.object, &chain.header, connected.data(), sampleRate,
                                              vectorSize, 0);
}

std::unique_ptr<Chain> makeChain()
{
    auto made = std::make_unique<Chain>();
    std::vector<t_object*> entered, ordered;
    for (t_object* x : audioObjects) addInOrder(x, entered, ordered);
    for (t_object* x : ordered) made->nodes.push_back(makeNode(x));
    for (const auto& node : made->nodes) connectOutputs(*made, *node);
    for (const auto& node : made->nodes)
        // An object that was asked before may have freed this one.
        if (isLive(node->object)) askForPerform(*made, *node);
    return made;
}

void performNode(Node& node)
{
    for (Input& input : node.inputs) {
        std::ranges::fill(input.samples, 0.);
        for (const Samples* source : input.sources)
            std::ranges::transform(input.samples, *source, input.samples.begin(), std::plus());
    }
    if (node.object->z_disabled || node.performs.empty())
        for (Samples& output : node.outputs) std::ranges::fill(output, 0.);
    else
        for (const Perform& perform : node.performs)
            perform.function(node.object, &chain->header, node.ins.data(), static_cast<long>(node.ins.size()),
                             node.outs.data(), static_cast<long>(node.outs.size()), vectorSize, perform.flags,
                             perform.user);
}

/** Whether the next vector comes before the next clock, and no other thread has anything to do. */
bool mayGoOn()
{
    const Lock lock(workLock);
    return nextVector() < nextClock(lock) && othersAreIdle(lock);
}

}

Time nextVector()
{
    if (!isOn) return never;
    const long double length = 1e12L * vectorSize / sampleRate;
    return started + static_cast<Time>((vectorsDone + 1) * length + 0.5L);
}

bool updateChain()
{
    if (!isOn) return false;
    Wiring wiring = presentWiring();
    if (chain && wiring == chainWiring) return false;
    chainWiring = std::move(wiring);
    chain = makeChain();
    return true;
}

void runVectors(Time limit)
{
    Runner& runner = audio();
    const Lock lock(workLock);
    runner.begin(lock, &chain, [limit] {
        do {
            setNow(nextVector());
            for (const auto& node : chain->nodes) performNode(*node);
            ++vectorsDone;
        } while (nextVector() <= limit && mayGoOn());
    });
}

bool isAudioThread()
{
    return audio().isThisThread();
}

void startEngine(double samplerate, long vectorsize)
{
    stopEngine();
    sampleRate = samplerate;
    vectorSize = vectorsize;
    started = now();
    vectorsDone = 0;
    isOn = true;
    updateChain();
}

void stopEngine()
{
    isOn = false;
    chain.reset();
}

}

using namespace host;

void class_dspinit(t_class* c)
{
    c->audio = true;
}

void z_dsp_setup(t_pxobject* x, long nsignals)
{
    if (!x->o_class->audio) return object_error(x, "its class was made without class_dspinit");
    x->o_host->signalInlets = nsignals;
    audioObjects.push_back(x);
}

void z_dsp_free(t_pxobject* x)
{
    Runner& runner = audio();
    Lock lock(workLock);
    runner.finish(lock, &chain);
    lock.unlock();
    std::erase(audioObjects, x);
    chain.reset();
}

void dsp_add64(t_object* dsp64, t_object* x, t_perfroutine64 perform, long flags, void* user)
{
    // The header is the chain's first member.
    if (Node* node = findNode(*reinterpret_cast<Chain*>(dsp64), x))
        node->performs.push_back({perform, flags, user});
}

double sys_getsr(void)
{
    return sampleRate;
}
long sys_getblksize(void)
{
    return vectorSize;
}
long sys_getdspstate(void)
{
    return isOn;
}

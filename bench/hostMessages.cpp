// What a message costs on its way: into a box, out of its outlet, and into the next one.

#include "bench/figures.h"
#include "host/src/internal.h"

namespace {

// Relay boxes are linked in a row, and one list delivered to the first is passed on by relay from
// outlet to inlet until the last, whose outlet has no cord. An int ends in a method that does
// nothing, so intoABox times delivery alone.
struct Relay
{
    // This must stay the first field, as the host treats a pointer to the box as a t_object.
    t_object header;
    void* outlet;
};

void relay(Relay* x, t_symbol*, long ac, t_atom* av)
{
    outlet_list(x->outlet, nullptr, ac, av);
}

void end(Relay*, t_atom_long) {}

t_class* relayClass()
{
    static t_class* c = [] {
        t_class* made = class_new("relay", nullptr, nullptr, sizeof(Relay), nullptr, 0);
        class_addmethod(made, asMethod(relay), "list", A_GIMME, 0);
        class_addmethod(made, asMethod(end), "int", A_LONG, 0);
        return made;
    }();
    return c;
}

void throughBoxes(benchmark::State& state)
{
    std::vector<Relay*> boxes(state.range(0));
    for (Relay*& x : boxes) {
        x = static_cast<Relay*>(object_alloc(relayClass()));
        x->outlet = listout(x);
    }
    // Starting at 1 gives a lone box no cord, and ten boxes nine.
    for (size_t i = 1; i < boxes.size(); ++i)
        host::addCord(host::outletAt(&boxes[i - 1]->header, 0), {&boxes[i]->header, 0});
    t_atom atoms[3] = {};
    for (auto _ : state) host::deliver(&boxes[0]->header, 0, gensym("list"), 3, atoms);
    for (Relay* x : boxes) object_free(x);
}
BENCHMARK(throughBoxes)->Arg(1)->Arg(2)->Arg(10);

void intoABox(benchmark::State& state)
{
    void* x = object_alloc(relayClass());
    t_symbol* selector = gensym("int");
    t_atom a;
    atom_setlong(&a, 1);
    for (auto _ : state) host::deliver(static_cast<t_object*>(x), 0, selector, 1, &a);
    object_free(x);
}
BENCHMARK(intoABox);

const Baselines baselines = {{"throughBoxes/.*", "intoABox"}};

}

// host.example: a box that keeps numbers, shared by all boxes of the same name.
//
// Messages come on the main thread or on the scheduler thread. What takes long is done by a thread of the
// box, and its result comes back through the main thread's queue.

#include <algorithm>
#include <fstream>
#include <iterator>
#include <memory>
#include <numeric>
#include <string>

#include "example.h"

namespace {

struct Example
{
    t_object header;
    Store* store;
    void* outlet;
    void* dumpout;
    void* secondInlet;
    void* clock;
    void* queue;
    t_systhread sorter;
    std::vector<double> sorting;
    t_buffer_ref* buffer;
    t_object* window;
    double factor;
    int32_t order;
    t_symbol* awaited; // the name whose store the box waits for
};

t_class* exampleClass;
enum
{
    Rising,
    Falling
};

std::vector<double> numbersOf(long ac, const t_atom* av)
{
    std::vector<double> numbers;
    std::transform(av, av + ac, std::back_inserter(numbers),
                   [](const t_atom& a) { return atom_getfloat(&a); });
    return numbers;
}

std::vector<t_atom> atomsOf(const std::vector<double>& numbers)
{
    std::vector<t_atom> atoms(numbers.size());
    atom_setdouble_array(atoms.size(), atoms.data(), numbers.size(), numbers.data());
    return atoms;
}

/** Messages about the box, as "getfactor" answers them, leave through the rightmost outlet. */
void tell(Example* x, const char* what, t_symbol* name = nullptr)
{
    t_atom a;
    atom_setsym(&a, name);
    outlet_anything(x->dumpout, gensym(what), name ? 1 : 0, &a);
}

// Messages

void example_bang(Example* x)
{
    std::vector<double> numbers = store_numbers(x->store);
    for (double& number : numbers) number *= x->factor;
    outlet_list(x->outlet, nullptr, numbers.size(), atomsOf(numbers).data());
}

/** The left inlet takes new numbers, the right one more of them. */
void example_list(Example* x, t_symbol*, long ac, t_atom* av)
{
    std::vector<double> numbers =
        proxy_getinlet(&x->header) == 1 ? store_numbers(x->store) : std::vector<double>();
    const std::vector<double> more = numbersOf(ac, av);
    numbers.insert(numbers.end(), more.begin(), more.end());
    store_setNumbers(x->store, numbers);
}

void example_float(Example* x, double number)
{
    t_atom a;
    atom_setfloat(&a, number);
    example_list(x, nullptr, 1, &a);
}

t_max_err example_sum(Example* x, t_symbol*, long, t_atom*, t_atom* result)
{
    const std::vector<double> numbers = store_numbers(x->store);
    return atom_setfloat(result, std::accumulate(numbers.begin(), numbers.end(), 0.));
}

// Time: the clock ticks on the scheduler thread and hands over to the main thread

void example_after(Example* x, double ms)
{
    clock_fdelay(x->clock, ms);
}

void example_tick(Example* x)
{
    qelem_set(x->queue);
}

// Threads: the box's thread works on numbers of its own, the main thread puts them into the store

void example_sorted(Example* x, t_symbol*, short, t_atom*)
{
    systhread_join(x->sorter, nullptr);
    x->sorter = nullptr;
    if (x->order == Falling) std::reverse(x->sorting.begin(), x->sorting.end());
    store_setNumbers(x->store, x->sorting);
}

void* example_sortNumbers(void* box)
{
    auto* x = static_cast<Example*>(box);
    std::sort(x->sorting.begin(), x->sorting.end());
    defer_low(x, asMethod(example_sorted), nullptr, 0, nullptr);
    return nullptr;
}

void example_sort(Example* x)
{
    if (x->sorter) {
        object_warn(&x->header, "still sorting");
        return;
    }
    x->sorting = store_numbers(x->store);
    if (systhread_create(example_sortNumbers, x, 0, SYSTHREAD_PRIORITY_DEFAULT, 0, &x->sorter))
        object_error(&x->header, "can't start a thread");
}

// Dictionaries and buffer~ objects

void example_toDictionary(Example* x, t_symbol* name)
{
    t_dictionary* d = dictobj_findregistered_retain(name);
    if (!d) {
        object_error(&x->header, "no dictionary named %s", name->s_name);
        return;
    }
    std::vector<t_atom> atoms = atomsOf(store_numbers(x->store));
    dictionary_appendatoms(d, gensym("numbers"), atoms.size(), atoms.data());
    dictobj_release(d);
}

void example_fromDictionary(Example* x, t_symbol* name)
{
    t_dictionary* d = dictobj_findregistered_retain(name);
    long ac = 0;
    t_atom* av = nullptr;
    if (d && dictionary_getatoms(d, gensym("numbers"), &ac, &av) == MAX_ERR_NONE)
        store_setNumbers(x->store, numbersOf(ac, av));
    else
        object_error(&x->header, "no numbers in a dictionary named %s", name->s_name);
    if (d) dictobj_release(d);
}

/** Takes the first channel, and hears from now on when the buffer~ changes. */
void example_fromBuffer(Example* x, t_symbol* name)
{
    buffer_ref_set(x->buffer, name);
    t_buffer_obj* buffer = buffer_ref_getobject(x->buffer);
    const float* samples = buffer ? buffer_locksamples(buffer) : nullptr;
    if (!samples) {
        object_error(&x->header, "no samples in a buffer~ named %s", name->s_name);
        return;
    }
    std::vector<double> numbers(buffer_getframecount(buffer));
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = samples[i * buffer_getchannelcount(buffer)];
    buffer_unlocksamples(buffer);
    store_setNumbers(x->store, numbers);
}

// Files: a name as argument, or a dialog; also what is dropped on the box

/** The path of the named file on the search path, or of the one that the user chooses; empty without one. */
std::string findFile(t_object* x, t_symbol* wanted)
{
    char name[MAX_PATH_CHARS] = "";
    char path[MAX_PATH_CHARS] = "";
    short folder = 0;
    t_fourcc type = 0;
    if (wanted) strncpy_zero(name, wanted->s_name, sizeof name);
    const short failed = wanted ? locatefile_extended(name, &folder, &type, nullptr, 0)
                                : open_dialog(name, &folder, &type, nullptr, 0);
    if (!failed && path_topathname(folder, name, path) == 0) return path;
    if (wanted) object_error(x, "can't find file %s", wanted->s_name);
    return "";
}

void example_readFile(Example* x, t_symbol*, short ac, t_atom* av)
{
    const std::string path = findFile(&x->header, ac > 0 ? atom_getsym(av) : nullptr);
    if (path.empty()) return;
    std::ifstream file(path);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    long count = 0;
    t_atom* atoms = nullptr;
    if (atom_setparse(&count, &atoms, text.c_str()) == MAX_ERR_NONE)
        store_setNumbers(x->store, numbersOf(count, atoms));
    else
        object_error(&x->header, "can't understand file %s", path.c_str());
    sysmem_freeptr(atoms);
}

void example_read(Example* x, t_symbol* selector, long ac, t_atom* av)
{
    defer(x, asMethod(example_readFile), selector, ac, av); // dialogs belong to the main thread
}

long example_acceptsDrag(Example* x, t_object* drag, t_object*)
{
    if (!jdrag_matchdragrole(drag, gensym("file"), 0)) return false;
    jdrag_box_add(drag, &x->header, gensym("read"), 0, nullptr);
    return true;
}

// Patchers: a window of the box's own, which the user may close

void example_showWindow(Example* x, t_symbol*, short, t_atom*)
{
    if (!x->window) {
        x->window = storeWindow_new(x->store, &x->header);
        object_attach_byptr(x->window, x);
    }
    object_method(x->window, gensym("vis"));
}

void example_open(Example* x)
{
    defer(x, asMethod(example_showWindow), nullptr, 0, nullptr); // windows belong to the main thread
}

// Notifications: from the store, from a buffer~, from the window, and from global names

/** Says when a store of that name appears or goes. */
void example_await(Example* x, t_symbol* name)
{
    const auto globalName = [](t_symbol* store) { return std::string(store->s_name) + "-example"; };
    if (x->awaited)
        globalsymbol_dereference(&x->header, globalName(x->awaited).c_str(), "host.example.store");
    x->awaited = name;
    if (globalsymbol_reference(&x->header, globalName(name).c_str(), "host.example.store"))
        tell(x, "found", name);
}

t_max_err example_notify(Example* x, t_symbol* sendername, t_symbol* message, void* sender, void* data)
{
    if (sender == x->store && message == gensym("changed")) tell(x, "changed");
    if (sender == x->window && message == gensym("free")) x->window = nullptr;
    const bool isStore = object_classname(sender) == gensym("host.example.store");
    if (isStore && message == gensym("globalsymbol_binding")) tell(x, "found", x->awaited);
    if (isStore && message == gensym("globalsymbol_unbinding")) tell(x, "lost", x->awaited);
    if (!isStore && message == gensym("buffer_modified")) tell(x, "modified", sendername);
    return buffer_ref_notify(x->buffer, sendername, message, sender, data);
}

// Attributes with accessors, and the state that presets store

t_max_err example_getName(Example* x, void*, long* ac, t_atom** av)
{
    const t_max_err err = atom_alloc(ac, av, nullptr);
    if (!err) atom_setsym(*av, store_name(x->store));
    return err;
}

void example_join(Example* x, t_symbol* name, short, t_atom*)
{
    Store* before = x->store;
    x->store = store_join(name, &x->header);
    store_leave(before, &x->header);
}

/** Stores are joined on the main thread, and an attribute may be set on any. */
t_max_err example_setName(Example* x, void*, long ac, t_atom* av)
{
    if (ac < 1) return MAX_ERR_GENERIC;
    defer(x, asMethod(example_join), atom_getsym(av), 0, nullptr);
    return MAX_ERR_NONE;
}

t_max_err example_getState(Example* x, long* ac, t_atom** av)
{
    const std::vector<t_atom> atoms = atomsOf(store_numbers(x->store));
    const t_max_err err = atom_alloc_array(atoms.size(), ac, av, nullptr);
    if (!err) std::copy(atoms.begin(), atoms.end(), *av);
    return err;
}

t_max_err example_setState(Example* x, long ac, t_atom* av)
{
    store_setNumbers(x->store, numbersOf(ac, av));
    return MAX_ERR_NONE;
}

// Life

void* example_new(t_symbol*, long ac, t_atom* av)
{
    auto* x = static_cast<Example*>(object_alloc(exampleClass));
    if (!x) return nullptr;
    std::construct_at(&x->sorting); // the host hands out zeroed memory, not constructed members
    x->factor = 1;
    x->dumpout = outlet_new(x, nullptr); // outlets and inlets are made from right to left
    x->outlet = listout(x);
    x->secondInlet = proxy_new(x, 1, nullptr);
    object_obex_store(x, gensym("dumpout"), static_cast<t_object*>(x->dumpout));
    x->clock = clock_new(x, asMethod(example_tick));
    x->queue = qelem_new(x, asMethod(example_bang));
    x->buffer = buffer_ref_new(&x->header, gensym(""));
    const bool named = attr_args_offset(ac, av) > 0;
    x->store = store_join(named ? atom_getsym(av) : symbol_unique(), &x->header);
    attr_args_process(x, ac, av);
    return x;
}

void example_free(Example* x)
{
    if (x->sorter) systhread_join(x->sorter, nullptr);
    clock_free(x->clock);
    qelem_free(x->queue);
    object_free(x->buffer);
    object_free(x->window);
    object_free(x->secondInlet);
    store_leave(x->store, &x->header);
    std::destroy_at(&x->sorting);
}

void addMethods(t_class* c)
{
    class_addmethod(c, asMethod(example_bang), "bang", 0);
    class_addmethod(c, asMethod(example_float), "float", A_FLOAT, 0); // integers come here, too
    class_addmethod(c, asMethod(example_list), "list", A_GIMME, 0);
    class_addmethod(c, asMethod(example_sum), "sum", A_GIMMEBACK, 0);
    class_addmethod(c, asMethod(example_after), "after", A_FLOAT, 0);
    class_addmethod(c, asMethod(example_sort), "sort", 0);
    class_addmethod(c, asMethod(example_toDictionary), "todictionary", A_SYM, 0);
    class_addmethod(c, asMethod(example_fromDictionary), "dictionary", A_SYM, 0);
    class_addmethod(c, asMethod(example_fromBuffer), "buffer", A_SYM, 0);
    class_addmethod(c, asMethod(example_await), "await", A_SYM, 0);
    class_addmethod(c, asMethod(example_read), "read", A_GIMME, 0);
    class_addmethod(c, asMethod(example_open), "open", 0);
    class_addmethod(c, asMethod(example_acceptsDrag), "acceptsdrag_locked", A_CANT, 0);
    class_addmethod(c, asMethod(example_acceptsDrag), "acceptsdrag_unlocked", A_CANT, 0);
    class_addmethod(c, asMethod(example_notify), "notify", A_CANT, 0);
    class_addmethod(c, asMethod(example_getState), "getvalueof", A_CANT, 0);
    class_addmethod(c, asMethod(example_setState), "setvalueof", A_CANT, 0);
}

void addAttributes(t_class* c)
{
    t_symbol* symbol = gensym("symbol");
    t_symbol* integer = gensym("long");

    class_addattr(c, attribute_new("name", symbol, 0, asMethod(example_getName), asMethod(example_setName)));
    class_attr_addattr_format(c, "name", "label", symbol, 0, "s", gensym_tr("Name of the shared numbers"));

    class_addattr(
        c, attr_offset_new("factor", gensym("float64"), 0, nullptr, nullptr, offsetof(Example, factor)));
    class_attr_addattr_parse(c, "factor", "save", integer, 0, "1");
    class_attr_setminimum(c, "factor", 0);

    class_addattr(c, attr_offset_new("order", integer, 0, nullptr, nullptr, offsetof(Example, order)));
    class_attr_addattr_parse(c, "order", "style", symbol, 0, "enumindex");
    class_attr_addattr_parse(c, "order", "enumvals", symbol, 0, "rising falling");
    class_attr_addattr_parse(c, "order", "save", integer, 0, "1");

    class_parameter_init(c);
}

}

void example_initClass()
{
    exampleClass = class_new("host.example", asMethod(example_new), asMethod(example_free), sizeof(Example),
                             nullptr, A_GIMME, 0);
    addMethods(exampleClass);
    addAttributes(exampleClass);
    class_register(gensym("box"), exampleClass);
}

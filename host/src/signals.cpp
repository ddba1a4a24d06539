// Two audio objects for scripts: sig~ makes a signal, capture~ shows what came in.
//
// `sig~ 0.5` sends that value until it gets another number. `capture~ 1000` keeps the first 1000 samples that
// come in (without a number 65536) and shows them on request:
//   bang         all of them as a list, which also empties it for the next
//   get 100 4    four samples from number 100 on
//   range        "range" with the lowest and the highest sample
//   size         "size" with the number of samples
//   clear        empties it

#include <algorithm>
#include <atomic>
#include <memory>
#include <vector>

#include "internal.h"

namespace {

struct Sig
{
    t_object header;
    std::atomic<double> value;
};

struct Capture
{
    t_object header;
    void* outlet;
    std::vector<double> samples; // room for all, so that the audio thread allocates nothing
    std::atomic<size_t> count;
};

t_class* sigClass();
t_class* captureClass();

// sig~

void sig_float(Sig* x, double value)
{
    x->value = value;
}

void sig_perform(Sig* x, t_object*, double**, long, double** outs, long, long vectorsize, long, void*)
{
    std::fill_n(outs[0], vectorsize, x->value.load());
}

void sig_dsp64(Sig* x, t_object* dsp64, short*, double, long, long)
{
    dsp_add64(dsp64, &x->header, reinterpret_cast<t_perfroutine64>(sig_perform), 0, nullptr);
}

void* sig_new(double value)
{
    auto x = static_cast<Sig*>(object_alloc(sigClass()));
    x->value = value;
    z_dsp_setup(&x->header, 0);
    outlet_new(x, "signal");
    return x;
}

// capture~

void capture_perform(Capture* x, t_object*, double** ins, long, double**, long, long vectorsize, long, void*)
{
    const size_t count = x->count,
                 taken = std::min(static_cast<size_t>(vectorsize), x->samples.size() - count);
    std::copy_n(ins[0], taken, x->samples.begin() + static_cast<ptrdiff_t>(count));
    x->count = count + taken;
}

void capture_dsp64(Capture* x, t_object* dsp64, short*, double, long, long)
{
    dsp_add64(dsp64, &x->header, reinterpret_cast<t_perfroutine64>(capture_perform), 0, nullptr);
}

void capture_get(Capture* x, t_atom_long first, t_atom_long count)
{
    const auto all = static_cast<t_atom_long>(x->count.load());
    first = std::clamp<t_atom_long>(first, 0, all);
    std::vector<t_atom> atoms(static_cast<size_t>(std::clamp<t_atom_long>(count, 0, all - first)));
    atom_setdouble_array(static_cast<long>(atoms.size()), atoms.data(), static_cast<long>(atoms.size()),
                         x->samples.data() + first);
    if (!outlet_list(x->outlet, nullptr, static_cast<long>(atoms.size()), atoms.data()))
        object_error(&x->header, "a list holds at most %d samples", MAX_LIST_ATOMS);
}

void capture_clear(Capture* x)
{
    x->count = 0;
}

void capture_bang(Capture* x)
{
    capture_get(x, 0, static_cast<t_atom_long>(x->count));
    capture_clear(x);
}

void capture_range(Capture* x)
{
    if (x->count == 0) return;
    const auto [low, high] =
        std::minmax_element(x->samples.begin(), x->samples.begin() + static_cast<ptrdiff_t>(x->count));
    t_atom range[2];
    atom_setfloat(range, *low);
    atom_setfloat(range + 1, *high);
    outlet_anything(x->outlet, gensym("range"), 2, range);
}

void capture_size(Capture* x)
{
    t_atom size;
    atom_setlong(&size, static_cast<t_atom_long>(x->count));
    outlet_anything(x->outlet, gensym("size"), 1, &size);
}

void* capture_new(t_atom_long size)
{
    auto x = static_cast<Capture*>(object_alloc(captureClass()));
    std::construct_at(&x->samples, static_cast<size_t>(size > 0 ? size : 65536));
    z_dsp_setup(&x->header, 1);
    x->outlet = outlet_new(x, nullptr);
    return x;
}

void capture_free(Capture* x)
{
    z_dsp_free(&x->header);
    std::destroy_at(&x->samples);
}

// The classes, made once

t_class* sigClass()
{
    static t_class* const made = [] {
        t_class* c =
            class_new("sig~", asMethod(sig_new), asMethod(z_dsp_free), sizeof(Sig), nullptr, A_DEFFLOAT, 0);
        class_addmethod(c, asMethod(sig_float), "float", A_FLOAT, 0);
        class_addmethod(c, asMethod(sig_dsp64), "dsp64", A_CANT, 0);
        class_dspinit(c);
        class_register(gensym("box"), c);
        return c;
    }();
    return made;
}

t_class* captureClass()
{
    static t_class* const made = [] {
        t_class* c = class_new("capture~", asMethod(capture_new), asMethod(capture_free), sizeof(Capture),
                               nullptr, A_DEFLONG, 0);
        class_addmethod(c, asMethod(capture_bang), "bang", 0);
        class_addmethod(c, asMethod(capture_get), "get", A_LONG, A_LONG, 0);
        class_addmethod(c, asMethod(capture_range), "range", 0);
        class_addmethod(c, asMethod(capture_size), "size", 0);
        class_addmethod(c, asMethod(capture_clear), "clear", 0);
        class_addmethod(c, asMethod(capture_dsp64), "dsp64", A_CANT, 0);
        class_dspinit(c);
        class_register(gensym("box"), c);
        return c;
    }();
    return made;
}

}

void host::registerSignals()
{
    sigClass();
    captureClass();
}

// host.example~: multiplies a signal by a factor and tells its peak.
//
// The perform routine runs on the audio thread: it reads and writes plain atomic fields and calls nothing
// that waits or allocates.

#include <atomic>
#include <cmath>

#include "example.h"

namespace {

struct ExampleSignal
{
    t_pxobject header;
    void* peakOutlet;
    std::atomic<double> factor;
    std::atomic<double> peak; // since it was last asked for
};

t_class* signalClass;

void exampleSignal_perform(ExampleSignal* x, t_object*, double** ins, long, double** outs, long, long frames,
                           long, void*)
{
    const double factor = x->factor;
    double peak = x->peak;
    for (long i = 0; i < frames; ++i) {
        outs[0][i] = ins[0][i] * factor;
        peak = std::max(peak, std::abs(outs[0][i]));
    }
    x->peak = peak;
}

void exampleSignal_dsp64(ExampleSignal* x, t_object* chain, short*, double, long, long)
{
    const auto perform = reinterpret_cast<t_perfroutine64>(reinterpret_cast<void*>(exampleSignal_perform));
    dsp_add64(chain, &x->header, perform, 0, nullptr);
}

void exampleSignal_float(ExampleSignal* x, double factor)
{
    x->factor = factor;
}

void exampleSignal_bang(ExampleSignal* x)
{
    outlet_float(x->peakOutlet, x->peak.exchange(0));
}

void* exampleSignal_new(double factor)
{
    auto* x = static_cast<ExampleSignal*>(object_alloc(signalClass));
    if (!x) return nullptr;
    x->factor = factor;
    z_dsp_setup(&x->header, 1);
    x->peakOutlet = floatout(x); // outlets are made from right to left
    outlet_new(x, "signal");
    return x;
}

void exampleSignal_free(ExampleSignal* x)
{
    z_dsp_free(&x->header);
}

}

void exampleSignal_initClass()
{
    signalClass = class_new("host.example~", asMethod(exampleSignal_new), asMethod(exampleSignal_free),
                            sizeof(ExampleSignal), nullptr, A_DEFFLOAT, 0);
    class_dspinit(signalClass);
    class_addmethod(signalClass, asMethod(exampleSignal_dsp64), "dsp64", A_CANT, 0);
    class_addmethod(signalClass, asMethod(exampleSignal_float), "float", A_FLOAT, 0);
    class_addmethod(signalClass, asMethod(exampleSignal_bang), "bang", 0);
    class_register(gensym("box"), signalClass);
}

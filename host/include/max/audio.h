// Audio objects: boxes that take part in the engine's signal chain.
//
// When the engine starts, or the signal cords change while it runs, the host calls "dsp64" (object, chain,
// short* that tells of each signal inlet and then of each signal outlet whether it is connected, sample rate
// as double, vector size as long, flags as long); the object adds its perform routine to the chain. Perform
// routines run on the audio thread.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef void (*t_perfroutine64)(t_object* x, t_object* dsp64, double** ins, long numins, double** outs,
                                long numouts, long vectorsize, long flags, void* userparam);

void class_dspinit(t_class* c);
/** Gives the object its signal inlets: call it in the new routine, and z_dsp_free first in the free
    routine. */
void z_dsp_setup(t_pxobject* x, long nsignals);
void z_dsp_free(t_pxobject* x);
void dsp_add64(t_object* dsp64, t_object* x, t_perfroutine64 perform, long flags, void* userparam);

/** The sample rate and the vector size. While the engine is off, these are the values that it had last. */
double sys_getsr(void);
long sys_getblksize(void);
/** 1 while the engine is on. */
long sys_getdspstate(void);

#ifdef __cplusplus
}
#endif

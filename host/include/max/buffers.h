// The samples of buffer~ objects, reached by name: 32-bit floats, interleaved.
//
// A reference follows its name: its owner is told when a buffer~ of that name appears
// ("globalsymbol_binding"), changes ("buffer_modified") or goes ("globalsymbol_unbinding"), and hands these
// notifications on to buffer_ref_notify. A reference without an owner looks its name up at every call.
// References are freed with object_free.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct buffer_ref t_buffer_ref;
typedef t_object t_buffer_obj;

typedef struct buffer_info
{
    t_symbol* b_name;
    float* b_samples;
    long b_frames;
    long b_nchans;
    long b_size; // floats
    float b_sr;
    long b_modtime; // ms
} t_buffer_info;

t_buffer_ref* buffer_ref_new(t_object* x, t_symbol* name);
void buffer_ref_set(t_buffer_ref* ref, t_symbol* name);
t_atom_long buffer_ref_exists(t_buffer_ref* ref);
t_buffer_obj* buffer_ref_getobject(t_buffer_ref* ref);
t_max_err buffer_ref_notify(t_buffer_ref* ref, t_symbol* sendername, t_symbol* msg, void* sender, void* data);

/** Locks the samples and answers them. They stay at their address until they are unlocked; locks nest. NULL
    when there are no samples, or when an audio thread asks while the buffer~ is being resized; then there is
    nothing to unlock. */
float* buffer_locksamples(t_buffer_obj* buffer);
void buffer_unlocksamples(t_buffer_obj* buffer);
t_atom_long buffer_getchannelcount(t_buffer_obj* buffer);
t_atom_long buffer_getframecount(t_buffer_obj* buffer);
t_atom_float buffer_getsamplerate(t_buffer_obj* buffer);
/** Frames per ms. */
t_atom_float buffer_getmillisamplerate(t_buffer_obj* buffer);
t_max_err buffer_getinfo(t_buffer_obj* buffer, t_buffer_info* info);
/** Notifies all references to the buffer~ that its samples have changed ("buffer_modified"). */
t_max_err buffer_setdirty(t_buffer_obj* buffer);

#ifdef __cplusplus
}
#endif

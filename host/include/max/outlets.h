// Outlets and inlets. Both are made from right to left: the one made last stands leftmost.
// A list holds at most 32767 atoms; the functions answer 0 when the host refuses a message.
#pragma once

#include <max/objects.h>

#ifdef __cplusplus
extern "C" {
#endif

enum
{
    MAX_LIST_ATOMS = 32767
};

/** `type` names the only message the outlet sends ("signal" for audio); NULL allows any. */
void* outlet_new(void* x, const char* type);
void* bangout(void* x);
void* intout(void* x);
void* floatout(void* x);
void* listout(void* x);

void* outlet_bang(void* outlet);
void* outlet_int(void* outlet, t_atom_long n);
void* outlet_float(void* outlet, double f);
/** `selector` is NULL or "list". */
void* outlet_list(void* outlet, t_symbol* selector, long ac, const t_atom* av);
void* outlet_anything(void* outlet, t_symbol* selector, long ac, const t_atom* av);
/** Sends the atoms as what they are: a number, a list, or a message when the first is a symbol. */
void* outlet_atoms(void* outlet, long ac, const t_atom* av);

/** An inlet to the right of the first. Messages to it reach the object's own methods; `proxy_getinlet` (and
    *stuffloc) then answer its number. */
void* proxy_new(void* x, long id, long* stuffloc);
long proxy_getinlet(t_object* x);

#ifdef __cplusplus
}
#endif

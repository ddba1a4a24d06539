// What the library keeps for the boxes of all its classes together.
//
// A hidden `tavo` box makes a patcher name this library, so that the library is taken along wherever the patcher goes.
// Each patcher gets one at most, and keeps it.
#pragma once

#include <max/objects.h>

// Make and free the table of hidden boxes. The library's entry point makes it, once.
void tavo_initGlobals();
void tavo_freeGlobals();

// Called by the new and free routines of the classes, so that something can be kept for each box without a change in
// those classes. Nothing is so far.
inline void tavoInstance_created(t_object*) {}
inline void tavoInstance_freed(t_object*) {}

/** Gives the object's patcher its hidden box, unless it has one. An object outside a patcher gets none. Main thread. */
void tavo_ensureHiddenBox(t_object* x, const char* classNames);

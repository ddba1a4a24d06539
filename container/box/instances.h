// Hidden boxes, and hooks for all boxes of the library.
//
// A hidden `tavo` box makes the saved patcher mention this library, so that the host includes it when the
// patcher is exported. Each patcher gets one at most, and keeps it.
#pragma once

#include <max/objects.h>

// Make and free the table of hidden boxes. The library's entry point makes it, once; freeing is for a host that unloads
// the library.
void tavo_initGlobals();
void tavo_freeGlobals();

// Hooks that `itavo` and the clients of tracks call when a box is made and freed. They do nothing yet: a
// feature that needs data for each box can use them without changing the classes.
inline void tavoInstance_created(t_object*) {}
inline void tavoInstance_freed(t_object*) {}

/** Adds the hidden box to the object's patcher, unless there is one or the object is in no patcher. Main
    thread. */
void tavo_ensureHiddenBox(t_object* x, const char* classNames);

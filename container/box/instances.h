// What the library keeps about the boxes of all its classes.
#pragma once

#include <max/objects.h>

// The table of hidden boxes: made once by the entry point.
void tavo_initGlobals();

// The new and free routines of the classes call these. Nothing is kept for each box so far.
void tavoInstance_created(t_object* x);
void tavoInstance_freed(t_object* x);

/** Gives the object's patcher one hidden `tavo` box, however many objects ask for it. Main thread. */
void tavo_ensureHiddenBox(t_object* x, const char* classNames);

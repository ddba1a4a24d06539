// The classes of this external: a box that keeps numbers, the store in which boxes of one name share them, a
// signal box, and a box that draws. A class is a record that begins with the host's header, a set-up function
// that names its methods and attributes, and functions named after the class and what they do.
#pragma once

#include <vector>

#include <max/max.h>

void example_initClass();
void exampleSignal_initClass();
void examplePad_initClass();

/** The numbers that all boxes of a name share. */
struct Store;

void store_initClass();
/** Makes the store of that name when it is the first to ask; the box hears "changed" from it. */
Store* store_join(t_symbol* name, t_object* box);
/** The last box that leaves frees the store. */
void store_leave(Store* store, t_object* box);
t_symbol* store_name(const Store* store);
std::vector<double> store_numbers(Store* store);
/** Tells all boxes. Any thread may call it. */
void store_setNumbers(Store* store, std::vector<double> numbers);

/** A window with a box on the store in it, not yet visible. */
t_object* storeWindow_new(const Store* store, t_object* opener);

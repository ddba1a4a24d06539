// What the files about patchers share: the patcher's record, and the making of boxes from their dictionaries.
#pragma once

#include <vector>

#include "internal.h"

/** A patcher, also as a window of its own. It is attached to its boxes and hears when one goes. */
struct Patcher
{
    t_object header;
    t_symbol* title;
    t_symbol* path; // of its file
    t_object* view;
    t_object* secondView;         // NULL while there is none
    t_object* frontView;          // one of the two
    std::vector<t_object*> boxes; // in the order of making
};

namespace host {

/** NULL when the object is no patcher. */
Patcher* asPatcher(void* x);
Patcher& top();

/** Makes a box as its dictionary says, with its saved attributes. NULL, with an error on the console, when
    the class can't be found or its new routine answers nothing. */
t_object* makeBox(Patcher& patcher, t_dictionary* box);
/** Where a box without a place of its own stands: below all others. */
t_rect nextPlace(const Patcher& patcher);
t_object* findBox(const Patcher& patcher, t_symbol* varname);

}

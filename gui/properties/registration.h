// Functions that `itavo_addProperties` consists of.
#pragma once

#include <max/objects.h>

void itavo_addPropertyMessages(t_class* c);
/** Add the attributes that show and set properties of the current view: those in the inspector, and the
    hidden ones. */
void itavo_addViewAttributes(t_class* c);
void itavo_addHiddenViewAttributes(t_class* c);

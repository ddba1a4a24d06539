// The parts of `itavo_addProperties`.
#pragma once

#include <max/objects.h>

void itavo_addPropertyMessages(t_class* c);
/** The attributes that show and set the current view: those that the inspector lists, and the hidden ones. */
void itavo_addViewAttributes(t_class* c);
void itavo_addHiddenViewAttributes(t_class* c);

// Printing the description of a track to the console.
#pragma once

#include <max/objects.h>

struct TavoTrack;

/** Prints as `object`. Takes the lock of the track's container, if it is in one. */
void tavoTrack_print(t_object* object, const TavoTrack* track);

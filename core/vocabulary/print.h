// The description of a track in the console.
#pragma once

#include <max/objects.h>

struct TavoTrack;

/** Reads the track under its container's lock, if it stands in one. */
void tavoTrack_print(t_object* object, const TavoTrack* track);

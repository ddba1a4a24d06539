// Copies of whole tracks and containers. For copies of a range of time see paste.h.
//
// Callers hold this container's lock for writing and may read the other one.
#pragma once

#include "core/container/record.h"

/** Makes this container a copy of the other with all buffers, tracks, names and info. 0 when out of memory, and then
    the container is empty; else 1. */
bool tavoContainer_copyFrom(TavoContainer* container, const TavoContainer* other);

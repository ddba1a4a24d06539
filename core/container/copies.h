// Copies of whole containers. For copies of a range of time see paste.h.
//
// Callers hold the lock of `container` for writing and that of `other` for reading.
#pragma once

#include "core/container/record.h"

/** Makes `container` a copy of `other` with all buffers, tracks, names and info. False when out of memory,
    and then `container` is empty. */
bool tavoContainer_copyFrom(TavoContainer* container, const TavoContainer* other);

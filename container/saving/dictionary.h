// Writing a container to a dictionary of the host and reading it back. Its members are those of JSON files.
// Main thread.
#pragma once

#include "formats/fileOptions.h"

#include <max/dictionaries.h>

struct TavoContainer;

/** Replaces the dictionary's entries by the container's content, except the entries with which boxes that
    share the dictionary count themselves. The caller holds no container lock. */
void tavoContainer_toDict(const TavoContainer* container, t_dictionary* dictionary,
                          const TavoFileOptions& options);

/** Replaces the container's content by the dictionary's. Doesn't notify listeners. False when out of memory,
    and the container is as before. */
bool tavoContainer_fromDict(TavoContainer* container, t_dictionary* dictionary);

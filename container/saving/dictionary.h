// A container as one of the host's dictionaries, with the members that its JSON files have. Main thread.
#pragma once

#include "formats/fileOptions.h"

#include <max/dictionaries.h>

struct TavoContainer;

/** Puts the container in place of all that the dictionary holds, except the entries by which boxes count their
    shared one. The caller holds no container lock. */
void tavoContainer_toDict(const TavoContainer* container, t_dictionary* dictionary,
                          const TavoFileOptions& options);

/** Puts the dictionary's content in place of the container's, and tells nobody. False without memory, and the
    container is as it was. */
bool tavoContainer_fromDict(TavoContainer* container, t_dictionary* dictionary);

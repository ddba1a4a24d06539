// How warnings and errors name a track: by its name, or by its number when it has none.
#pragma once

#include "core/container/record.h"

#include <string>

/** The caller holds the container lock for reading. */
inline std::string tavoContainer_getTrackTitle(const TavoContainer* container, int trackIndex)
{
    const t_symbol* name = tavoContainer_getTrackName(container, trackIndex);
    return name ? name->s_name : std::to_string(trackIndex + 1);
}

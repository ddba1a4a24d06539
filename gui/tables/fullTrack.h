// A point, a marker or a row that is drawn into a full track doesn't appear. The console tells why.
#pragma once

#include "gui/tables/access.h"

/** To be called before frames are added to a track. Warns of those that it has no room for, once until it has had
    room again. */
void itavo_warnIfFull(const TrackEdit&, int newFrames);

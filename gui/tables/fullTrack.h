// The warning that a track is full: otherwise nobody would know why a point, a marker or a row that was drawn doesn't
// appear.
#pragma once

#include "gui/tables/access.h"

/** To be called before frames are added to a track. Warns if it has no room for them. It doesn't warn again until the
    track has had room. */
void itavo_warnIfFull(const TrackEdit&, int newFrames);

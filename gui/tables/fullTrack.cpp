#include "gui/tables/fullTrack.h"

#include "container/data/maxTavo.h"
#include "core/container/trackTitle.h"
#include "core/track/room.h"
#include "core/vocabulary/edit.h"

#include <max/max.h>

void itavo_warnIfFull(const TrackEdit& edit, int newFrames)
{
    tavoTrack_noteLeftOut(edit.track, newFrames);
    const int leftOut = tavoTrack_takeLeftOut(edit.track);
    TavoContainer* container = edit.track->owner;
    if (leftOut < 1 || !container || !itavo_getData(container)->verbose) return;
    const std::string title = tavoContainer_getTrackTitle(container, edit.track->trackIndex);
    object_warn(&itavo_getData(container)->object, TavoFullTrackWarning, title.c_str(), leftOut);
}

// What the tracks of a container say about how they want to be shown.
#pragma once

#include "gui/bridge/editorHost.h"

#include <vector>

struct MaxTavo;

/** The track slots that get a view, with their tracks in the given buffer. The caller must hold the
    container's lock for reading, and may use the tracks only while it does. */
std::vector<ViewSlot> itavo_readViewSlots(MaxTavo* data, int buffer);
/** The configuration text that a slot's track brings along, or null. The caller must hold the container's
    lock for reading. */
t_symbol* itavo_getSlotConfiguration(MaxTavo* data, int slot);

/** Whether a track's "gui" entry is the bare name of an interface; anything else is a configuration text. */
bool itavo_isViewInterfaceName(const t_symbol* text);

// What the tracks of a container say about how they want to be shown.
#pragma once

#include "gui/bridge/editorHost.h"

#include <vector>

struct MaxTavo;

/** The slots that get a view, with their tracks in a buffer. The container is locked for reading, and the tracks
    are good for as long. */
std::vector<ViewSlot> itavo_readViewSlots(MaxTavo* data, int buffer);
/** The text that a slot brings along, or null. The container is locked for reading. */
t_symbol* itavo_getSlotConfiguration(MaxTavo* data, int slot);

/** Whether a track's "gui" entry is the bare name of an interface; anything else is a configuration text. */
bool itavo_isViewInterfaceName(const t_symbol* text);

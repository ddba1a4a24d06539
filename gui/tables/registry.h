// The tables by their names, and which of them suit a track.
//
// Tables are made at the first look-up and never change, so views keep pointers to them. What looks at a
// container takes its read lock through access.h.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

#include <max/atoms.h>

struct TavoContainer;
struct TavoTrack;

/** Null for a name that no table has, as "spectrogram". */
const WexaGuiInterface* itavo_findGuiInterface(const t_symbol* name);

/** "spectrogram" counts as "sonogram" here. */
bool itavo_trackSupportsInterface(const TavoTrack* track, const t_symbol* name);
/** The interface with which a track is shown as long as nobody chooses one. */
t_symbol* itavo_getTrackInterfaceKind(const TavoTrack* track);
/** "buffer_wave" for "wave" and for itself; null where a buffer~ can't be shown like that. */
t_symbol* itavo_bufferInterfaceFor(const t_symbol* name);

std::vector<InterfaceChoice> itavo_getInterfacesOfTrack(const TavoTrack* track);
std::vector<InterfaceChoice> itavo_getInterfacesOfBuffers();
/** For each track slot, what the info entry "gui" of its first track chooses, or else the default. */
std::vector<const char*> itavo_getInterfacesOfSlots(TavoContainer* container, bool picturesOnly);

/** -1 when the container is null or doesn't hold the track. */
TrackSlot itavo_getTrackSlot(TavoContainer* container, const TavoTrack* track);

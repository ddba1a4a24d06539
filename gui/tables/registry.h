// Finds tables by their names, and tells which of them suit a track.
//
// Tables are made at the first look-up and never change, so views keep pointers to them. Functions that read
// a container lock it for reading through access.h.
#pragma once

#include "editors/framework/interfaces/guiInterface.h"

#include <max/atoms.h>

struct TavoContainer;
struct TavoTrack;

/** Adds a table, or puts it in the place of the one with this name, for all views that are made from then on.
    Its `kind` says which view shows it, and which tracks it suits. Views keep pointers to their tables, so it
    must live as long as the library. Main thread only. */
void itavo_registerGuiInterface(const char* name, const WexaGuiInterface& table);
/** The table with this name, or null. The alias "spectrogram" isn't accepted. */
const WexaGuiInterface* itavo_findGuiInterface(const t_symbol* name);

/** Whether an interface suits a track. "spectrogram" is accepted for "sonogram". */
bool itavo_trackSupportsInterface(const TavoTrack* track, const t_symbol* name);
/** The interface with which a track is shown as long as nobody chooses one. */
t_symbol* itavo_getTrackInterfaceKind(const TavoTrack* track);
/** The variant of an interface for buffer~ objects, such as "buffer_wave" for "wave" or "buffer_wave". Null
    if the interface can't show a buffer~. */
t_symbol* itavo_bufferInterfaceFor(const t_symbol* name);

std::vector<InterfaceChoice> itavo_getInterfacesOfTrack(const TavoTrack* track);
std::vector<InterfaceChoice> itavo_getInterfacesOfBuffers();
/** For each track slot, the interface that the info entry "gui" of its first track names, or else the
    default. */
std::vector<const char*> itavo_getInterfacesOfSlots(TavoContainer* container, bool picturesOnly);

/** The slot of a track; -1 if the container is null or doesn't hold the track. */
TrackSlot itavo_getTrackSlot(TavoContainer* container, const TavoTrack* track);

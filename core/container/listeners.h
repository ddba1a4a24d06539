// Container events and their listeners.
//
// Code that has changed a container calls tavoContainer_notify after it has released the container lock.
// Listeners are called on the same thread, the newest first, with the listener lock held for reading: a
// listener must not add or remove listeners of the same container.
#pragma once

#include "core/container/record.h"

#include <span>

enum TavoContainerEvent : int32_t
{
    TavoContentChanged,
    TavoTrackAdded,
    TavoTrackRemoved,
    TavoTrackReplaced,
    TavoTrackNameChanged,
    TavoTrackMxColNamesChanged,
    TavoTrackKindChanged,
    TavoOutputTrackChanged,
    TavoRemovedAllTracks,
    TavoNumBuffersChanged,
    TavoBufferNameChanged,
    TavoBufferInfoChanged,
    TavoBufferPasted,
    TavoTrackPasted,
    TavoBufferCutted,
    TavoTrackCutted,
    TavoTrackResampled,
    TavoPredefTracksAdded,
    TavoAllTracksContentChanged,
    TavoTrackPurged,
    TavoBufferAppended,
    TavoNumContainerEvents
};

/** The name of each event, by event code, as the host's notifications use it. */
std::span<const char* const, TavoNumContainerEvents> tavoContainer_eventTexts();

/** A buffer or track index of -1 means all of them, or that the event concerns no particular one. */
using TavoContainerListenerFn = void (*)(void* owner, TavoContainer* container, int32_t buffer,
                                         int32_t trackIndex, int32_t event, int32_t argument, void* pointer);

/** Adds a listener. An owner and callback that are added twice are called twice. */
void tavoContainer_addListener(TavoContainer* container, void* owner, TavoContainerListenerFn callback);
/** Removes all listeners of the owner. */
void tavoContainer_removeListener(TavoContainer* container, void* owner);
void tavoContainer_removeAllListeners(TavoContainer* container);

void tavoContainer_notify(TavoContainer* container, int32_t event, int32_t buffer, int32_t trackIndex,
                          int32_t argument = 0, void* pointer = nullptr);

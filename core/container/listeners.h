// Container events and those who listen to them.
//
// Whoever has changed a container says so with tavoContainer_notify, after releasing the container lock.
// Listeners are called on that thread, the newest first, with the listener lock held for reading: a listener
// must not add or remove listeners of the same container.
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

/** The texts of the notifications that tell of the events, by event code. */
std::span<const char* const, TavoNumContainerEvents> tavoContainer_eventTexts();

/** Buffer or track index -1: all of them, or no single one. */
using TavoContainerListenerFn = void (*)(void* owner, TavoContainer* container, int32_t buffer,
                                         int32_t trackIndex, int32_t event, int32_t argument, void* pointer);

/** Each call adds one: the same owner and callback twice are called twice. */
void tavoContainer_addListener(TavoContainer* container, void* owner, TavoContainerListenerFn callback);
/** Removes all listeners of the owner. */
void tavoContainer_removeListener(TavoContainer* container, void* owner);
void tavoContainer_removeAllListeners(TavoContainer* container);

void tavoContainer_notify(TavoContainer* container, int32_t event, int32_t buffer, int32_t trackIndex,
                          int32_t argument = 0, void* pointer = nullptr);

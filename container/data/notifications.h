// Container events as notifications of the host.
//
// The method "notify" of every object that is attached to a data object is called for each change of its
// container. The message is one of the symbols below, the sender is the data object, and the data a
// TavoChange. The call comes on the thread that made the change, while the container's list of listeners is
// locked: a receiver should only note what it needs and do the rest later.
#pragma once

#include "core/container/listeners.h"

#include <max/atoms.h>

struct MaxTavo;

/** What has changed. A buffer or track index of -1 means all. */
struct TavoChange
{
    int32_t bufferIndex;
    int32_t trackIndex;
};

void maxTavo_initNotifications();
/** The message for a container event (TavoContainerEvent). */
t_symbol* maxTavo_eventSymbol(int event);

/** Every data object adds this function as a listener to its container, with itself as the owner. */
void maxTavo_onContainerChange(void* owner, TavoContainer* container, int32_t buffer, int32_t trackIndex,
                               int32_t event, int32_t argument, void* pointer);

/** "TavoAudioBufferChanged", without data: a buffer~ of the container's family was made, freed or changed. It
    is sent even while the other notifications are switched off. */
t_symbol* maxTavo_audioBufferSymbol();
/** The callback of the buffer~ reference of every data object. */
void maxTavo_onAudioBufferChange(void* owner, int code);
/** Tells that reference how many buffers the container has. */
void maxTavo_followNumBuffers(MaxTavo* data);

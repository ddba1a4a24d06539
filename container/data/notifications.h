// Container events as notifications of the host.
//
// Whoever is attached to a data object hears of each change of its container through its method "notify": the
// message is one of these symbols, the sender the data object, the data a TavoChange. It comes on the thread
// of the change, while the container's list of listeners is locked: a receiver notes what it needs and does
// the rest later.
#pragma once

#include "core/container/listeners.h"

#include <max/atoms.h>

struct MaxTavo;

/** -1: all buffers, or all tracks. */
struct TavoChange
{
    int32_t bufferIndex;
    int32_t trackIndex;
};

void maxTavo_initNotifications();
/** The message that tells of an event. */
t_symbol* maxTavo_eventSymbol(int event);

/** The container listener of every data object, which is its owner. */
void maxTavo_onContainerChange(void* owner, TavoContainer* container, int32_t buffer, int32_t trackIndex,
                               int32_t event, int32_t argument, void* pointer);

/** "TavoAudioBufferChanged", without data: a buffer~ of the container's family came, went or changed. It is sent
    also while the others are switched off. */
t_symbol* maxTavo_audioBufferSymbol();
/** The callback of every data object's buffer~ reference. */
void maxTavo_onAudioBufferChange(void* owner, int code);
/** Gives that reference a member for each buffer. */
void maxTavo_followNumBuffers(MaxTavo* data);

// The listeners of a container form a linked list with the newest in front. Its nodes come from a pool that
// all containers share, and go back there.

#include "core/container/listeners.h"

#include "core/support/nodePool.h"

struct TavoContainerListener
{
    void* owner = nullptr;
    TavoContainerListenerFn callback = nullptr;
    TavoContainerListener* next = nullptr;
};

namespace {

TavoNodePool<TavoContainerListener> pool;

/** In the order of TavoContainerEvent. */
constexpr const char* eventTexts[TavoNumContainerEvents] = {
    "TavoContentChanged",
    "TavoTrackAdded",
    "TavoTrackRemoved",
    "TavoTrackReplaced",
    "TavoTrackNameChanged",
    "TavoTrackMxColNamesChanged",
    "TavoTrackKindChanged",
    "TavoOutputTrackChanged",
    "TavoRemovedAllTracks",
    "TavoNumBuffersChanged",
    "TavoBufferNameChanged",
    "TavoBufferInfoChanged",
    "TavoBufferPasted",
    "TavoTrackPasted",
    "TavoBufferCutted",
    "TavoTrackCutted",
    "TavoTrackResampled",
    "TavoPredefTracksAdded",
    "TavoAllTracksContentChanged",
    "TavoTrackPurged",
    "TavoBufferAppended",
};

}

std::span<const char* const, TavoNumContainerEvents> tavoContainer_eventTexts()
{
    return eventTexts;
}

void tavoContainer_addListener(TavoContainer* container, void* owner, TavoContainerListenerFn callback)
{
    TavoWriteGuard guard(container->listenerLock);
    TavoContainerListener* node = pool.take();
    if (!node) return;
    *node = {owner, callback, container->listeners};
    container->listeners = node;
}

void tavoContainer_removeListener(TavoContainer* container, void* owner)
{
    TavoWriteGuard guard(container->listenerLock);
    pool.giveBackIf(&container->listeners,
                    [owner](const TavoContainerListener& node) { return node.owner == owner; });
}

void tavoContainer_removeAllListeners(TavoContainer* container)
{
    TavoWriteGuard guard(container->listenerLock);
    pool.giveBackIf(&container->listeners, [](const TavoContainerListener&) { return true; });
}

void tavoContainer_notify(TavoContainer* container, int32_t event, int32_t buffer, int32_t trackIndex,
                          int32_t argument, void* pointer)
{
    TavoReadGuard guard(container->listenerLock);
    for (TavoContainerListener *node = container->listeners, *next; node; node = next) {
        next = node->next;
        node->callback(node->owner, container, buffer, trackIndex, event, argument, pointer);
    }
}

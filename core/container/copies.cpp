// Copying whole containers.

#include "core/container/copies.h"

#include "core/container/buffers.h"
#include "core/container/paste.h"
#include "core/container/slots.h"
#include "core/track/copies.h"

namespace {

bool copyBuffer(TavoContainer* container, const TavoContainer* other, int buffer)
{
    for (int t = 0; t < other->numTracks; t++) {
        TavoTrack* copy = tavoTrack_clone(tavoContainer_slot(other, buffer, t));
        if (!copy) return false;
        tavoContainer_linkTrack(container, buffer, t, copy);
    }
    tavoContainer_putBufferName(container, buffer, other->bufferNames.items[buffer]);
    tavoHash_putAll(container->bufferInfo.items[buffer], other->bufferInfo.items[buffer]);
    return true;
}

}

bool tavoContainer_copyFrom(TavoContainer* container, const TavoContainer* other)
{
    tavoContainer_clear(container);
    if (tavoContainer_resize(container, other->numBuffers, other->numTracks) != TavoDone) return false;
    for (int b = 0; b < other->numBuffers; b++) {
        if (copyBuffer(container, other, b)) continue;
        tavoContainer_clear(container);
        return false;
    }
    for (int t = 0; t < other->numTracks; t++) {
        tavoContainer_putTrackName(container, t, other->trackNames.items[t]);
        tavoContainer_setColNameListAt(&container->colNames, t, &other->colNames, t);
    }
    return true;
}

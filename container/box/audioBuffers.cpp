// How a box follows the buffer~ objects of its container's name. It is notified of changes in the buffer~ of
// its current buffer, and adds a buffer to the container for each of "NAME.1", "NAME.2" and so on. It never
// removes buffers.

#include "container/box/tavoObj.h"

#include <max/attributes.h>
#include <max/time.h>

void tavoObj_audioBufferChanged(void* owner, int)
{
    qelem_set(static_cast<TavoObj*>(owner)->audioBufferQueue);
}

void tavoObj_attachAudioBuffers(TavoObj* x)
{
    audioBufferArrayRef_setName(&x->audioBuffers, x->data->name);
    tavoObj_updateCurrentBufferTilda(x);
    qelem_set(x->audioBufferQueue);
}

void tavoObj_updateCurrentBufferTilda(TavoObj* x)
{
    audioBufferArrayRef_setNumBuffers(&x->audioBuffers, tavoObj_numBuffers(x));
    // From now on, the box is notified of changes in this buffer~.
    audioBufferArrayRef_getBuffer(&x->audioBuffers, tavoObj_bufferIndex(x));
}

void tavoObj_updateBufferTildaCount(TavoObj* x)
{
    tavoObj_updateCurrentBufferTilda(x);
    const int count = audioBufferArrayRef_countMembers(&x->audioBuffers);
    if (count > tavoObj_numBuffers(x)) object_attr_setlong(x, gensym("numbuffers"), count);
}

// Boxes that declare their track: with `predef` on, the container has the client's set of track attributes
// registered and makes a track of it. None of this is called with the client's lock.
#pragma once

#include "objects/client/client.h"

/** Registers the set, if that is wanted, possible and not yet done. A conflict turns `predef` off. */
void tavoTrackClient_predefine(TavoTrackClient* x);
/** Ends the registration, with which the track goes. */
void tavoTrackClient_undefine(TavoTrackClient* x);

void tavoTrackClient_addPredefAttribute(t_class* c, const char* order);

/** Keeps the container from reading a registered set while its owner, who has the client's lock, works on it. */
class TavoClientAttrsGuard
{
public:
    explicit TavoClientAttrsGuard(TavoTrackClient* x)
    {
        if (x->predefined) lock = std::unique_lock(x->data->predefined.mutex);
    }

private:
    std::unique_lock<std::mutex> lock;
};

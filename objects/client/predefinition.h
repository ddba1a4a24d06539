// Predefined tracks: while a box has `predef` on, its track attributes are registered in the container, which
// makes a track of this description. Callers of these functions must not hold the client's lock.
#pragma once

#include "objects/client/client.h"

/** Registers the client's track attributes, if `predef` is on and there is a container. If the container has
    a conflicting track, `predef` is turned off. */
void tavoTrackClient_predefine(TavoTrackClient* x);
/** Removes the registration, and the track with it. */
void tavoTrackClient_undefine(TavoTrackClient* x);

void tavoTrackClient_addPredefAttribute(t_class* c, const char* order);

/** Keeps the container from reading registered track attributes while their owner changes them. The owner
    must hold the client's lock. */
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

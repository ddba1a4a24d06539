// How objects refer to containers.
//
// An object keeps a slot with the data object that it works on. In own mode it is a user, and the container
// lives as long as it has one; when the last user leaves a named container for another one, the data is kept
// and handed to the next that asks for the name. In the other two modes the slot is only as good as the
// container's binding: the object is attached to it and told when it comes and goes.
//
// Each of these runs under the registry mutex.
#pragma once

#include "container/data/maxTavo.h"

/**
    Own mode: points the slot at the container of a name. With `create` a missing one is made: "unnamed" becomes the
    first free "unnamed-%d", which is written back, and no name an anonymous one. 0 when nothing was done.

    `previous` gets what the slot held, or NULL when that is gone. With `keep`, a container that has tracks stays after
    its last user has left. The warning object hears of data that was kept or found again.
*/
int maxTavo_refOwn(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep);
int maxTavo_refOwnUnlocked(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep,
                           bool create);

/** A user leaves a container: the end of own mode. With `keep` as above. False when the data is gone. The
    caller has the registry mutex. */
bool maxTavo_leave(MaxTavo* data, t_object* warn, bool keep);

/** Set mode: follows a name, whether or not there is a container of it. NULL ends it. -1 for a NULL slot. */
int maxTavo_refSet(MaxTavo** slot, t_object* client, t_symbol* name);

/** Connect mode: looks the name up now, when its binding was announced. */
int maxTavo_refConnect(MaxTavo** slot, t_object* client, t_symbol* name);

// How objects refer to containers.
//
// An object keeps a slot: a pointer to the data object that it works on. There are three modes. In own mode
// the object is a user, and the container exists as long as it has users. When the last user moves from a
// named container to another one, the data can be kept, and the next object that refers to the name gets it
// back. In set mode and connect mode the object is no user: it is attached to the container and notified when
// a container of that name appears or is freed.
//
// Each of these functions takes the registry mutex, unless it says otherwise.
#pragma once

#include "container/data/maxTavo.h"

/**
    Own mode: points the slot to the container of a name. With `create` a missing container is made: for the
    name "unnamed" it gets the first free name "unnamed-%d", which is written back, and without a name it is
    anonymous. 0 when nothing was done.

    `previous` gets the old content of the slot, or NULL when that was freed. With `keep`, a container that
    has tracks is kept after its last user has left. The object `warn` posts warnings about data that was kept
    or found again.
*/
int maxTavo_refOwn(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep);
int maxTavo_refOwnUnlocked(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep,
                           bool create);

/** Ends own mode: removes a user from a container. `keep` and `warn` are as in maxTavo_refOwn. False when the
    data was freed. The caller holds the registry mutex. */
bool maxTavo_leave(MaxTavo* data, t_object* warn, bool keep);

/** Set mode: follows a name, whether or not there is a container with it yet. A NULL name ends this. -1 when
    `slot` is NULL. */
int maxTavo_refSet(MaxTavo** slot, t_object* client, t_symbol* name);

/** Connect mode: points the slot to the container that has the name now. For clients that were notified of a
    new binding. -1 when `slot` is NULL. */
int maxTavo_refConnect(MaxTavo** slot, t_object* client, t_symbol* name);

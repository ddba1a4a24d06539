// References of objects to containers. When an object in own mode moves, it becomes a user of the new
// container before it leaves the old one. The other two modes don't count users, they only attach and detach.
// The table of kept containers is a user of each of them: it takes over the reference of the last user that
// left, and releases it when the container has a new user.
//
// When a container is freed, clients in set mode or connect mode are only notified, and their slots may go on
// pointing to it. So the pointer in a slot is looked up among the live objects before it is used.

#include "container/data/references.h"

#include "core/support/hash.h"
#include "maxhelpers/liveObjects.h"

#include <max/console.h>
#include <max/time.h>

#include <cstring>
#include <string>
#include <unordered_map>
#include <utility>

namespace {

constexpr char garbagePrefix[] = "unnamed-garbage-";

/** The kept containers, by name: those whose last user moved to another one. The table is their user. */
TavoHashTable& garbage()
{
    static TavoHashTable* table = [] {
        auto* made = new TavoHashTable;
        tavoHash_init(made, 2);
        return made;
    }();
    return *table;
}

t_symbol* numberedName(const char* prefix, long long number)
{
    return gensym((prefix + std::to_string(number)).c_str());
}

t_symbol* firstFreeUnnamed()
{
    static int counter = 1;
    t_symbol* name = gensym("unnamed");
    while (maxTavo_findByNameUnlocked(name)) name = numberedName("unnamed-", counter++);
    return name;
}

t_symbol* freeGarbageName()
{
    auto time = static_cast<long long>(systimer_gettime());
    t_symbol* name = numberedName(garbagePrefix, time);
    while (maxTavo_findByNameUnlocked(name)) name = numberedName(garbagePrefix, ++time);
    return name;
}

void putAside(MaxTavo* data, t_object* warn)
{
    if (data->name)
        object_warn(warn, "saved data of unreferred Tavo container '%s'", data->name->s_name);
    else {
        maxTavo_setName(data, freeGarbageName());
        audioBufferArrayRef_release(&data->audioBuffers); // no buffer~ belongs to such a name
        object_warn(warn, "saved data of unreferred Tavo container under '%s'", data->name->s_name);
    }
    tavoHash_put(&garbage(), tavoAtom_fromSym(data->name), tavoAtom_fromObj(data));
}

/** Takes a container that has a user again out of the table. */
void handBack(MaxTavo* data, t_object* warn)
{
    t_symbol* name = data->name;
    if (!name || !tavoHash_remove(&garbage(), tavoAtom_fromSym(name))) return;
    if (std::strncmp(name->s_name, garbagePrefix, std::strlen(garbagePrefix)) == 0) {
        maxTavo_unbind(data);
        object_warn(warn, "recovered data of unreferred Tavo container '%s'", name->s_name);
    } else
        object_warn(warn, "recovered unreferred Tavo container data from '%s'", name->s_name);
    maxTavo_releaseUnlocked(data);
}

/** Notes the name that a slot in set mode follows from now on (NULL: none), and answers the previous name.
    The container's own name can't be used for this, since it may have changed, and there may be no
    container. */
t_symbol* noteFollowedName(MaxTavo** slot, t_symbol* name)
{
    static auto* names = new std::unordered_map<MaxTavo**, t_symbol*>;
    t_symbol* before = std::exchange((*names)[slot], name);
    if (!name) names->erase(slot);
    return before;
}

void detachClient(MaxTavo* data, t_object* client)
{
    if (client && tavoLive_contains(data)) object_detach_byptr(data, client);
}

}

bool maxTavo_leave(MaxTavo* data, t_object* warn, bool keep)
{
    if (!keep || data->users != 1 || data->container.numTracks < 1) {
        const bool isHeld = data->holds > 0;
        return maxTavo_releaseUnlocked(data) > 0 || isHeld;
    }
    putAside(data, warn);
    return true;
}

int maxTavo_refOwnUnlocked(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep,
                           bool create)
{
    MaxTavo* old = *slot;
    MaxTavo* found = nullptr;
    if (previous) *previous = old;

    t_symbol* wanted = name && maxTavo_isName(*name) ? *name : nullptr;
    if (wanted && !(create && wanted == gensym("unnamed"))) {
        if (old && old->name == wanted) return 1;
        found = maxTavo_findByNameUnlocked(wanted);
        if (!found && create) found = maxTavo_create(wanted);
    } else if (name && create) {
        if (wanted) *name = wanted = firstFreeUnnamed();
        found = maxTavo_create(wanted);
    }
    if (!found && !create) return 0;
    if (found == old) return 1;

    if (found) maxTavo_retain(found);
    *slot = found;
    if (old && !maxTavo_leave(old, warn, keep && name) && previous) *previous = nullptr;
    if (found) handBack(found, warn);
    return 1;
}

int maxTavo_refOwn(MaxTavo** slot, MaxTavo** previous, t_symbol** name, t_object* warn, bool keep)
{
    std::lock_guard lock(maxTavo_registryMutex());
    return maxTavo_refOwnUnlocked(slot, previous, name, warn, keep, false);
}

int maxTavo_refSet(MaxTavo** slot, t_object* client, t_symbol* name)
{
    if (!slot) return -1;
    std::lock_guard lock(maxTavo_registryMutex());
    detachClient(*slot, client);
    if (const t_symbol* before = noteFollowedName(slot, name))
        globalsymbol_dereference(client, maxTavo_boundSymbol(before)->s_name, "Tavo");
    *slot = nullptr;
    if (!name) return 0;
    *slot = static_cast<MaxTavo*>(globalsymbol_reference(client, maxTavo_boundSymbol(name)->s_name, "Tavo"));
    if (*slot) object_attach_byptr(*slot, client);
    return 0;
}

int maxTavo_refConnect(MaxTavo** slot, t_object* client, t_symbol* name)
{
    if (!slot) return -1;
    std::lock_guard lock(maxTavo_registryMutex());
    detachClient(*slot, client);
    *slot = maxTavo_findByNameUnlocked(name);
    if (*slot && client) object_attach_byptr(*slot, client);
    return 0;
}

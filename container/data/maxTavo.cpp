// Data objects: making, naming and freeing them.
//
// Callers of `create`, `setName`, `unbind` and the functions that end in `Unlocked` hold the registry mutex;
// the other functions take it. Removing the last user or hold frees the data object. A new data object has
// neither, so if a hold ends before the object is retained, it is freed.

#include "container/data/maxTavo.h"

#include "container/client/interface.h"
#include "container/data/notifications.h"
#include "container/data/predefined.h"
#include "core/graph/nodes.h"
#include "maxhelpers/liveObjects.h"
#include "maxhelpers/record.h"

#include <cstring>
#include <string>

namespace {

t_class* dataClass = nullptr;

t_symbol* dataClassName()
{
    static t_symbol* name = gensym("Tavo");
    return name;
}

void* newData(t_symbol*, long, t_atom*)
{
    auto* data = maxRecord_new<MaxTavo>(dataClass);
    if (!data) return nullptr;
    tavoLive_add(data);
    maxTavo_initPredefTracks(data);
    audioBufferArrayRef_init(&data->audioBuffers, data, maxTavo_onAudioBufferChange);
    data->audioBuffers.hearsOfAll = true;
    if (!tavoContainer_init(&data->container)) {
        object_free(data);
        return nullptr;
    }
    tavoContainer_addListener(&data->container, data, maxTavo_onContainerChange);
    return data;
}

void freeData(MaxTavo* data)
{
    tavoLive_remove(data);
    audioBufferArrayRef_release(&data->audioBuffers);
    maxTavo_freePredefTracks(data);
    tavoContainer_deinit(&data->container);
    maxRecord_destroy(data);
}

/** Removes the object from the host's registry. It is there when it has a name, or objects have been attached
    to it. */
void unregister(MaxTavo* data)
{
    t_symbol *space, *name;
    if (object_findregisteredbyptr(&space, &name, data) == MAX_ERR_NONE) object_unregister(data);
}

bool isUnused(const MaxTavo* data)
{
    return data->users <= 0 && data->holds <= 0;
}

}

void maxTavo_initClass()
{
    dataClass =
        class_new("Tavo", asMethod(&newData), asMethod(&freeData), sizeof(MaxTavo), nullptr, A_GIMME, 0);
    tavoGraph_registerTypes();
    maxTavo_addClientMethods(dataClass);
    class_register(gensym("nobox"), dataClass);
    maxTavo_initNotifications();
}

std::recursive_mutex& maxTavo_registryMutex()
{
    static auto* mutex = new std::recursive_mutex; // never freed: any thread may still use it
    return *mutex;
}

MaxTavo* maxTavo_create(t_symbol* name)
{
    auto* data = static_cast<MaxTavo*>(object_new(gensym("nobox"), dataClassName()));
    if (data) maxTavo_setName(data, name);
    return data;
}

// Names.

bool maxTavo_isName(const t_symbol* name)
{
    return name && *name->s_name && *name->s_name != '@' && std::strcmp(name->s_name, "<unnamed>") != 0;
}

t_symbol* maxTavo_boundSymbol(const t_symbol* name)
{
    return gensym((std::string(name->s_name) + "-tavo").c_str());
}

void maxTavo_setName(MaxTavo* data, t_symbol* name)
{
    maxTavo_unbind(data);
    if (!name) return;
    data->name = name;
    audioBufferArrayRef_setName(&data->audioBuffers, name);
    maxTavo_followNumBuffers(data);
    unregister(data);
    data->registration = object_register(gensym("tavo"), name, data);
    t_symbol* bound = maxTavo_boundSymbol(name);
    bound->s_thing = &data->object;
    globalsymbol_bind(&data->object, bound->s_name, 0);
}

void maxTavo_rename(MaxTavo* data, t_symbol* name)
{
    std::lock_guard lock(maxTavo_registryMutex());
    maxTavo_setName(data, name);
}

void maxTavo_unbind(MaxTavo* data)
{
    if (!data->name) return;
    maxTavo_undefAllTracks(data);
    audioBufferArrayRef_release(&data->audioBuffers);
    t_symbol* bound = maxTavo_boundSymbol(data->name);
    if (data->registration) object_unregister(data->registration);
    data->name = nullptr;
    data->registration = nullptr;
    globalsymbol_unbind(&data->object, bound->s_name, 0);
    if (bound->s_thing == &data->object)
        bound->s_thing = nullptr; // a receiver of the notification may have bound another one
}

MaxTavo* maxTavo_findByNameUnlocked(t_symbol* name)
{
    if (!name) return nullptr;
    void* thing = maxTavo_boundSymbol(name)->s_thing;
    if (!tavoLive_contains(thing) || object_classname(thing) != dataClassName()) return nullptr;
    return static_cast<MaxTavo*>(thing);
}

MaxTavo* maxTavo_findByName(t_symbol* name)
{
    std::lock_guard lock(maxTavo_registryMutex());
    return maxTavo_findByNameUnlocked(name);
}

// Users and holds. Where possible, memory is freed after the registry mutex has been released, since freeing
// hours of sound takes time.

void maxTavo_retain(MaxTavo* data)
{
    data->users++;
}

int maxTavo_releaseUnlocked(MaxTavo* data)
{
    const int left = --data->users;
    if (left > 0) return left;
    const MaxTavoHold hold(data); // frees the data at the end, whatever receivers of the unbinding do
    maxTavo_unbind(data);
    return left;
}

void maxTavo_release(MaxTavo* data)
{
    const MaxTavoHold hold(data); // keeps the data until the mutex is released
    std::lock_guard lock(maxTavo_registryMutex());
    maxTavo_releaseUnlocked(data);
}

void maxTavo_hold(MaxTavo* data)
{
    if (data) data->holds++;
}

void maxTavo_unhold(MaxTavo* data)
{
    if (!data) return;
    bool unused = false;
    {
        std::lock_guard lock(maxTavo_registryMutex());
        data->holds--;
        unused = isUnused(data);
    }
    if (unused) object_free(data);
}

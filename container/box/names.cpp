// The container of a box: its name, moving the box to another container, and the dictionary that all boxes of
// a name share.
//
// A move has a fixed order. The box becomes a user of the new container, then its reference changes and it
// leaves the old container, then its listeners move. The old container is held until the end, so its memory
// is valid even when it has no users any more.

#include "container/box/tavoObj.h"
#include "container/data/references.h"
#include "core/container/listeners.h"
#include "core/track/listeners.h"
#include "maxhelpers/attributeTable.h"

#include <max/max.h>

#include <string>
#include <utility>

namespace {

/** Adds the box as a listener of its container and of the tracks. */
void enter(TavoObj* x)
{
    x->listensTo = tavoObj_container(x);
    tavoContainer_addListener(tavoObj_container(x), x, tavoObj_containerChanged);
    object_attach_byptr_register(x->data, x, gensym("nobox"));
    x->heardArrivals = 0;
    tavoObj_listenToTracks(x);
    tavoObj_attachAudioBuffers(x);
}

void stopListening(TavoObj* x, MaxTavo* data)
{
    TavoContainer* container = &data->container;
    x->listensTo = nullptr;
    tavoContainer_removeListener(container, x);
    object_detach_byptr(data, x);
    TavoReadGuard guard(container->lock);
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = 0; t < container->numTracks; t++)
            if (TavoTrack* track = tavoContainer_getTrack(container, b, t))
                tavoTrack_removeListener(track, x);
}

/** Finishes a move after the reference has changed. The caller holds the old container. */
void arrive(TavoObj* x, MaxTavo* old)
{
    if (old) stopListening(x, old);
    enter(x);
    tavoObj_findRingMaster(x);
    tavoObj_selectBufferIndex(x, tavoObj_bufferIndex(x));
}

/** Runs a change that renames the box's container or moves the box to another one. Then calls the hook of the
    class and changes to the shared dictionary of the new name. */
template <typename Change>
void changeContainer(TavoObj* x, Change change)
{
    MaxTavo* old = x->data;
    {
        const MaxTavoHold hold(old);
        change();
        if (x->data != old && x->containerChangedHook) x->containerChangedHook(x, old);
    }
    if (x->sharedDictName != x->data->name) {
        tavoObj_unregisterSharedDict(x);
        tavoObj_registerSharedDict(x);
    }
}

t_symbol* nameIn(long ac, const t_atom* av)
{
    if (ac < 1) return nullptr;
    if (av->a_type == A_LONG) return gensym(std::to_string(av->a_w.w_long).c_str());
    return av->a_type == A_SYM ? av->a_w.w_sym : nullptr;
}

void changeName(TavoObj* x, t_symbol* name)
{
    if (!name)
        tavoObj_attachUnnamed(x);
    else if (!maxTavo_isName(name) || name == x->data->name)
        return;
    else if (maxTavo_findByName(name))
        tavoObj_attachNamed(x, name, true);
    else if (x->data->users <= 1 + x->hasFollower) {
        maxTavo_rename(x->data, name);
        tavoObj_attachAudioBuffers(x);
        if (x->hasFollower) x->containerChangedHook(x, x->data);
    } else
        tavoObj_attachNew(x, name);
}

long entry(t_dictionary* d, const char* key, long byDefault)
{
    t_atom_long value = byDefault;
    dictionary_getlong(d, gensym(key), &value);
    return long(value);
}

}

bool tavoObj_attachNew(TavoObj* x, t_symbol* name)
{
    MaxTavo* old = x->data;
    const MaxTavoHold hold(old);
    {
        std::lock_guard lock(maxTavo_registryMutex());
        MaxTavo* made = maxTavo_create(name);
        if (!made) return false;
        maxTavo_retain(made);
        x->data = made;
        if (old) maxTavo_leave(old, &x->object, true);
    }
    arrive(x, old);
    return true;
}

bool tavoObj_attachNamed(TavoObj* x, t_symbol* name, bool keep)
{
    MaxTavo* old = x->data;
    const MaxTavoHold hold(old);
    if (!maxTavo_refOwn(&x->data, nullptr, &name, &x->object, keep)) {
        if (x->verbose) object_error(&x->object, "cannot find Tavo container '%s'", name->s_name);
        return false;
    }
    if (x->data != old) arrive(x, old);
    return true;
}

void tavoObj_attachUnnamed(TavoObj* x)
{
    if (x->data->name) tavoObj_attachNew(x, nullptr);
}

void tavoObj_moveTo(TavoObj* x, MaxTavo* data)
{
    MaxTavo* old = x->data;
    changeContainer(x, [=] {
        if (data == old) return tavoObj_attachAudioBuffers(x); // its name may have changed
        {
            std::lock_guard lock(maxTavo_registryMutex());
            maxTavo_retain(data);
            x->data = data;
            maxTavo_leave(old, &x->object, true);
        }
        arrive(x, old);
    });
}

void tavoObj_detach(TavoObj* x)
{
    if (!x->data) return;
    stopListening(x, x->data);
    const MaxTavoHold hold(x->data);
    std::lock_guard lock(maxTavo_registryMutex());
    maxTavo_releaseUnlocked(std::exchange(x->data, nullptr));
}

void tavoObj_refer(TavoObj* x, t_symbol*, long ac, const t_atom* av)
{
    if (ac > 0 && av->a_type != A_SYM) return;
    changeContainer(x, [=] {
        if (ac < 1)
            tavoObj_attachUnnamed(x);
        else
            tavoObj_attachNamed(x, av->a_w.w_sym, true);
    });
}

void tavoObj_setName(TavoObj* x, long ac, const t_atom* av)
{
    changeContainer(x, [=] { changeName(x, nameIn(ac, av)); });
}

t_max_err tavoObj_getName(TavoObj* x, void*, long* ac, t_atom** av)
{
    t_symbol* name = x->data->name;
    t_atom value;
    atom_setsym(&value, name ? name : gensym(""));
    const t_max_err result = maxAttribute_answer(ac, av, {&value, 1});
    if (!name) *ac = 0;
    return result;
}

// The shared dictionary has the name of the container. If another object has already registered a dictionary
// of that name, the boxes use it, but never free it.

void tavoObj_registerSharedDict(TavoObj* x)
{
    x->sharedDictName = x->data->name;
    if (x->sharedDictName) tavoObj_getSharedDict(x);
}

t_dictionary* tavoObj_getSharedDict(TavoObj* x)
{
    if (x->sharedDict) return x->sharedDict;
    t_symbol *space = gensym("dictionary"), *name = x->sharedDictName;
    auto* d = name ? static_cast<t_dictionary*>(object_findregistered(space, name)) : nullptr;
    const bool isNew = !d;
    if (isNew) d = dictionary_new();
    if (isNew && name) object_register(space, name, d);
    dictionary_transaction_lock(d);
    if (isNew) dictionary_appendlong(d, gensym("tavo_internal"), 1);
    dictionary_appendlong(d, gensym("tavo_count"), entry(d, "tavo_count", 0) + 1);
    dictionary_transaction_unlock(d);
    object_attach_byptr(d, x);
    return x->sharedDict = d;
}

void tavoObj_unregisterSharedDict(TavoObj* x)
{
    t_dictionary* d = std::exchange(x->sharedDict, nullptr);
    if (!d) return;
    object_detach_byptr(d, x);
    dictionary_transaction_lock(d);
    const long left = entry(d, "tavo_count", 1) - 1;
    const bool isOurs = entry(d, "tavo_internal", 0) == 1;
    dictionary_appendlong(d, gensym("tavo_count"), left);
    dictionary_transaction_unlock(d);
    if (left > 0 || !isOurs) return;
    object_unregister(d);
    object_free(d);
}

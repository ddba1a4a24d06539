// The registry of named objects, and which objects are attached to which.
//
// Every record lists its clients and what it is attached to, and both lists always agree: so an object that
// goes leaves nothing behind. One lock guards them and the names; it is never held while an object is called.

#include <algorithm>

#include "internal.h"

namespace {

// Keeps a map from a pair of symbols, namespace and name, to one object and a count, and mirrors
// that pair in the object's hostrecord so that it can be found from either side. Names and
// attachments are independent: an object without a name can have clients too. Attaching by name is
// a lookup followed by attaching by pointer. object_notify copies the clients under the lock and
// calls them without it, and host::leaveRegistry removes the name and attachments of one object
// together.
struct Registration
{
    t_object* object;
    int count; // of object_register
};

using Key = std::pair<t_symbol*, t_symbol*>;

std::mutex registryLock;
std::map<Key, Registration>& registered()
{
    // Allocated and never deleted, so that calls made while static objects are destroyed at exit
    // still find the map.
    static auto& objects = *new std::map<Key, Registration>;
    return objects;
}

template <typename T>
bool contains(const std::vector<T*>& all, const T* one)
{
    return std::find(all.begin(), all.end(), one) != all.end();
}

// The caller must hold registryLock. This drops the name whatever its count is, and reads the key
// from the record before clearing it there.
void unregister(t_object* x)
{
    hostrecord& record = *x->o_host;
    registered().erase({record.registeredSpace, record.registeredName});
    record.registeredSpace = record.registeredName = nullptr;
}

/** The objects that are attached to x, and the name under which x is registered. */
std::pair<std::vector<t_object*>, t_symbol*> audience(const t_object* x)
{
    std::lock_guard guard(registryLock);
    return {x->o_host->clients, x->o_host->registeredName};
}

bool isAttached(const t_object* x, const t_object* client)
{
    std::lock_guard guard(registryLock);
    return contains(x->o_host->clients, client);
}

}

void* object_register(t_symbol* name_space, t_symbol* name, void* x)
{
    if (!name_space || !name || !host::isLive(x)) return nullptr;
    std::lock_guard guard(registryLock);
    auto* object = static_cast<t_object*>(x);
    // try_emplace leaves an existing entry alone: if the name is taken, its count rises and the
    // caller gets the object that has it, not x. Registering A twice and then B under one name
    // gives A each time and a count of 3.
    auto [place, isNew] = registered().try_emplace(Key(name_space, name), Registration{object, 0});
    if (isNew) {
        // An object has one name at most, so a new one replaces the old along with its count. This
        // must precede the two assignments, because unregister finds the old entry through these
        // fields.
        if (object->o_host->registeredName) unregister(object);
        object->o_host->registeredSpace = name_space;
        object->o_host->registeredName = name;
    }
    ++place->second.count;
    return place->second.object;
}

t_max_err object_unregister(void* x)
{
    if (!host::isLive(x)) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(registryLock);
    auto* object = static_cast<t_object*>(x);
    // After unregister both symbols are null, a key that object_register never lets into the map,
    // so nothing is found.
    auto found = registered().find({object->o_host->registeredSpace, object->o_host->registeredName});
    if (found == registered().end()) return MAX_ERR_GENERIC;
    // A name registered three times needs three calls before it goes. Clients stay attached even
    // then.
    if (--found->second.count == 0) unregister(object);
    return MAX_ERR_NONE;
}

void* object_findregistered(t_symbol* name_space, t_symbol* name)
{
    std::lock_guard guard(registryLock);
    auto found = registered().find({name_space, name});
    return found == registered().end() ? nullptr : found->second.object;
}

t_max_err object_findregisteredbyptr(t_symbol** name_space, t_symbol** name, void* x)
{
    if (!host::isLive(x)) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(registryLock);
    const hostrecord& record = *static_cast<t_object*>(x)->o_host;
    if (!record.registeredName) return MAX_ERR_GENERIC;
    // Either result pointer may be null if the caller doesn't want it.
    if (name_space) *name_space = record.registeredSpace;
    if (name) *name = record.registeredName;
    return MAX_ERR_NONE;
}

void* object_attach(t_symbol* name_space, t_symbol* name, void* client)
{
    void* x = object_findregistered(name_space, name);
    // The lookup has released the lock by now; object_attach_byptr takes it again, and one thread
    // can't lock a std::mutex twice.
    return object_attach_byptr(x, client) == MAX_ERR_NONE ? x : nullptr;
}

t_max_err object_detach(t_symbol* name_space, t_symbol* name, void* client)
{
    return object_detach_byptr(object_findregistered(name_space, name), client);
}

t_max_err object_attach_byptr(void* x, void* client)
{
    if (!host::isLive(x) || !host::isLive(client)) return MAX_ERR_INVALID_PTR;
    auto* object = static_cast<t_object*>(x);
    auto* listener = static_cast<t_object*>(client);
    std::lock_guard guard(registryLock);
    // Attaching twice succeeds but adds nothing, so a client is notified once per message and a
    // single detach is enough.
    if (contains(object->o_host->clients, listener)) return MAX_ERR_NONE;
    object->o_host->clients.push_back(listener);
    listener->o_host->attachedTo.push_back(object);
    return MAX_ERR_NONE;
}

t_max_err object_attach_byptr_register(void* x, void* client, t_symbol* name_space)
{
    // Only MAX_ERR_GENERIC means a live object without a name. One that has a name keeps it,
    // whatever name_space is given.
    if (object_findregisteredbyptr(nullptr, nullptr, x) == MAX_ERR_GENERIC)
        object_register(name_space, symbol_unique(), x);
    return object_attach_byptr(x, client);
}

t_max_err object_detach_byptr(void* x, void* client)
{
    if (!host::isLive(x) || !host::isLive(client)) return MAX_ERR_INVALID_PTR;
    auto* object = static_cast<t_object*>(x);
    auto* listener = static_cast<t_object*>(client);
    std::lock_guard guard(registryLock);
    if (std::erase(object->o_host->clients, listener) == 0) return MAX_ERR_GENERIC;
    std::erase(listener->o_host->attachedTo, object);
    return MAX_ERR_NONE;
}

t_max_err object_notify(void* x, t_symbol* message, void* data)
{
    if (!message || !host::isLive(x)) return MAX_ERR_INVALID_PTR;
    const auto* object = static_cast<t_object*>(x);
    const t_common_symbols_table& s = *common_symbols_gettable();
    // A client that attaches during the loop isn't told of this message. The copied pointers may
    // go stale, so each is looked up in the current list before it is dereferenced, and x is
    // checked first because that lookup reads its record.
    const auto [clients, name] = audience(object);
    for (t_object* client : clients) {
        // An object that was notified before may have freed or detached this one, or the sender.
        if (!host::isLive(x) || !isAttached(object, client)) continue;
        auto notify = client->o_class->methods.find(s.s_notify);
        if (notify != client->o_class->methods.end())
            notify->second.function(client, name ? name : s.s_nothing, message, x, data);
    }
    return MAX_ERR_NONE;
}

std::vector<t_object*> host::attachmentsOf(const t_object* x)
{
    std::lock_guard guard(registryLock);
    return x->o_host->attachedTo;
}

void host::leaveRegistry(t_object* x)
{
    std::lock_guard guard(registryLock);
    hostrecord& record = *x->o_host;
    if (record.registeredName) unregister(x);
    // Clears the record's own list and walks its former content, taking x out of the other side of
    // each pair.
    for (t_object* client : std::exchange(record.clients, {})) std::erase(client->o_host->attachedTo, x);
    for (t_object* sender : std::exchange(record.attachedTo, {})) std::erase(sender->o_host->clients, x);
}

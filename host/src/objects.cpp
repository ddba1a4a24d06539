// Objects: their making and their end, and the set of those that live.
//
// Whether a pointer is an object is a look-up in that set, never a probe of memory. Every object has a number
// of its own there, so that a pointer kept for later isn't mistaken for a new object at the same place. The
// set is split by address: threads seldom wait for each other.

#include <array>
#include <cstdlib>

#include "internal.h"

namespace {

struct Shard
{
    std::mutex lock;
    std::unordered_map<const void*, uint64_t> numbers;
};

Shard& shardOf(const void* x)
{
    static auto& shards = *new std::array<Shard, 64>;
    return shards[(reinterpret_cast<uintptr_t>(x) >> 6) % shards.size()];
}

void enterLive(const void* x)
{
    static std::atomic<uint64_t> counter = 0;
    Shard& shard = shardOf(x);
    std::lock_guard guard(shard.lock);
    shard.numbers[x] = ++counter;
}

void leaveLive(const void* x)
{
    Shard& shard = shardOf(x);
    std::lock_guard guard(shard.lock);
    shard.numbers.erase(x);
}

std::mutex obexLock;

/** After the free routine: what the host has of the object, and its memory. */
void freeRecord(t_object* x)
{
    std::unique_ptr<hostrecord> record(x->o_host);
    while (!record->proxies.empty()) object_free(record->proxies.back());
    host::removeCords(x);
    host::leaveRegistry(x);
    host::leaveGlobalSymbols(x);
    for (t_object* attribute : record->attributes) object_free(attribute);
    if (record->cleanUp) record->cleanUp();
    leaveLive(x);
    x->o_magic = 0;
    x->o_host = nullptr;
    std::free(x);
}

}

bool host::isLive(const void* x)
{
    return liveNumber(x) != 0;
}

uint64_t host::liveNumber(const void* x)
{
    if (!x) return 0;
    Shard& shard = shardOf(x);
    std::lock_guard guard(shard.lock);
    auto found = shard.numbers.find(x);
    return found == shard.numbers.end() ? 0 : found->second;
}

void* object_alloc(t_class* c)
{
    if (!c) return nullptr;
    auto* x = static_cast<t_object*>(std::calloc(1, c->size));
    if (!x) return nullptr;
    x->o_class = c;
    x->o_magic = OB_MAGIC;
    x->o_host = new hostrecord;
    x->b_firstin = x;
    enterLive(x);
    host::becomesBox(x);
    return x;
}

void* object_new_imp(void* name_space, void* name, void* p1, void* p2, void* p3, void* p4, void* p5, void* p6,
                     void* p7, void* p8)
{
    t_class* c = class_findbyname(static_cast<t_symbol*>(name_space), static_cast<t_symbol*>(name));
    if (!c || !c->newRoutine) return nullptr;
    const bool takesAtoms = !c->newTypes.empty() && c->newTypes[0] == A_GIMME;
    return takesAtoms ? c->newRoutine(c->name, p1, p2) : c->newRoutine(p1, p2, p3, p4, p5, p6, p7, p8);
}

void* object_new_typed(t_symbol* name_space, t_symbol* name, long ac, t_atom* av)
{
    t_class* c = class_findbyname(name_space, name);
    return c ? host::callNew(c, ac, av) : nullptr;
}

void* newinstance(t_symbol* name, short ac, t_atom* av)
{
    return object_new_typed(common_symbols_gettable()->s_box, name, ac, av);
}

t_max_err object_free(void* x)
{
    if (!host::isLive(x)) return MAX_ERR_INVALID_PTR;
    auto* object = static_cast<t_object*>(x);
    if (std::exchange(object->o_host->beingFreed, true)) return MAX_ERR_GENERIC;
    object_notify(x, common_symbols_gettable()->s_willfree, nullptr);
    object_notify(x, common_symbols_gettable()->s_free, nullptr);
    host::leaveRegistry(object);
    host::leaveGlobalSymbols(object);
    if (object->o_class->freeRoutine) object->o_class->freeRoutine(x);
    freeRecord(object);
    return MAX_ERR_NONE;
}

t_class* object_class(void* x)
{
    return host::isLive(x) ? static_cast<t_object*>(x)->o_class : nullptr;
}

t_symbol* object_classname(void* x)
{
    return class_nameget(object_class(x));
}

long object_islive(const void* x)
{
    return host::isLive(x);
}

method zgetfn(t_object* x, t_symbol* name)
{
    return class_method(object_class(x), name);
}

t_max_err object_obex_store(void* x, t_symbol* key, t_object* value)
{
    if (!host::isLive(x)) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(obexLock);
    static_cast<t_object*>(x)->o_host->obex[key] = value;
    return MAX_ERR_NONE;
}

t_max_err object_obex_lookup(void* x, t_symbol* key, t_object** value)
{
    if (!value || !host::isLive(x)) return MAX_ERR_INVALID_PTR;
    std::lock_guard guard(obexLock);
    hostrecord& record = *static_cast<t_object*>(x)->o_host;
    auto found = record.obex.find(key);
    if (found != record.obex.end())
        *value = found->second;
    else
        *value = key == gensym("#P") ? record.patcher : nullptr;
    return *value ? MAX_ERR_NONE : MAX_ERR_GENERIC;
}

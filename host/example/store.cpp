// The store: an object that is no box, found by its name.
//
// It is registered, so that boxes find it, and bound to a global name, so that others can wait for it. Its
// numbers are read and written on any thread; joining and leaving happen on the main thread.

#include <memory>
#include <mutex>
#include <string>

#include "example.h"

struct Store
{
    t_object header;
    t_symbol* name;
    int boxes;
    // The host hands out zeroed memory: what has a constructor gets it in the new routine, and its end in the
    // free routine.
    std::mutex lock;
    std::vector<double> numbers;
};

namespace {

t_class* storeClass;
constexpr const char* nameSpace = "host.example";

std::string globalName(const Store* store)
{
    return std::string(store->name->s_name) + "-example";
}

void* store_new(t_symbol* name)
{
    auto* store = static_cast<Store*>(object_alloc(storeClass));
    if (!store) return nullptr;
    std::construct_at(&store->lock);
    std::construct_at(&store->numbers);
    store->name = name;
    object_register(gensym(nameSpace), name, store);
    globalsymbol_bind(&store->header, globalName(store).c_str(), 0);
    return store;
}

void store_free(Store* store)
{
    std::destroy_at(&store->numbers);
    std::destroy_at(&store->lock);
}

}

void store_initClass()
{
    storeClass = class_new("host.example.store", asMethod(store_new), asMethod(store_free), sizeof(Store),
                           nullptr, A_CANT, 0);
    class_register(gensym("nobox"), storeClass);
}

Store* store_join(t_symbol* name, t_object* box)
{
    auto* store = static_cast<Store*>(object_findregistered(gensym(nameSpace), name));
    if (!store) store = static_cast<Store*>(object_new(gensym("nobox"), gensym("host.example.store"), name));
    if (!store) return nullptr;
    ++store->boxes;
    object_attach_byptr(store, box);
    return store;
}

void store_leave(Store* store, t_object* box)
{
    if (!store) return;
    object_detach_byptr(store, box);
    if (--store->boxes == 0) object_free(store);
}

t_symbol* store_name(const Store* store)
{
    return store->name;
}

std::vector<double> store_numbers(Store* store)
{
    std::lock_guard guard(store->lock);
    return store->numbers;
}

void store_setNumbers(Store* store, std::vector<double> numbers)
{
    {
        std::lock_guard guard(store->lock);
        store->numbers = std::move(numbers);
    }
    object_notify(store, gensym("changed"), nullptr); // after the lock: who hears it may ask for the numbers
}

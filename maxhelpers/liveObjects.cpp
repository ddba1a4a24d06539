// An address may be reused, so each object gets a number that is never used again: an address with another
// number is another object. A TavoLiveObject holds the lock of the list as long as it lives. In that time its
// thread must not make, free or look up objects, because it would wait for itself.

#include "maxhelpers/liveObjects.h"

#include <max/threads.h>

#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace {

struct LiveObjects
{
    std::shared_mutex mutex;
    std::unordered_map<const void*, uint64_t> objects;
};

/** The list is never destroyed, because other threads may still use it while the process ends. */
LiveObjects& all()
{
    static auto* live = new LiveObjects;
    return *live;
}

uint64_t numberOf(const void* object)
{
    std::shared_lock lock(all().mutex);
    const auto found = all().objects.find(object);
    return found == all().objects.end() ? 0 : found->second;
}

}

void tavoLive_add(void* object)
{
    std::unique_lock lock(all().mutex);
    static uint64_t number = 0;
    all().objects[object] = ++number;
}

void tavoLive_remove(void* object)
{
    std::unique_lock lock(all().mutex);
    all().objects.erase(object);
}

bool tavoLive_contains(const void* object)
{
    return numberOf(object) != 0;
}

TavoWeakObject::TavoWeakObject(const void* x) : object(x), number(numberOf(x)) {}

TavoWeakObject::operator bool() const
{
    return number && numberOf(object) == number;
}

TavoLiveObject::TavoLiveObject(const void* object)
{
    if (!all().mutex.try_lock_shared()) {
        locked = !systhread_isaudiothread();
        if (locked) all().mutex.lock_shared();
    }
    live = locked && all().objects.contains(object);
}

TavoLiveObject::~TavoLiveObject()
{
    if (locked) all().mutex.unlock_shared();
}

#include "maxhelpers/liveObjects.h"

#include <mutex>
#include <shared_mutex>
#include <unordered_set>

namespace {

struct LiveObjects
{
    std::shared_mutex mutex;
    std::unordered_set<const void*> objects;
};

/** Never destroyed: other threads may still ask while the process ends. */
LiveObjects& all()
{
    static auto* live = new LiveObjects;
    return *live;
}

}

void tavoLive_add(void* object)
{
    std::unique_lock lock(all().mutex);
    all().objects.insert(object);
}

void tavoLive_remove(void* object)
{
    std::unique_lock lock(all().mutex);
    all().objects.erase(object);
}

bool tavoLive_contains(const void* object)
{
    std::shared_lock lock(all().mutex);
    return all().objects.contains(object);
}

TavoLiveObject::TavoLiveObject(const void* object)
{
    all().mutex.lock_shared();
    live = all().objects.contains(object);
}

TavoLiveObject::~TavoLiveObject()
{
    all().mutex.unlock_shared();
}

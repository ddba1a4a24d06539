#include "maxhelpers/liveObjects.h"

#include <mutex>
#include <shared_mutex>
#include <unordered_map>

namespace {

struct LiveObjects
{
    std::shared_mutex mutex;
    std::unordered_map<const void*, uint64_t> objects;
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
    return tavoLive_number(object) != 0;
}

uint64_t tavoLive_number(const void* object)
{
    std::shared_lock lock(all().mutex);
    const auto found = all().objects.find(object);
    return found == all().objects.end() ? 0 : found->second;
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

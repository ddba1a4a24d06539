// Measures what it costs other externals to get a track through the client interface, and what one change
// costs 100 of them.

#include "bench/patch.h"
#include "core/container/listeners.h"
#include "core/track/record.h"

#include <memory>
#include <shared_mutex>
#include <utility>

namespace {

// The cast isn't checked: Result and Args must match the signature that the method really has, or
// the call is undefined. Callers look a method up once, before their loop, so that the search by
// name isn't measured.
template <typename Result, typename... Args>
auto clientMethod(const char* name)
{
    t_class* c = class_findbyname(gensym("nobox"), gensym("Tavo"));
    return reinterpret_cast<Result (*)(Args...)>(reinterpret_cast<void*>(class_method(c, gensym(name))));
}

// Works only for an object that is a `tavo` box, as nothing checks the cast.
MaxTavo* dataOf(t_object* box)
{
    return reinterpret_cast<TavoObj*>(box)->data;
}

void getAndReleaseTrack(benchmark::State& state)
{
    t_object* box = makeBox("a", "tavo");
    Message("addtrack t").sendTo(box);
    const auto get = clientMethod<TavoTrack*, MaxTavo*, int32_t, int32_t>("xGetTrack");
    const auto release = clientMethod<int32_t, TavoTrack*>("xTrkRelease");
    for (auto _ : state) release(get(dataOf(box), 0, 0));
    host::deleteBox(box);
}
BENCHMARK(getAndReleaseTrack);

/** The baseline for getting and releasing a track: copying a shared pointer under a shared lock. */
void baselineCopySharedPointer(benchmark::State& state)
{
    std::shared_mutex mutex;
    const auto track = std::make_shared<int>();
    for (auto _ : state) {
        std::shared_lock lock(mutex);
        benchmark::DoNotOptimize(std::shared_ptr(track));
    }
}
BENCHMARK(baselineCopySharedPointer);

void notifyAttachedObjects(benchmark::State& state)
{
    // The listener's method becomes a plain function pointer, so its lambda can't capture
    // anything. A static is within its reach all the same.
    static long heard = 0;
    t_object* box = makeBox("a", "tavo heard");
    t_class* c = class_new("listener", nullptr, nullptr, sizeof(t_object), nullptr, 0);
    class_addmethod(c, asMethod(+[](t_object*) { return ++heard; }), "notify", A_CANT, 0);
    std::vector<void*> clients;
    for (int i = 0; i < state.range(); i++)
        object_attach_byptr(dataOf(box), clients.emplace_back(object_alloc(c)));

    const auto notify = clientMethod<int32_t, MaxTavo*, int32_t, int32_t, int32_t>("xNotify");
    for (auto _ : state) notify(dataOf(box), 0, 0, TavoTrackPurged);
    // Counts the calls that listeners really heard, not those expected. The library may run this
    // function several times to find the number of iterations, so the counter goes back to 0, or a
    // later run would include the calls of an earlier one.
    state.SetItemsProcessed(std::exchange(heard, 0));
    for (void* client : clients) object_free(client);
    host::deleteBox(box);
}
BENCHMARK(notifyAttachedObjects)->Arg(1)->Arg(100);

// The second rule also fits notifyAttachedObjects/1, which then is its own baseline and isn't
// printed as a figure. Both cases report items, so 100 listeners are compared with one by the time
// for each call heard.
const Baselines baselines = {
    {"getAndReleaseTrack", "baselineCopySharedPointer"},
    {"notifyAttachedObjects/.*", "notifyAttachedObjects/1"},
};

}

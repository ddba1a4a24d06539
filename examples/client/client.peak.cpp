// `client.peak NAME`: an external that tells the greatest magnitude in the first track of a container whenever
// that changes. It shows all that a client has to do, and knows only the host.
//
// News of the container and of the track come on any thread, even the audio thread. So both only set a queue
// element, and the work is done on the main thread.

#include <max/max.h>

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace {

struct Container;

/** How a track's record begins. */
struct Track
{
    int32_t rows, cols;
    float* data;
    int32_t* varRows;
    int32_t extraType;
    void** extra;
    int32_t extraPerFrame;
    double* timeTags;
    double sampleRate, samplePeriod, offsetOrEndTime;
    int32_t capacity, size, ringTail, ringHead;
};

struct Peak
{
    t_object object;
    void* outlet;
    void* queueElement;
    Container* container;
    Track* track; // held, and listened to
};

using Listener = void (*)(void* owner, Track*, int32_t buffer, int32_t index, uint32_t flags);

t_class *peakClass, *containerClass;

int32_t (*xRefOwn)(Container**, void* client, t_symbol** name);
Track* (*xGetTrack)(Container*, int32_t buffer, int32_t index);
int32_t (*xTrkListen)(Track*, void* owner, Listener);
int32_t (*xTrkRelease)(Track*);

template <typename Function>
bool find(Function*& function, const char* name)
{
    function =
        reinterpret_cast<Function*>(reinterpret_cast<void*>(class_method(containerClass, gensym(name))));
    return function;
}

void trackChanged(void* owner, Track*, int32_t, int32_t, uint32_t)
{
    qelem_set(static_cast<Peak*>(owner)->queueElement);
}

t_max_err containerChanged(Peak* x, t_symbol*, t_symbol*, void*, void*)
{
    qelem_set(x->queueElement);
    return MAX_ERR_NONE;
}

/** Takes over the reference that comes with the track. The methods do nothing with NULL. */
void follow(Peak* x, Track* track)
{
    if (track != x->track) {
        xTrkListen(x->track, x, nullptr);
        xTrkListen(track, x, trackChanged);
    }
    xTrkRelease(x->track);
    x->track = track;
}

/** The values of a frame. Those of a ring go around the end of its storage. */
const float* valuesOf(const Track* track, int64_t frame)
{
    const int64_t places = int64_t(track->capacity) + std::max(track->ringTail, 0);
    return track->data + (track->ringHead + frame) % places * track->rows * track->cols;
}

/** The slot may hold another record by now, so it asks again. */
void update(Peak* x)
{
    follow(x, xGetTrack(x->container, 0, 0));
    if (!x->track) return;
    float peak = 0;
    const int width = x->track->rows * x->track->cols;
    for (int i = 0; i < x->track->size; i++)
        for (int k = 0; k < width; k++) peak = std::max(peak, std::abs(valuesOf(x->track, i)[k]));
    outlet_float(x->outlet, peak);
}

void* newPeak(t_symbol* name)
{
    auto* x = static_cast<Peak*>(object_alloc(peakClass));
    if (!x) return nullptr;
    x->outlet = outlet_new(x, nullptr);
    x->queueElement = qelem_new(x, asMethod(&update));
    xRefOwn(&x->container, x, &name);
    qelem_set(x->queueElement);
    return x;
}

void freePeak(Peak* x)
{
    follow(x, nullptr);
    xRefOwn(&x->container, x, nullptr);
    qelem_free(x->queueElement);
}

}

extern "C" void ext_main(void*)
{
    if (void* box = newinstance(gensym("tavo"), 0, nullptr)) object_free(box); // loads the main library
    containerClass = class_findbyname(gensym("nobox"), gensym("Tavo"));
    if (!containerClass || !find(xRefOwn, "xRefOwn") || !find(xGetTrack, "xGetTrack") ||
        !find(xTrkListen, "xTrkListen") || !find(xTrkRelease, "xTrkRelease"))
        return;
    peakClass =
        class_new("client.peak", asMethod(&newPeak), asMethod(&freePeak), sizeof(Peak), nullptr, A_SYM, 0);
    class_addmethod(peakClass, asMethod(&containerChanged), "notify", A_CANT, 0);
    class_register(gensym("box"), peakClass);
}

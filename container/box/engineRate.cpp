// Tracks that follow the audio engine's rate: those with the info entry "resampled".
//
// Each box checks the rate once a second, and when the engine starts. After a change, a worker thread makes
// copies of these tracks at the new rate: one worker for a container at a time. It holds the data object and
// the tracks and takes no lock, so that editing can go on meanwhile. On the main thread, each copy then
// replaces its source, in whatever slot that is by then. If the source has been changed meanwhile, its copy
// is dropped, and another one is made after the next check.

#include "container/box/tavoObj.h"
#include "container/files/sounds.h"
#include "core/container/listeners.h"
#include "core/container/tracks.h"
#include "core/track/gate.h"
#include "core/track/info.h"
#include "core/track/resampled.h"

#include <max/audio.h>
#include <max/threads.h>
#include <max/time.h>

#include <deque>
#include <memory>
#include <utility>

namespace {

constexpr double watchPeriod = 1000; // ms

struct Slot
{
    explicit Slot(TavoTrack* track) : source(track) {}
    ~Slot()
    {
        if (copy) tavoTrack_release(copy);
    }

    bool isUnchangedIn(const TavoContainer* container) const
    {
        return source->owner == container && source->commits == commits &&
               tavoTrack_getShownSize(source) == size;
    }

    TavoTrack* source;
    TavoTrackHold hold{source};
    uint32_t commits = source->commits;
    int32_t size = tavoTrack_getShownSize(source);
    TavoTrack* copy = nullptr; // retained; NULL when out of memory
};

}

struct TavoResampleJob
{
    explicit TavoResampleJob(MaxTavo* of) : data(of) {}

    MaxTavo* data;
    MaxTavoHold hold{data};
    double rate = data->engineRate.wanted;
    std::deque<Slot> slots;
    t_systhread thread = nullptr;
};

namespace {

void startWorker(MaxTavo* data);

/** Replaces the tracks by their copies. False when some tracks must be copied again. */
bool swapIn(TavoResampleJob& job, bool* swapped)
{
    TavoContainer* container = &job.data->container;
    TavoWriteGuard guard(container->lock);
    bool complete = true;
    for (const Slot& slot : job.slots) {
        if (!slot.isUnchangedIn(container))
            complete = false;
        else if (slot.copy)
            *swapped |=
                tavoContainer_replaceTrack(container, slot.source->bufferIndex, slot.source->trackIndex,
                                           slot.copy, TavoReplaceAlways) >= 0;
    }
    return complete;
}

/** Called on the main thread when the worker has finished. */
void finish(MaxTavo* data, t_symbol*, short, t_atom*)
{
    const std::unique_ptr<TavoResampleJob> job(std::exchange(data->engineRate.job, nullptr));
    systhread_join(job->thread, nullptr);
    if (job->rate != data->engineRate.wanted) {
        startWorker(data);
        return;
    }
    bool swapped = false;
    data->engineRate.again |= !swapIn(*job, &swapped);
    if (swapped) tavoContainer_notify(&data->container, TavoContentChanged, -1, -1);
}

void* work(void* argument)
{
    auto* job = static_cast<TavoResampleJob*>(argument);
    for (Slot& slot : job->slots) slot.copy = maxTavo_followRate(slot.source, job->rate);
    defer_low(job->data, asMethod(&finish), nullptr, 0, nullptr);
    return nullptr;
}

void collectTracks(TavoResampleJob& job)
{
    const TavoContainer* container = &job.data->container;
    TavoReadGuard guard(container->lock);
    t_symbol* key = gensym("resampled");
    for (int b = 0; b < container->numBuffers; b++)
        for (int t = 0; t < container->numTracks; t++) {
            TavoTrack* track = tavoContainer_getTrack(container, b, t);
            int32_t follows = 0;
            tavoTrack_getInfoLong(track, key, &follows);
            if (follows && tavoTrack_canResample(track, job.rate)) job.slots.emplace_back(track);
        }
}

/** Starts the worker, unless one is running: that one checks the wanted rate again when it finishes. */
void startWorker(MaxTavo* data)
{
    if (data->engineRate.job || data->users < 1) return;
    data->engineRate.again = false;
    auto job = std::make_unique<TavoResampleJob>(data);
    collectTracks(*job);
    if (job->slots.empty()) return;
    if (systhread_create(work, job.get(), 0, SYSTHREAD_PRIORITY_DEFAULT, 0, &job->thread) == 0)
        data->engineRate.job = job.release();
    else
        data->engineRate.again = true;
}

void noteRate(TavoObj* x, double rate)
{
    if (!(rate > 0)) return;
    if (x->sampleRate.exchange(rate) != rate) x->sampleRateChanged = true;
    qelem_set(x->sampleRateQueue);
}

}

void tavoObj_followEngineRate(TavoObj* x)
{
    if (x->sampleRateChanged.exchange(false))
        x->data->engineRate.wanted = x->sampleRate;
    else if (!x->data->engineRate.again)
        return;
    startWorker(x->data);
}

void tavoObj_startRateWatch(TavoObj* x)
{
    x->sampleRate = sys_getsr();
    clock_fdelay(x->srWatchClock, watchPeriod);
}

void tavoObj_srWatchTick(TavoObj* x)
{
    noteRate(x, sys_getsr());
    clock_fdelay(x->srWatchClock, watchPeriod);
}

void tavoObj_dsp64(TavoObj* x, t_object*, short*, double rate, long, long)
{
    if (rate != x->sampleRate) noteRate(x, rate);
}

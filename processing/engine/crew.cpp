// The workers and their queue of jobs. A job is woken by putting it into the queue. The mutex guards the
// queue, so no wake-up is lost between the moment when a worker finds the queue empty and the moment when it
// begins to wait.

#include "processing/engine/crew.h"

#include <algorithm>
#include <thread>
#include <utility>

namespace {

class Locked
{
public:
    explicit Locked(t_systhread_mutex held) : mutex(held) { systhread_mutex_lock(mutex); }
    ~Locked() { systhread_mutex_unlock(mutex); }
    Locked(const Locked&) = delete;

private:
    t_systhread_mutex mutex;
};

}

VuroCrew::VuroCrew()
{
    systhread_mutex_new(&mutex, SYSTHREAD_MUTEX_NORMAL);
    systhread_cond_new(&jobCame, 0);
    systhread_cond_new(&jobLeft, 0);
}

VuroCrew::~VuroCrew()
{
    {
        const Locked locked(mutex);
        isEnding = true;
        systhread_cond_broadcast(jobCame);
    }
    for (t_systhread thread : threads) systhread_join(thread, nullptr);
    systhread_cond_free(jobLeft);
    systhread_cond_free(jobCame);
    systhread_mutex_free(mutex);
}

void VuroCrew::enqueue(Job& job)
{
    if (!std::exchange(job.isQueued, true)) queue.push_back(&job);
}

void VuroCrew::wake(Job& job)
{
    static const size_t mostThreads = std::max(std::thread::hardware_concurrency(), 1u);
    const Locked locked(mutex);
    enqueue(job);
    if (threads.size() >= std::min(busy + queue.size(), mostThreads)) {
        systhread_cond_signal(jobCame);
        return;
    }
    const auto entry = [](void* crew) -> void* {
        static_cast<VuroCrew*>(crew)->run();
        return nullptr;
    };
    if (t_systhread made; systhread_create(entry, this, 0, threadPriority, 0, &made) == 0)
        threads.push_back(made);
}

void VuroCrew::forget(Job& job)
{
    const Locked locked(mutex);
    while (job.workers > 0) systhread_cond_wait(jobLeft, mutex);
    if (std::exchange(job.isQueued, false)) std::erase(queue, &job);
}

void VuroCrew::setPriority(int priority)
{
    const Locked locked(mutex);
    threadPriority = priority;
    for (t_systhread thread : threads) systhread_setpriority(thread, priority);
}

void VuroCrew::run()
{
    const Locked locked(mutex);
    while (!isEnding) {
        if (queue.empty()) {
            systhread_cond_wait(jobCame, mutex);
            continue;
        }
        Job& job = *queue.front();
        queue.pop_front();
        job.isQueued = false;
        job.workers++;
        busy++;
        systhread_mutex_unlock(mutex);
        const bool hasMore = job.workInBackground();
        systhread_mutex_lock(mutex);
        busy--;
        job.workers--;
        if (hasMore) enqueue(job);
        systhread_cond_broadcast(jobLeft);
    }
}

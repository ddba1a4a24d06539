// Threads, mutexes, conditions and critical regions, as externals make them.
//
// A thread ends by returning, or by an exception of ours that `systhread_exit` throws, so that what it owns
// is freed. Terminating a thread makes it throw the same when it next waits or sleeps.

#include <chrono>
#include <pthread.h>
#include <system_error>

#include "work.h"

using namespace host;

namespace {

// Puts host threads, pthread mutexes and waiting lists behind the handles that externals hold.
// systhread_create starts run, which calls the entry function, catches ThreadExit, and then under
// workLock stores the result and wakes whoever is in systhread_join. Conditions rely on the same
// workLock, so that no signal falls between releasing the mutex and waiting. Critical regions are
// recursive mutexes that use the mutex functions.
struct ThreadExit
{
    long status;
};

}

// Its members are guarded by workLock.
struct systhread
{
    KnownThread* known = nullptr; // while it runs
    int number = 0;
    bool ended = false;
    bool detached = false; // no code has its handle, so it is freed when the thread ends
    unsigned int result = 0;
    WaitingList joining;
    // Atomic because endIfTerminated reads it without workLock.
    std::atomic<bool> terminated = false;
};

struct systhreadmutex
{
    pthread_mutex_t mutex;
    // Unlocking doesn't reset it. Atomic because a thread that is about to wait reads it without
    // having the mutex.
    std::atomic<int> holder = 0; // the number of the thread that locked it last
};

struct systhreadcond
{
    WaitingList waiting;
};

struct criticalregion : systhreadmutex
{};

namespace {

// Null on threads that systhread_create didn't make; there systhread_exit simply returns and
// endIfTerminated never throws.
thread_local t_systhread self = nullptr;

void endIfTerminated()
{
    if (self && self->terminated) throw ThreadExit{0};
}

void run(t_systhread thread, void* (*entry)(void*), void* arg)
{
    self = thread;
    {
        // Released before the entry function runs, which may itself need workLock, for example to
        // signal a condition.
        const Lock lock(workLock);
        thread->known = &thisThread();
        thread->number = thisThread().number;
    }
    unsigned int result;
    try {
        // Only the low 32 bits of the returned pointer are kept: 0x100000002 becomes 2.
        result = static_cast<unsigned int>(reinterpret_cast<t_ptr_uint>(entry(arg)));
    } catch (const ThreadExit& exit) {
        // A negative status wraps around: -1 becomes 4294967295.
        result = static_cast<unsigned int>(exit.status);
    }
    const Lock lock(workLock);
    thread->known = nullptr;
    thread->result = result;
    thread->ended = true;
    thread->joining.wakeAll();
    // Otherwise systhread_join deletes it, and it can't do so too early, because workLock is held
    // here until run is done with the thread.
    if (thread->detached) delete thread;
}

void initialise(t_systhread_mutex mutex, int type)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_settype(&attributes, type);
    pthread_mutex_init(&mutex->mutex, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

t_critical hostRegion()
{
    // Made at first use and shared by all callers that pass a null region.
    static t_critical region = [] {
        t_critical made;
        critical_new(&made);
        return made;
    }();
    return region;
}

}

// Threads

long systhread_create(void* (*entry)(void*), void* arg, long, long, long, t_systhread* thread)
{
    auto made = new systhread;
    made->detached = !thread;
    if (thread) *thread = made; // set before the thread runs, because the thread may read it
    try {
        startThread("", [=] { run(made, entry, arg); });
    } catch (const std::system_error&) {
        // The thread never started, so nothing else will free this, and the caller's handle must
        // not keep pointing to it.
        delete made;
        if (thread) *thread = nullptr;
        return MAX_ERR_GENERIC;
    }
    return MAX_ERR_NONE;
}

long systhread_join(t_systhread thread, unsigned int* result)
{
    if (!thread) return MAX_ERR_INVALID_PTR;
    Lock lock(workLock);
    while (!thread->ended) thread->joining.wait(lock, "the end", thread->number);
    if (result) *result = thread->result;
    // The handle ends here, so a thread can be joined only once.
    delete thread;
    return MAX_ERR_NONE;
}

void systhread_exit(long status)
{
    if (self) throw ThreadExit{status};
}

long systhread_terminate(t_systhread thread)
{
    if (!thread) return MAX_ERR_INVALID_PTR;
    const Lock lock(workLock);
    thread->terminated = true;
    // A thread that stands in a waiting list is woken to notice the flag. Any other notices it at
    // its next sleep or condition wait.
    if (thread->known && thread->known->waitsIn) thread->known->waitsIn->wake(thread->known);
    return MAX_ERR_NONE;
}

void systhread_setpriority(t_systhread, int)
{
    // Time stands still while a thread runs, so none is in a hurry.
}

void systhread_sleep(long ms)
{
    // Checked only before the pause: a thread that is terminated while it sleeps sleeps on to the
    // end.
    endIfTerminated();
    const Waits waits("the end of a pause");
    std::this_thread::sleep_for(std::chrono::milliseconds(ms));
}

short systhread_ismainthread(void)
{
    return isMainThread();
}
short systhread_istimerthread(void)
{
    return isSchedulerThread();
}
short systhread_isaudiothread(void)
{
    return isAudioThread();
}

// Mutexes

long systhread_mutex_new(t_systhread_mutex* mutex, long flags)
{
    *mutex = new systhreadmutex;
    // Recursive wins if both flags are set. With neither, a thread that locks the mutex twice
    // blocks itself.
    initialise(*mutex, flags & SYSTHREAD_MUTEX_RECURSIVE    ? PTHREAD_MUTEX_RECURSIVE
                       : flags & SYSTHREAD_MUTEX_ERRORCHECK ? PTHREAD_MUTEX_ERRORCHECK
                                                            : PTHREAD_MUTEX_NORMAL);
    return MAX_ERR_NONE;
}

long systhread_mutex_free(t_systhread_mutex mutex)
{
    if (!mutex) return MAX_ERR_INVALID_PTR;
    pthread_mutex_destroy(&mutex->mutex);
    delete mutex;
    return MAX_ERR_NONE;
}

long systhread_mutex_lock(t_systhread_mutex mutex)
{
    if (!mutex) return MAX_ERR_INVALID_PTR;
    // Tried first, so that a wait is announced only when the mutex is really taken.
    if (systhread_mutex_trylock(mutex) == MAX_ERR_NONE) return MAX_ERR_NONE;
    {
        const Waits waits("a lock", mutex->holder);
        // An error-checking mutex that this thread already holds fails here instead of blocking.
        if (pthread_mutex_lock(&mutex->mutex)) return MAX_ERR_GENERIC;
    }
    mutex->holder = thisThread().number;
    return MAX_ERR_NONE;
}

long systhread_mutex_trylock(t_systhread_mutex mutex)
{
    if (!mutex) return MAX_ERR_INVALID_PTR;
    if (pthread_mutex_trylock(&mutex->mutex)) return MAX_ERR_GENERIC;
    mutex->holder = thisThread().number;
    return MAX_ERR_NONE;
}

long systhread_mutex_unlock(t_systhread_mutex mutex)
{
    if (!mutex) return MAX_ERR_INVALID_PTR;
    return pthread_mutex_unlock(&mutex->mutex) ? MAX_ERR_GENERIC : MAX_ERR_NONE;
}

// Conditions

long systhread_cond_new(t_systhread_cond* cond, long)
{
    *cond = new systhreadcond;
    return MAX_ERR_NONE;
}

long systhread_cond_free(t_systhread_cond cond)
{
    delete cond;
    return MAX_ERR_NONE;
}

long systhread_cond_wait(t_systhread_cond cond, t_systhread_mutex mutex)
{
    if (!cond || !mutex) return MAX_ERR_INVALID_PTR;
    endIfTerminated();
    Lock lock(workLock); // keeps a signal out until this thread stands in the list
    systhread_mutex_unlock(mutex);
    cond->waiting.wait(lock, "a signal");
    // Must come before locking the mutex: a thread that holds it and calls systhread_cond_signal
    // needs workLock, and the two would wait for each other.
    lock.unlock();
    systhread_mutex_lock(mutex);
    // Thrown only after the mutex is locked again, so that the caller's cleanup finds it held, as
    // after a normal return.
    endIfTerminated();
    return MAX_ERR_NONE;
}

long systhread_cond_signal(t_systhread_cond cond)
{
    if (!cond) return MAX_ERR_INVALID_PTR;
    // This is not the condition's mutex, so a caller may signal with or without holding that.
    const Lock lock(workLock);
    cond->waiting.wakeOne();
    return MAX_ERR_NONE;
}

long systhread_cond_broadcast(t_systhread_cond cond)
{
    if (!cond) return MAX_ERR_INVALID_PTR;
    const Lock lock(workLock);
    cond->waiting.wakeAll();
    return MAX_ERR_NONE;
}

// Critical regions

void critical_new(t_critical* region)
{
    *region = new criticalregion;
    initialise(*region, PTHREAD_MUTEX_RECURSIVE);
}

void critical_enter(t_critical region)
{
    systhread_mutex_lock(region ? region : hostRegion());
}

short critical_tryenter(t_critical region)
{
    // Returns an error code, not a truth value: MAX_ERR_NONE means that the region was entered.
    return static_cast<short>(systhread_mutex_trylock(region ? region : hostRegion()));
}

void critical_exit(t_critical region)
{
    systhread_mutex_unlock(region ? region : hostRegion());
}

void critical_free(t_critical region)
{
    // Null stands for the shared region elsewhere, but that one is never freed.
    if (!region) return;
    pthread_mutex_destroy(&region->mutex);
    delete region;
}

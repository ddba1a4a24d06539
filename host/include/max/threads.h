// Threads, mutexes, conditions and critical regions.
//
// The host only knows of threads that are made here and of waits on conditions that are made here. From these
// it decides whether there is still work going on. So use other mutexes only to protect data, and never use
// other means to wait for another thread.
#pragma once

#include <max/atoms.h>

#ifdef __cplusplus
extern "C" {
#endif

typedef struct systhread* t_systhread;
typedef struct systhreadmutex* t_systhread_mutex;
typedef struct systhreadcond* t_systhread_cond;
typedef struct criticalregion* t_critical;

enum
{
    SYSTHREAD_PRIORITY_MIN = -32,
    SYSTHREAD_PRIORITY_DEFAULT = 0,
    SYSTHREAD_PRIORITY_MAX = 32
};
enum
{
    SYSTHREAD_MUTEX_NORMAL = 0,
    SYSTHREAD_MUTEX_ERRORCHECK = 1,
    SYSTHREAD_MUTEX_RECURSIVE = 2
};

/** 0 when the thread runs. Without a handle (`thread` is NULL) nobody can join it. */
long systhread_create(void* (*entry)(void*), void* arg, long stacksize, long priority, long flags,
                      t_systhread* thread);
/** Waits for the end of the thread and frees the handle. `result` may be NULL. */
long systhread_join(t_systhread thread, unsigned int* result);
/** Ends the calling thread with this result. */
void systhread_exit(long status);
/** Ends the thread when it next waits on a condition or sleeps; the handle stays valid until it is joined. */
long systhread_terminate(t_systhread thread);
void systhread_setpriority(t_systhread thread, int priority);
void systhread_sleep(long ms);
short systhread_ismainthread(void);
short systhread_istimerthread(void);
short systhread_isaudiothread(void);

long systhread_mutex_new(t_systhread_mutex* mutex, long flags);
long systhread_mutex_free(t_systhread_mutex mutex);
long systhread_mutex_lock(t_systhread_mutex mutex);
/** 0 when it was taken. */
long systhread_mutex_trylock(t_systhread_mutex mutex);
long systhread_mutex_unlock(t_systhread_mutex mutex);

long systhread_cond_new(t_systhread_cond* cond, long flags);
long systhread_cond_free(t_systhread_cond cond);
/** Returns after a signal only. A signal that comes while nobody waits is not kept. */
long systhread_cond_wait(t_systhread_cond cond, t_systhread_mutex mutex);
long systhread_cond_signal(t_systhread_cond cond);
long systhread_cond_broadcast(t_systhread_cond cond);

/** Critical regions are recursive. NULL is the host's own region. */
void critical_new(t_critical* region);
void critical_enter(t_critical region);
/** 0 when it was entered. */
short critical_tryenter(t_critical region);
void critical_exit(t_critical region);
void critical_free(t_critical region);

#ifdef __cplusplus
}
#endif

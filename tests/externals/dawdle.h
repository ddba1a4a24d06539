// Makes a worker thread slow, so that a script goes on in the meantime.
#pragma once

#include <max/threads.h>

#include <thread>

/** Waits some real time on a condition of the host, which counts as idle meanwhile. */
inline void dawdle(int ms)
{
    t_systhread_mutex mutex;
    t_systhread_cond over;
    systhread_mutex_new(&mutex, 0);
    systhread_cond_new(&over, 0);
    systhread_mutex_lock(mutex);
    std::thread alarm([=] {
        std::this_thread::sleep_for(std::chrono::milliseconds(ms));
        systhread_mutex_lock(mutex);
        systhread_cond_signal(over);
        systhread_mutex_unlock(mutex);
    });
    systhread_cond_wait(over, mutex);
    systhread_mutex_unlock(mutex);
    alarm.join();
    systhread_cond_free(over);
    systhread_mutex_free(mutex);
}

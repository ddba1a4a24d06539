// Reader/writer locks of the data core.
//
// A thin owner of a POSIX lock. A thread that reads may read again while a writer waits: the drawing code
// nests reads of one container, and a lock that prefers writers would hang there. The C++ library's shared
// mutex does not promise that, this one does.
#pragma once

#include <pthread.h>

class TavoRwLock
{
public:
    TavoRwLock() = default;
    ~TavoRwLock() { pthread_rwlock_destroy(&lock); }
    TavoRwLock(const TavoRwLock&) = delete;
    TavoRwLock& operator=(const TavoRwLock&) = delete;

    void lockRead() { pthread_rwlock_rdlock(&lock); }
    void lockWrite() { pthread_rwlock_wrlock(&lock); }
    bool tryLockRead() { return pthread_rwlock_tryrdlock(&lock) == 0; }
    bool tryLockWrite() { return pthread_rwlock_trywrlock(&lock) == 0; }
    void unlock() { pthread_rwlock_unlock(&lock); }

private:
    pthread_rwlock_t lock = PTHREAD_RWLOCK_INITIALIZER; // glibc's default: readers first
};

/** Takes a lock by one of its functions and holds it as long as it lives. */
template <void (TavoRwLock::*take)()>
class TavoGuard
{
public:
    explicit TavoGuard(TavoRwLock& held) : lock(held) { (lock.*take)(); }
    ~TavoGuard() { lock.unlock(); }
    TavoGuard(const TavoGuard&) = delete;
    TavoGuard& operator=(const TavoGuard&) = delete;

private:
    TavoRwLock& lock;
};
using TavoReadGuard = TavoGuard<&TavoRwLock::lockRead>;
using TavoWriteGuard = TavoGuard<&TavoRwLock::lockWrite>;

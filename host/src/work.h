// How the host's threads wait for each other, so that it always knows whether work is still going on.
//
// One lock, `workLock`, guards all of it: which threads run, what the others wait for, what stands in the
// queues. It is never held while anything outside the host library is called. A thread that waits in a
// `WaitingList` doesn't run, and runs again from the moment at which somebody wakes it, not from the later
// one at which it notices. So there is no instant between "signalled" and "awake" in which the host could
// seem idle.
#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "internal.h"

namespace host {

// idle.cpp

extern std::mutex workLock;
using Lock = std::unique_lock<std::mutex>;

class WaitingList;

/** What the thread report tells of a thread. */
struct KnownThread
{
    int number = 0; // counted from 1 in the order of making
    std::string name;
    bool counted = false; // whether the host is busy while it runs: true for threads made through the host
    std::atomic<const char*> waitsFor = nullptr;
    std::atomic<int> holder = 0; // the number of the thread that holds what it waits for
    WaitingList* waitsIn = nullptr;
};
KnownThread& thisThread();
bool isMainThread();

/** While it lives, the report says what this thread waits for. */
class Waits
{
public:
    explicit Waits(const char* what, int holder = 0)
        : thread(thisThread()), whatBefore(thread.waitsFor), holderBefore(thread.holder)
    {
        thread.holder = holder;
        thread.waitsFor = what;
    }
    ~Waits()
    {
        thread.holder = holderBefore;
        thread.waitsFor = whatBefore;
    }

private:
    KnownThread& thread;
    const char* whatBefore; // the main thread makes other calls while it waits
    int holderBefore;
};

/** Threads that wait for one thing: a signal, the end of a thread, the end of a task. */
class WaitingList
{
public:
    /** Waits until woken. The lock is released meanwhile; the main thread serves its queues while nothing
        else runs. */
    void wait(Lock& lock, const char* what, int holder = 0);
    /** Wakes the thread that has waited longest; false when none is waiting. */
    bool wakeOne();
    void wakeAll();
    void wake(const KnownThread* thread);

private:
    struct Waiter;
    std::deque<Waiter*> waiters;
};

/** Starts a thread that counts as running from now on, until it ends by itself. Without a name it gets a
    number. Throws std::system_error when there can be no more threads. */
void startThread(const std::string& name, std::function<void()> body);

/** A thread of the host's own that makes one call after the other. It lives as long as the program. */
class Runner
{
public:
    explicit Runner(const char* name);
    /** `tag` says what the call belongs to, for `finish`. */
    void begin(const Lock&, const void* tag, std::function<void()> call);
    /** Waits until no call of that tag runs or is to run. The runner's own thread never waits for itself. */
    void finish(Lock& lock, const void* tag);
    bool isThisThread() const { return &thisThread() == known; }
    bool atWork(const Lock&) const { return current || !calls.empty(); }

private:
    struct Call
    {
        const void* tag;
        std::function<void()> function;
    };
    void run();

    std::deque<Call> calls;
    const void* current = nullptr;
    std::atomic<KnownThread*> known = nullptr;
    WaitingList next, finished;
};

/** Whether nobody but the calling thread has anything to do, apart from clocks. */
bool othersAreIdle(const Lock&);
/** Call this when virtual time has moved: the real time within which the host has to become idle then starts
    again. */
void progress();

/** A task that any thread can hand over, again and again, without allocating or waiting: it carries its own
    link. */
struct Task
{
    Task* next = nullptr;
    std::atomic<bool> linked = false; // in the inbox, or in the line into which it was taken over
    std::function<void()> call;
};

/** A queue without locks: any thread can add tasks, and one thread takes them out. */
class Inbox
{
public:
    /** Does nothing when the task is linked already. */
    void push(Task* task)
    {
        if (task->linked.exchange(true)) return;
        task->next = top.load();
        while (!top.compare_exchange_weak(task->next, task)) {
        }
    }
    /** Takes all out, in the order in which they came. */
    template <typename Function>
    void takeAll(Function take)
    {
        Task* ordered = nullptr;
        for (Task* task = top.exchange(nullptr); task;) {
            Task* below = task->next;
            task->next = ordered;
            ordered = task;
            task = below;
        }
        while (ordered) {
            Task* task = ordered;
            ordered = task->next;
            take(task);
        }
    }

private:
    std::atomic<Task*> top = nullptr;
};

// queues.cpp, on the main thread

bool queueIsEmpty(const Lock&);
/** Makes the next call that waits in the queue; false when there is none. */
bool serveQueue();
void clearQueue();
/** Calls on the main thread and waits until the call is over. */
void onMain(const std::function<void()>& call);

// clocks.cpp: time counts in picoseconds, so that a clock of 0.1 ms fires ten times in one

using Time = int64_t;
constexpr Time never = INT64_MAX;
Time now();
void setNow(Time time);
/** `ms` from now, at least one picosecond for anything above 0. */
Time fromNow(double ms);
double inMilliseconds(Time time);
/** When the next clock is due. */
Time nextClock(const Lock&);
/** Lets the scheduler thread run the clocks that are due up to `limit`, as long as nobody else has anything
    to do. False when there is none, or the thread is inside a call. */
bool runClocks(Time limit);
bool isSchedulerThread();
void clearSchedule();

// engine.cpp

/** When the next audio vector is due. */
Time nextVector();
/** Builds the chain anew when objects or signal cords changed; false when it was up to date. */
bool updateChain();
/** Lets the audio thread run the vectors that are due up to `limit`, as long as nobody else has anything to
    do. */
void runVectors(Time limit);
bool isAudioThread();

}

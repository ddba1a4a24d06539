// Clocks and the scheduler thread.
//
// Time stands still until `pass` moves it. A clock that is set goes through the inbox into `schedule`, which
// orders the clocks by their times, and those of one time by when they were set last. The scheduler thread
// runs them one after the other, until somebody else has something to do first.

#include <cmath>
#include <map>

#include "work.h"

namespace host {

namespace {

constexpr double perMillisecond = 1e9;

struct Clock : Task
{
    // The time for which the clock was last set, and a number that orders clocks by when they were set
    std::atomic<Time> wanted = never;
    std::atomic<uint64_t> turn = 0;
    std::pair<Time, uint64_t> place{0, 0}; // in the schedule; 0, 0: not there
};

std::atomic<Time> currentTime = 0;
Inbox inbox;
std::map<std::pair<Time, uint64_t>, Clock*> schedule;
std::atomic<uint64_t> turns = 0;
const Clock* running = nullptr;
WaitingList taskEnds;

Runner& scheduler()
{
    static Runner& runner = *new Runner("scheduler");
    return runner;
}

void unschedule(Clock* clock)
{
    schedule.erase(clock->place);
    clock->place = {0, 0};
}

void takeOver()
{
    inbox.takeAll([](Task* task) {
        auto clock = static_cast<Clock*>(task);
        // This comes first, so that a clock that is set from now on is added to the inbox again. The exchange
        // also makes the values visible that other threads have set until now.
        clock->linked.exchange(false);
        unschedule(clock);
        const Time time = clock->wanted;
        if (time == never) return;
        clock->place = {time, clock->turn};
        schedule[clock->place] = clock;
    });
}

/** Moves time on to the first clock of the schedule and runs it. */
void runNextClock(Lock& lock)
{
    Clock* const clock = schedule.begin()->second;
    setNow(std::max(now(), clock->place.first));
    unschedule(clock);
    running = clock;
    lock.unlock();
    const std::function<void()> call = clock->call; // a copy: the clock may be freed by its own task
    call();
    lock.lock();
    running = nullptr;
    taskEnds.wakeAll();
}

void set(Clock* clock, Time time)
{
    clock->wanted.store(time, std::memory_order_relaxed);
    clock->turn.store(++turns, std::memory_order_relaxed);
    inbox.push(clock); // makes both values visible to the thread that takes the clock out
}

}

Time now()
{
    return currentTime;
}
void setNow(Time time)
{
    if (currentTime.exchange(time) != time) progress();
}
double inMilliseconds(Time time)
{
    return time / perMillisecond;
}

Time fromNow(double ms)
{
    const Time start = now();
    if (!(ms > 0)) return start;
    if (ms * perMillisecond >= static_cast<double>(never - start)) return never;
    return start + std::max<Time>(1, std::llround(ms * perMillisecond));
}

Time nextClock(const Lock&)
{
    takeOver();
    return schedule.empty() ? never : schedule.begin()->first.first;
}

bool runClocks(Time limit)
{
    Runner& runner = scheduler();
    const Lock lock(workLock);
    if (nextClock(lock) > limit || runner.atWork(lock)) return false;
    runner.begin(lock, &schedule, [limit] {
        Lock lock(workLock);
        do runNextClock(lock);
        while (nextClock(lock) <= limit && othersAreIdle(lock));
    });
    return true;
}

void onScheduler(const std::function<void()>& call)
{
    Runner& runner = scheduler();
    Lock lock(workLock);
    runner.begin(lock, &call, call);
    runner.finish(lock, &call);
}

bool isSchedulerThread()
{
    return scheduler().isThisThread();
}

void clearSchedule()
{
    const Lock lock(workLock);
    while (nextClock(lock) != never) unschedule(schedule.begin()->second);
}

}

using namespace host;

void* clock_new(void* x, method task)
{
    auto clock = new Clock;
    clock->call = [x, task] { asFunction<void (*)(void*)>(task)(x); };
    return clock;
}

void clock_delay(void* clock, long ms)
{
    clock_fdelay(clock, static_cast<double>(ms));
}

void clock_fdelay(void* clock, double ms)
{
    if (clock) set(static_cast<Clock*>(clock), fromNow(ms));
}

void clock_unset(void* clock)
{
    if (clock) set(static_cast<Clock*>(clock), never);
}

void clock_free(void* clock)
{
    if (!clock) return;
    Lock lock(workLock);
    while (running == clock && !isSchedulerThread()) taskEnds.wait(lock, "the end of a clock's task");
    takeOver(); // after the wait: its task may have set it again
    unschedule(static_cast<Clock*>(clock));
    lock.unlock();
    delete static_cast<Clock*>(clock);
}

void clock_getftime(double* ms)
{
    *ms = inMilliseconds(now());
}

double systimer_gettime(void)
{
    return inMilliseconds(now());
}

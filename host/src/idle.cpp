// When the host is idle, and how the main thread waits.
//
// The host is idle when nothing stands in the queues, no clock is due at the present time, and every thread
// made through it has ended or waits. The main thread serves its queues only while no other thread runs: so
// what comes out doesn't depend on how fast a worker is. A worker that keeps running without end, because it
// looks again and again for something that the main thread has to do, would wait for ever; so after `slow`
// the queues are served all the same.

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>
#include <unistd.h>

#include "work.h"

namespace host {

using RealClock = std::chrono::steady_clock;
using Seconds = std::chrono::duration<double>;
constexpr Seconds slow{5};

std::mutex workLock;

namespace {

int runningThreads = 0;
std::condition_variable mainMayGoOn;

std::thread::id mainThread = std::this_thread::get_id();

// The threads that the report tells of

std::mutex knownLock;
auto& knownThreads = *new std::vector<KnownThread*>; // never freed: threads may outlive the program's end

struct Registration
{
    KnownThread thread;
    explicit Registration(const std::string& name = "")
    {
        static int count = 0;
        std::lock_guard lock(knownLock);
        thread.number = ++count;
        thread.name = name.empty() ? "thread " + std::to_string(thread.number) : name;
        knownThreads.push_back(&thread);
    }
    ~Registration()
    {
        std::lock_guard lock(knownLock);
        std::erase(knownThreads, &thread);
    }
};

/** Registers this thread for the report. A thread that is made through the host is registered by the thread
    that starts it, so that the numbers don't depend on which new thread runs first. All others are registered
    when they first call the host. */
thread_local std::unique_ptr<Registration> registration;

void endRunning()
{
    if (--runningThreads == 0) mainMayGoOn.notify_all();
}

// The real time within which the host has to become idle. While a line of a script is done, a separate thread
// watches it.

std::atomic<RealClock::time_point> lastProgress;
std::atomic<bool> lineIsDone = true;

[[noreturn]] void endHanging()
{
    std::fflush(nullptr);
    std::fprintf(stderr, "The host does not become idle.\n");
    for (const std::string& line : threadReport()) std::fprintf(stderr, "  %s\n", line.c_str());
    _exit(1);
}

/** Ends the program when the main thread itself hangs and can't report it. This thread waits a little longer
    than the main thread's own check, so that only one of them reports. */
void watch()
{
    for (;;) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        if (!lineIsDone && RealClock::now() - lastProgress.load() > Seconds(patience + 1)) endHanging();
    }
}

bool isIdle(const Lock& lock)
{
    return runningThreads == 0 && queueIsEmpty(lock) && nextClock(lock) > now();
}

/** On the main thread: serves until `done`; false when there is no progress for that long. */
bool serveUntil(Lock& lock, const std::function<bool()>& done, Seconds seconds)
{
    while (!done()) {
        if (RealClock::now() - lastProgress.load() > seconds) return false;
        const bool quiet = mainMayGoOn.wait_for(lock, std::min(seconds, slow),
                                                [&] { return done() || runningThreads == 0; });
        if (done()) break;
        lock.unlock();
        const bool served = serveQueue() || (quiet && runClocks(now()));
        lock.lock();
        // Nothing runs and nothing is left to do: only a thread that the host doesn't know can wake this one.
        if (!served && runningThreads == 0)
            mainMayGoOn.wait_for(lock, std::chrono::milliseconds(100), [&] { return done(); });
    }
    return true;
}

}

KnownThread& thisThread()
{
    if (!registration) registration = std::make_unique<Registration>();
    return registration->thread;
}

bool isMainThread()
{
    return std::this_thread::get_id() == mainThread;
}

std::vector<std::string> threadReport()
{
    const std::lock_guard lock(knownLock);
    const auto nameOf = [](int number) {
        for (const KnownThread* thread : knownThreads)
            if (thread->number == number) return thread->name;
        return std::string("a thread that has ended");
    };
    std::vector<std::string> lines;
    for (const KnownThread* thread : knownThreads) {
        const char* what = thread->waitsFor;
        std::string line = thread->name + (what ? ": waits for " + std::string(what) : ": runs");
        if (what && thread->holder) line += " of " + nameOf(thread->holder);
        lines.push_back(line);
    }
    if (const Lock work(workLock, std::try_to_lock); work) {
        if (!queueIsEmpty(work)) lines.push_back("a call waits in the main thread's queue");
        if (nextClock(work) <= now()) lines.push_back("a clock is due");
    }
    return lines;
}

// Waiting

struct WaitingList::Waiter
{
    KnownThread* thread;
    bool woken = false;
    std::condition_variable wakes = {};

    void wake()
    {
        woken = true;
        thread->waitsIn = nullptr;
        if (thread->counted) ++runningThreads;
        wakes.notify_one();
        mainMayGoOn.notify_all();
    }
};

void WaitingList::wait(Lock& lock, const char* what, int holder)
{
    const Waits waits(what, holder);
    KnownThread& self = thisThread();
    Waiter waiter{&self};
    waiters.push_back(&waiter);
    self.waitsIn = this;
    if (isMainThread()) {
        serveUntil(
            lock, [&] { return waiter.woken; }, Seconds::max());
        return;
    }
    if (self.counted) endRunning();
    waiter.wakes.wait(lock, [&] { return waiter.woken; });
}

bool WaitingList::wakeOne()
{
    if (waiters.empty()) return false;
    Waiter* first = waiters.front();
    waiters.pop_front();
    first->wake();
    return true;
}

void WaitingList::wakeAll()
{
    while (wakeOne()) {
    }
}

void WaitingList::wake(const KnownThread* thread)
{
    const auto place = std::ranges::find(waiters, thread, &Waiter::thread);
    if (place == waiters.end()) return;
    Waiter* waiter = *place;
    waiters.erase(place);
    waiter->wake();
}

void startThread(const std::string& name, std::function<void()> body)
{
    auto known = std::make_unique<Registration>(name);
    known->thread.counted = true;
    const Lock lock(workLock); // until it is counted, nobody asks whether it runs
    std::thread([known = std::move(known), body = std::move(body)]() mutable {
        registration = std::move(known);
        body();
        registration.reset(); // before it counts as ended: the report never tells of a thread that is gone
        const Lock lock(workLock);
        endRunning();
    }).detach();
    ++runningThreads;
}

// Threads of the host's own

Runner::Runner(const char* name)
{
    startThread(name, [this] { run(); });
}

void Runner::run()
{
    known = &thisThread();
    Lock lock(workLock);
    for (;;) {
        while (calls.empty()) next.wait(lock, "its next call");
        Call call = std::move(calls.front());
        calls.pop_front();
        current = call.tag;
        lock.unlock();
        call.function();
        call.function = nullptr;
        lock.lock();
        current = nullptr;
        finished.wakeAll();
    }
}

void Runner::begin(const Lock&, const void* tag, std::function<void()> call)
{
    calls.push_back({tag, std::move(call)});
    next.wakeOne();
}

void Runner::finish(Lock& lock, const void* tag)
{
    if (isThisThread()) return;
    const auto runs = [&] {
        return current == tag ||
               std::ranges::any_of(calls, [&](const Call& call) { return call.tag == tag; });
    };
    while (runs()) finished.wait(lock, "the end of a call", known ? known.load()->number : 0);
}

// Settling

bool settle(double seconds)
{
    if (lineIsDone) progress();
    Lock lock(workLock);
    return serveUntil(
        lock, [&] { return isIdle(lock); }, Seconds(seconds));
}

bool othersAreIdle(const Lock& lock)
{
    return runningThreads <= 1 && queueIsEmpty(lock);
}

void progress()
{
    lastProgress = RealClock::now();
}

void perform(const std::function<void()>& line)
{
    static std::once_flag watched;
    std::call_once(watched, [] { std::thread(watch).detach(); });
    progress();
    lineIsDone = false;
    line();
    if (!settle()) endHanging();
    lineIsDone = true;
}

bool pass(double ms)
{
    const Time end = std::min(fromNow(ms), never - 1); // `never` is no time that comes
    for (;;) {
        if (!settle()) return false;
        // The objects that were asked to join the chain may have left something to do.
        if (updateChain()) continue;
        Lock lock(workLock);
        const Time clock = nextClock(lock);
        lock.unlock();
        const Time vector = nextVector();
        if (std::min(clock, vector) > end) break;
        if (clock <= vector) {
            setNow(clock);
            runClocks(std::min(vector, end));
        } else {
            runVectors(end);
        }
    }
    setNow(end);
    return true;
}

// Start and end

void startThreads()
{
    mainThread = std::this_thread::get_id();
    registration = std::make_unique<Registration>("main");
    setNow(0);
}

void endThreads()
{
    stopEngine();
    clearSchedule();
    clearQueue();
}

}

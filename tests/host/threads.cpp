// Threads: the host is idle when all of them wait or have ended, and reports what they wait for when that
// never happens.

#include "running.h"

#include <atomic>

namespace {

class Threads : public RunningHost
{};

// A signal that isn't lost when nobody waits yet: meet() leaves it in met, and the next wait()
// takes it. Signals aren't counted, so two calls of meet() before a wait let only one through.
class Condition
{
public:
    Condition()
    {
        systhread_mutex_new(&mutex, SYSTHREAD_MUTEX_NORMAL);
        systhread_cond_new(&cond, 0);
    }
    ~Condition()
    {
        systhread_cond_free(cond);
        systhread_mutex_free(mutex);
    }
    void wait()
    {
        // The flag is tested again after each wake, since a condition variable may wake without a
        // signal. The mutex is given up during the wait and held again when it returns.
        const Guard guard(mutex);
        while (!met) systhread_cond_wait(cond, mutex);
        met = false;
    }
    void meet()
    {
        // Set under the lock, or the signal could fall between the waiter's test of the flag and
        // its sleep, and be missed.
        const Guard guard(mutex);
        met = true;
        systhread_cond_signal(cond);
    }

private:
    struct Guard
    {
        t_systhread_mutex mutex;
        explicit Guard(t_systhread_mutex mutex) : mutex(mutex) { systhread_mutex_lock(mutex); }
        ~Guard() { systhread_mutex_unlock(mutex); }
    };

    t_systhread_mutex mutex;
    t_systhread_cond cond;
    bool met = false;
};

TEST_F(Threads, TheHostIsNeverIdleBetweenASignalAndItsEffect)
{
    // Five threads in a row: each waits, then wakes the next; the last one sets a queue element.
    constexpr int length = 5;
    constexpr int rounds = 300;
    Condition conditions[length];
    int arrivals = 0;
    Task arrive{[&] { ++arrivals; }};
    void* element = arrive.newQueueElement();
    std::vector<Task> tasks;
    for (int i = 0; i < length; ++i)
        tasks.push_back({[&, i] {
            // As many rounds as the main thread starts, so each thread ends by itself and can be
            // joined.
            for (int round = 0; round < rounds; ++round) {
                conditions[i].wait();
                if (i + 1 < length)
                    conditions[i + 1].meet();
                else
                    qelem_set(element);
            }
        }});
    // The threads are started only when all tasks are in the vector, because each keeps the
    // address of its task and a growing vector would move them.
    std::vector<t_systhread> threads;
    for (Task& task : tasks) threads.push_back(task.start());

    for (int round = 1; round <= rounds; ++round) {
        conditions[0].meet();
        // After this the signal must have passed all five threads and the queue. A host that took
        // a thread that was signalled but hasn't woken yet for an idle one would return too early,
        // with arrivals one short.
        ASSERT_TRUE(host::settle());
        ASSERT_EQ(arrivals, round);
    }
    // The last thread sets the element, so all threads have to end before it is freed.
    for (t_systhread thread : threads) systhread_join(thread, nullptr);
    qelem_free(element);
}

TEST_F(Threads, TheMainThreadServesItsQueueWhileItWaits)
{
    Condition answered, done;
    Task answer{[&] { answered.meet(); }};
    void* element = answer.newQueueElement();
    Task ask{[&] {
        qelem_set(element);
        answered.wait();
        done.meet();
        qelem_set(element);
        answered.wait();
    }};
    t_systhread thread = ask.start();
    // The answer comes from a queue element, which the main thread serves. If it merely slept
    // here, or in the join below, the other thread would never get its answer and both would wait
    // forever.
    done.wait();
    systhread_join(thread, nullptr);
    qelem_free(element);
}

TEST_F(Threads, FreeingWaitsForTheEndOfTheTask)
{
    for (const bool isClock : {true, false}) {
        std::atomic<bool> ended = false, endedBeforeFree = false;
        void* task = nullptr;
        t_systhread thread = nullptr;
        Task free{[&] {
            isClock ? clock_free(task) : qelem_free(task);
            endedBeforeFree = ended.load();
        }};
        // The task starts the thread that frees its own clock or queue element, then goes on for a
        // while. The free must not return before ended is set, or the task would run on with its
        // element gone.
        Task slow{[&] {
            thread = free.start();
            // Gives the other thread time to reach the free while this task is still running.
            systhread_sleep(30);
            ended = true;
        }};
        task = isClock ? slow.newClock() : slow.newQueueElement();
        isClock ? clock_delay(task, 0) : qelem_set(task);
        EXPECT_TRUE(host::settle());
        systhread_join(thread, nullptr);
        EXPECT_TRUE(endedBeforeFree);
    }
}

TEST_F(Threads, AThreadEndsWithItsResultOrWhereItIsTerminated)
{
    t_systhread thread;
    unsigned int result = 0;
    systhread_create(
        [](void*) -> void* {
            systhread_exit(7);
            return nullptr;
        },
        nullptr, 0, 0, 0, &thread);
    systhread_join(thread, &result);
    EXPECT_EQ(result, 7u);

    Condition never;
    Task wait{[&] { never.wait(); }};
    thread = wait.start();
    // A thread that waits for a signal counts as idle, so this succeeds although the thread hasn't
    // ended. It also makes sure that the thread is waiting when it is terminated.
    EXPECT_TRUE(host::settle());
    systhread_terminate(thread);
    systhread_join(thread, nullptr);
}

TEST_F(Threads, AThreadThatIsTerminatedWhileItJoinsAnotherStillWaitsForIt)
{
    Condition released;
    std::atomic<bool> ended = false, endedBeforeJoin = false;
    Task work{[&] {
        released.wait();
        ended = true;
    }};
    const t_systhread worker = work.start();
    Task join{[&] {
        systhread_join(worker, nullptr);
        endedBeforeJoin = ended.load();
    }};
    const t_systhread joiner = join.start();
    EXPECT_TRUE(host::settle());
    systhread_terminate(joiner);
    // Gives the termination time to do harm: a join that was broken off would now store false.
    // Only then may the worker end.
    EXPECT_TRUE(host::settle());
    released.meet();
    systhread_join(joiner, nullptr);
    EXPECT_TRUE(endedBeforeJoin);
}

TEST_F(Threads, TheReportTellsOfNoThreadThatHasEnded)
{
    Task nothing{[] {}};
    const size_t before = host::threadReport().size();
    for (int i = 0; i < 200; ++i) {
        const t_systhread thread = nothing.start();
        host::settle();
        // The thread has ended but isn't joined yet, and already must not be listed. Many rounds
        // make a short delay between the two likely to show.
        ASSERT_EQ(host::threadReport().size(), before);
        systhread_join(thread, nullptr);
    }
}

TEST_F(Threads, AHangIsReportedWithWhatEachThreadWaitsFor)
{
    t_critical region;
    critical_new(&region);
    Task enter{[&] {
        critical_enter(region);
        critical_exit(region);
    }};
    critical_enter(region);
    t_systhread thread = enter.start();
    // Unlike a thread that waits for a signal, one that waits for a lock held by the main thread
    // isn't idle, so the host gives up after the short limit.
    EXPECT_FALSE(host::settle(0.2));
    std::string report;
    for (const std::string& line : host::threadReport()) report += line + "\n";
    EXPECT_NE(report.find("waits for a lock of main"), std::string::npos) << report;
    critical_exit(region);
    EXPECT_TRUE(host::settle());
    systhread_join(thread, nullptr);
    critical_free(region);
}

TEST_F(Threads, AHangEndsTheProgramWithAReport)
{
    // The child process starts the test program afresh instead of going on from a fork, which
    // would copy only the calling thread and none of the host's others.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto hang = [] {
        // Set within the child, so the patience of the other tests stays as it is.
        host::patience = 0.1;
        host::perform([] { Condition().wait(); });
    };
    EXPECT_EXIT(hang(), testing::ExitedWithCode(1), "main: waits for a signal");

    const auto neverIdle = [] {
        host::patience = 0.1;
        void* clock = nullptr;
        // The clock sets itself again each time it runs, so the host never becomes idle. It is
        // captured by reference, since it is made only after the task.
        Task again{[&] { clock_delay(clock, 0); }};
        clock = again.newClock();
        host::perform([&] { clock_delay(clock, 0); });
    };
    EXPECT_EXIT(neverIdle(), testing::ExitedWithCode(1), "scheduler: runs");
}

}

// The worker threads of one box.
//
// Engines that have something to do (jobs) wait in a queue. A worker takes the first job, lets it work for a
// while, and puts it back at the end of the queue if there is more to do. So all engines get their turn, and
// 5,000 buffers don't need 5,000 threads. Workers are started when they are needed, at most one for each
// processor.
#pragma once

#include <max/threads.h>

#include <deque>
#include <vector>

class VuroCrew
{
public:
    class Job
    {
    public:
        /** Works for a while. Returns true if there is more to do at once. */
        virtual bool workInBackground() = 0;

    protected:
        ~Job() = default;

    private:
        friend VuroCrew;
        bool isQueued = false;
        int workers = 0; // how many workers are working on it now
    };

    VuroCrew();
    ~VuroCrew();

    /** Has a worker call the job at least once more after this call. May be called on any thread except the
        audio thread. */
    void wake(Job& job);
    /** Waits until no worker uses the job any more. The job must have nothing left to do. */
    void forget(Job& job);
    /** Sets the priority of all workers, from SYSTHREAD_PRIORITY_MIN to SYSTHREAD_PRIORITY_MAX. */
    void setPriority(int priority);

private:
    void enqueue(Job& job);
    void run();

    t_systhread_mutex mutex = nullptr; // guards all fields below, and the fields of the jobs
    t_systhread_cond jobCame = nullptr;
    t_systhread_cond jobLeft = nullptr;
    std::deque<Job*> queue;
    std::vector<t_systhread> threads;
    size_t busy = 0; // how many threads are working
    int threadPriority = SYSTHREAD_PRIORITY_DEFAULT;
    bool isEnding = false;
};

// The worker threads of one box.
//
// Engines that have something to do stand in a queue. A worker takes the first, lets it work for a while and
// puts it back at the end if there is more, so all get their turn, and 5,000 buffers need no 5,000 threads.
// Workers are made when they are needed, one for each processor at most.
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
        /** Works for a while; true when there is more to do at once. */
        virtual bool workInBackground() = 0;

    protected:
        ~Job() = default;

    private:
        friend VuroCrew;
        bool isQueued = false;
        int workers = 0; // at it now
    };

    VuroCrew();
    ~VuroCrew();

    /** The job is looked at once more after this call. Any thread but the audio thread. */
    void wake(Job& job);
    /** Waits until no worker knows of the job any more. It must have come to an end. */
    void forget(Job& job);
    /** From SYSTHREAD_PRIORITY_MIN to SYSTHREAD_PRIORITY_MAX. */
    void setPriority(int priority);

private:
    void enqueue(Job& job);
    void run();

    t_systhread_mutex mutex = nullptr; // guards all below, and the jobs' fields
    t_systhread_cond jobCame = nullptr;
    t_systhread_cond jobLeft = nullptr;
    std::deque<Job*> queue;
    std::vector<t_systhread> threads;
    size_t busy = 0; // of the threads
    int threadPriority = SYSTHREAD_PRIORITY_DEFAULT;
    bool isEnding = false;
};

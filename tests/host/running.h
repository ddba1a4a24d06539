// A host that runs for the time of a test, and shortcuts to its tasks and threads.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "host/src/control.h"

class RunningHost : public testing::Test, host::Observer
{
protected:
    RunningHost() { host::start(*this); }
    ~RunningHost() override { host::stop(); }

private:
    void output(t_object*, int, t_symbol*, long, const t_atom*) override {}
    void console(host::Line, t_object*, const std::string&) override {}
};

/** Any function as the task of a clock, a queue element or a thread. */
struct Task
{
    std::function<void()> function;

    static void* run(void* task)
    {
        static_cast<Task*>(task)->function();
        return nullptr;
    }
    void* newClock() { return clock_new(this, asMethod(run)); }
    void* newQueueElement() { return qelem_new(this, asMethod(run)); }
    t_systhread start()
    {
        t_systhread thread;
        systhread_create(run, this, 0, 0, 0, &thread);
        return thread;
    }
};

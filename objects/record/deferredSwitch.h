// A switch of a recorder that may act with a delay, as "record" and "punch" do with `defer`.
//
// Several requests may wait at once: who asks for "1" and soon after for "0" gets both, each with its delay.
#pragma once

#include <deque>
#include <mutex>

class TavoDeferredSwitch
{
public:
    void* clock = nullptr; // its task calls `takeNext`

    /** The state that was asked for last; `present` when no request waits. */
    bool getAsked(bool present) const;
    /** Answers whether to act at once; otherwise the clock will tell. Requests that would act later than this
        one are forgotten. */
    bool ask(bool on, double delay);
    /** Takes out the request whose time has come. False when it was forgotten. */
    bool takeNext(bool* on);

private:
    struct Request
    {
        double due; // scheduler time in ms
        bool on;
    };
    void setClock(double now);

    mutable std::mutex lock;
    std::deque<Request> waiting; // by their times
};

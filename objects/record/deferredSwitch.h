// An on/off switch of a recorder whose requests may take effect after a delay, as "record" and "punch" do
// with the attribute `defer`.
//
// Several requests may wait at once: after a "1" and soon afterwards a "0", both take effect, each after its
// delay.
#pragma once

#include <deque>
#include <mutex>

class TavoDeferredSwitch
{
public:
    void* clock = nullptr; // its task calls `takeNext`

    bool isWaiting() const;
    /** The state that was asked for last, or `present` if no request is waiting. */
    bool getAsked(bool present) const;
    /** Asks for a state. Returns true if the caller has to switch at once; otherwise the clock's task will do
        so. Waiting requests that would take effect later than this one are dropped. */
    bool ask(bool on, double delay);
    /** Removes the request that is due now. Returns false if it was dropped. */
    bool takeNext(bool* on);

private:
    struct Request
    {
        double due; // scheduler time in ms
        bool on;
    };
    void setClock(double now);

    mutable std::mutex lock;
    std::deque<Request> waiting; // in the order of their times
};

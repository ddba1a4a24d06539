// A slot that hands values from one thread to a real-time thread, without locks.
//
// There are three places: the reader's, the publisher's, and one between them, which either side exchanges
// with its own in a single atomic step. So neither side ever waits, and the reader hands back the old value
// simply by taking the new one. Values are made and destroyed on the publishing side only.
//
// There may be one reader. Several publishers need a lock of their own.
#pragma once

#include <atomic>
#include <utility>

template <typename Value>
class TavoHandOver
{
public:
    // The publishing side

    /** Publishes a value. Destroys the value that the reader has handed back or has never taken. */
    void publish(Value value)
    {
        newest = own;
        places[own] = std::move(value);
        own = between.exchange(own | fresh, std::memory_order_acq_rel) & ~fresh;
        places[own] = Value();
    }

    /** The value that was published last, whether or not the reader has taken it. */
    const Value& latest() const { return places[newest]; }

    /** Destroys the value that the reader has handed back, without publishing another one. */
    void collect()
    {
        const int place = between.load(std::memory_order_acquire);
        if (!(place & fresh)) places[place] = Value();
    }

    // The reading side. Real-time safe.

    /** Takes over a new value. Returns false if there is none. References that `current` returned before
        become invalid. */
    bool take()
    {
        if (!(between.load(std::memory_order_relaxed) & fresh)) return false;
        taken = between.exchange(taken, std::memory_order_acq_rel) & ~fresh;
        return true;
    }

    Value& current() { return places[taken]; }

private:
    // A bit besides the number of the place: the reader hasn't seen the value yet.
    static constexpr int fresh = 4;

    Value places[3] = {};
    int taken = 0;
    int newest = 0;
    int own = 1;
    std::atomic<int> between = 2;
};

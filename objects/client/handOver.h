// The slot through which one thread publishes a value and a real-time thread takes it over.
//
// There are three places: the reader's, the publisher's, and one between them that either side swaps for its
// own with a single exchange. So neither ever waits, and the reader hands the old value back just by taking
// the new one. Values are made and destroyed on the publishing side only.
//
// One reader; publishers keep apart by a lock of their own.
#pragma once

#include <atomic>
#include <utility>

template <typename Value>
class TavoHandOver
{
public:
    // The publishing side

    /** Destroys what the reader handed back, or never took. */
    void publish(Value value)
    {
        newest = own;
        places[own] = std::move(value);
        own = between.exchange(own | fresh, std::memory_order_acq_rel) & ~fresh;
        places[own] = Value();
    }

    /** What was published last, whether or not the reader has it. */
    const Value& latest() const { return places[newest]; }

    /** Destroys what the reader handed back, without waiting for the next value. */
    void collect()
    {
        const int place = between.load(std::memory_order_acquire);
        if (!(place & fresh)) places[place] = Value();
    }

    // The reading side. Real-time safe.

    /** Takes over a new value, if there is one, and says so. What `current` gave before is void then. */
    bool take()
    {
        if (!(between.load(std::memory_order_relaxed) & fresh)) return false;
        taken = between.exchange(taken, std::memory_order_acq_rel) & ~fresh;
        return true;
    }

    Value& current() { return places[taken]; }

private:
    static constexpr int fresh = 4; // beside the number of the place: the reader hasn't seen it

    Value places[3] = {};
    int taken = 0;
    int newest = 0;
    int own = 1;
    std::atomic<int> between = 2;
};

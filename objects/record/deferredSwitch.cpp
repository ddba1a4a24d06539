// The requests to a recorder's switch that are still waiting. Requests wait in the order of their times, and
// the clock is always set for the first one.

#include "objects/record/deferredSwitch.h"

#include <max/time.h>

#include <algorithm>

bool TavoDeferredSwitch::isWaiting() const
{
    std::lock_guard guard(lock);
    return !waiting.empty();
}

bool TavoDeferredSwitch::getAsked(bool present) const
{
    std::lock_guard guard(lock);
    return waiting.empty() ? present : waiting.back().on;
}

bool TavoDeferredSwitch::ask(bool on, double delay)
{
    std::lock_guard guard(lock);
    const double now = systimer_gettime(), due = now + delay;
    while (!waiting.empty() && (delay <= 0.0 || waiting.back().due > due)) waiting.pop_back();
    if (delay > 0.0) waiting.push_back({due, on});
    setClock(now);
    return delay <= 0.0;
}

bool TavoDeferredSwitch::takeNext(bool* on)
{
    std::lock_guard guard(lock);
    if (waiting.empty()) return false;
    *on = waiting.front().on;
    waiting.pop_front();
    setClock(systimer_gettime());
    return true;
}

void TavoDeferredSwitch::setClock(double now)
{
    if (waiting.empty())
        clock_unset(clock);
    else
        clock_fdelay(clock, std::max(waiting.front().due - now, 0.0));
}
